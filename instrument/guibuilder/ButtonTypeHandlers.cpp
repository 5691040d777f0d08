/*
 * Turns the attributes of button elements into JUCE buttons, and carries clicks and values between
 * them and the parameters. updateComponent() leaves in the button's properties what kind it is;
 * setComponentValue() and buttonClicked() look there again, so the handler keeps nothing about
 * single buttons. A click opens something or sends a value, and showMenu() sends one later, when
 * an item is chosen. Subclasses with an update of their own run the shared one first.
 */
#include "ButtonTypeHandlers.h"

#include "InstrumentPictures.h"
#include "instrument/model/LibraryLocation.h"
#include "instrument/widgets/WidgetProperties.h"
#include "instrument/widgets/controls/PictureButton.h"
#include "platform/desktop/DesktopOpener.h"

#include <unistd.h>

namespace fennik
{

namespace
{

namespace ButtonProperties
{
// For menu, file, url, onText and onValue the mere presence decides what the button does, so they
// are set only where the element asks for them.
const juce::Identifier text { "text" }, onText { "onText" };
const juce::Identifier onValue { "onValue" }; ///< of a button that chooses one value among others
const juce::Identifier file { "file" }, url { "url" };
const juce::Identifier menu { "menu" }, command { "command" };
} // namespace ButtonProperties

int readConnectedEdges (const juce::String& text)
{
    // The names are looked for anywhere in the text, so "left right" gives both flags whatever
    // stands between them.
    return (text.contains ("left") ? juce::Button::ConnectedOnLeft : 0) | (text.contains ("right") ? juce::Button::ConnectedOnRight : 0)
           | (text.contains ("top") ? juce::Button::ConnectedOnTop : 0) | (text.contains ("bottom") ? juce::Button::ConnectedOnBottom : 0);
}

void openFromLibrary (const juce::String& path)
{
    const auto file = getLocationFolder (path);

    // A folder is shown itself. For a file that the user may execute, or a desktop entry, the
    // folder around it is shown. What is left, even a path where nothing exists, goes to
    // openDocument().
    if (file != juce::File() && file.isDirectory())
        corvane::openFolder (file);
    else if (file.existsAsFile() && (access (file.getFullPathName().toRawUTF8(), X_OK) == 0 || file.hasFileExtension ("desktop")))
        corvane::openFolder (file.getParentDirectory()); // A click runs no program.
    else
        corvane::openDocument (file);
}

/** A disc with a cog cut out. */
juce::Path makeCogShape()
{
    constexpr int numTeeth = 8;
    constexpr float centre = 150.0f, radius = 97.5f, reach = 119.7f, halfTooth = 22.75f, turn = juce::MathConstants<float>::twoPi / numTeeth;
    // The angle at which the side of a tooth meets the circle: asin (22.75 / 97.5) is about 13.5
    // degrees. Teeth are 360 / 8 = 45 degrees apart, which leaves an arc of 45 - 2 * 13.5 = 18
    // degrees between them.
    const auto halfAngle = std::asin (halfTooth / radius);
    juce::Path shape;

    for (int i = 0; i < numTeeth; ++i)
    {
        const auto angle = turn * (float) i;
        const auto place = juce::AffineTransform::rotation (angle).translated (centre, centre);

        // The arc leads from the tooth before to the one at this angle. Only the first begins a
        // sub-path; the others are joined to the last corner by a line, which becomes the side of
        // a tooth.
        shape.addCentredArc (centre, centre, radius, radius, 0.0f, angle - turn + halfAngle, angle - halfAngle, i == 0);
        shape.lineTo (juce::Point<float> (-halfTooth, -reach).transformedBy (place));
        shape.lineTo (juce::Point<float> (halfTooth, -reach).transformedBy (place));
    }

    shape.closeSubPath();
    shape.addEllipse (0.0f, 0.0f, 2.0f * centre, 2.0f * centre);
    // With the even-odd rule, what lies in both the cog and the disc stays empty. The corners of
    // the teeth are about 122 from the centre and the disc reaches 150, so a closed rim remains.
    shape.setUsingNonZeroWinding (false);
    return shape;
}

} // namespace

void ButtonTypeHandler::updateComponent (juce::Component& component, const DefinitionElement& element)
{
    // This binds the parameter, so it has to come before the id is read below.
    ComponentTypeHandler::updateComponent (component, element);

    auto& button = static_cast<juce::Button&> (component);
    auto& properties = button.getProperties();
    const auto id = getParameter (button, BindingIdentifiers::index);

    const auto keepText = [&] (const juce::Identifier& property, const char* attribute)
    {
        if (element.has (attribute))
            properties.set (property, element.getText (attribute));
    };

    button.setButtonText (element.getText ("text"));
    // The text on the button can change with its state, so the one for off is kept apart.
    properties.set (ButtonProperties::text, element.getText ("text"));
    keepText (ButtonProperties::onText, "onText");
    keepText (ButtonProperties::url, "url");
    keepText (ButtonProperties::file, "file");
    // Comes after the plain attribute and replaces it where both are given.
    keepText (ButtonProperties::file, "fileLinux");

    if (const auto font = element.getFont ("font"))
        properties.set (WidgetProperties::font, font->toString());

    button.setTriggeredOnMouseDown (element.isTrue ("triggerOnMouseDown", false));
    button.setConnectedEdges (readConnectedEdges (element.getText ("connectedEdges")));

    if (element.isTrue ("menu", false))
    {
        properties.set (ButtonProperties::menu, true);
        properties.set (ButtonProperties::command, element.isTrue ("command", false));
        // The state of a menu button shows that its menu is open, so a click may not flip it.
        button.setClickingTogglesState (false);
    }
    else
    {
        if (id != noParameter && element.isTrue ("group", false))
        {
            // The buttons of one group share the id of their parameter. JUCE then lets at most one
            // of those in the same parent be on.
            button.setRadioGroupId (id);
            properties.set (ButtonProperties::onValue, element.getNumber ("onValue", 1.0f));
        }

        button.setClickingTogglesState (element.isTrue ("toggle", true));
    }

    for (auto& property : { WidgetProperties::buttonOffOutlineColour, WidgetProperties::buttonOnOutlineColour })
        if (const auto colour = element.getColour (property, juce::Colours::white))
            properties.set (property, colour->toString());

    if (element.has ("outlineWidth"))
        properties.set (WidgetProperties::outlineWidth, element.getNumber ("outlineWidth"));

    // JUCE takes the same listener once, so a second update doesn't make a click count twice.
    button.addListener (this);
}

// Menu, choice and switch are told apart in the same order as in buttonClicked(). The states are
// set without notification, or showing a value could send it again.
void ButtonTypeHandler::setComponentValue (juce::Component& component, GlobalParameterId id, float value)
{
    auto& button = static_cast<juce::Button&> (component);
    const auto& properties = button.getProperties();

    if (properties.contains (ButtonProperties::menu))
    {
        button.setButtonText (getControls().getParameterDisplayText (id, value));
        return;
    }

    if (const auto* onValue = properties.getVarPointer (ButtonProperties::onValue))
    {
        // The comparison is exact and in plain units: with an onValue of 2, the button is on only
        // while the parameter is 2.
        button.setToggleState ((float) *onValue == getControls().normalisedToPlain (id, value), juce::dontSendNotification);
        return;
    }

    const auto isOn = value >= 0.5f;

    if (const auto* onText = properties.getVarPointer (ButtonProperties::onText))
        button.setButtonText (isOn ? onText->toString() : properties[ButtonProperties::text].toString());

    button.setToggleState (isOn, juce::dontSendNotification);
}

void ButtonTypeHandler::buttonClicked (juce::Button* button)
{
    const auto& properties = button->getProperties();
    const auto id = getParameter (*button, BindingIdentifiers::index);

    // Files and pages need no parameter, so they come before the check for one. A button that has
    // them never sends a value.
    if (properties.contains (ButtonProperties::file))
        return openFromLibrary (properties[ButtonProperties::file]);

    if (properties.contains (ButtonProperties::url))
    {
        corvane::openWebPage (properties[ButtonProperties::url]);
        return;
    }

    if (id == noParameter)
        return;

    if (properties.contains (ButtonProperties::menu))
        return showMenu (*button, id);

    if (const auto* onValue = properties.getVarPointer (ButtonProperties::onValue))
    {
        // JUCE reports the button of the group that goes off as well.
        if (button->getToggleState())
            sendValue (id, getControls().plainToNormalised (id, *onValue));

        return;
    }

    sendValue (id, getControls().plainToNormalised (id, button->getToggleState() ? 1.0f : 0.0f));
}

void ButtonTypeHandler::showMenu (juce::Button& button, GlobalParameterId id)
{
    const auto& controls = getControls();
    const auto isCommand = (bool) button.getProperties()[ButtonProperties::command];
    // A command has no current value: -1 ticks no item, and makes the item that must be visible 0,
    // which is none.
    const auto current = isCommand ? -1 : (int) controls.getPlainParameterValue (id);
    juce::PopupMenu menu;

    // Both ends count, so 3 steps are 4 values. Those without a text are left out and the rest
    // keep their numbers. Items are value + 1, as JUCE returns 0 for a dismissed menu: item 4
    // sends the value 3.
    for (int value = 0; value <= controls.getParameterNumSteps (id); ++value)
        if (const auto text = controls.getParameterDisplayText (id, controls.plainToNormalised (id, (float) value)); text.isNotEmpty())
            menu.addItem (value + 1, text, true, value == current);

    if (menu.getNumItems() == 0)
        return;

    menu.setLookAndFeel (&button.getLookAndFeel());
    button.setToggleState (true, juce::dontSendNotification);

    // The call returns at once and the answer comes later. By then the button may be gone, which
    // the safe pointer tells; the handler is held bare and still has to be alive.
    menu.showMenuAsync (juce::PopupMenu::Options().withTargetComponent (button).withItemThatMustBeVisible (current + 1),
                        [this, id, safeButton = juce::Component::SafePointer (&button)] (int item)
    {
        if (safeButton == nullptr)
            return;

        safeButton->setToggleState (false, juce::dontSendNotification);

        if (item == 0)
            return;

        const auto normalised = getControls().plainToNormalised (id, (float) (item - 1));
        sendValue (id, normalised);

        // The button may have gone while the value was sent, so the pointer is asked again. This
        // shows the choice without waiting for the parameter to report back.
        if (safeButton != nullptr)
            setComponentValue (*safeButton, id, normalised);
    });
}

//==============================================================================
TextButtonTypeHandler::TextButtonTypeHandler (GUIComponentBuilder& owner) : ButtonTypeHandler (owner)
{
    // The colours are only noted here. The base class sets them in updateComponent(), and one
    // without its attribute stays as it was.
    addColour (juce::TextButton::buttonColourId, "buttonOffColour");
    addColour (juce::TextButton::buttonOnColourId, "buttonOnColour");
    addColour (juce::TextButton::textColourOffId, "textOffColour");
    addColour (juce::TextButton::textColourOnId, "textOnColour");
}

std::unique_ptr<juce::Component> TextButtonTypeHandler::createComponent (const DefinitionElement&)    { return std::make_unique<juce::TextButton>(); }

std::unique_ptr<juce::Component> ImageButtonTypeHandler::createComponent (const DefinitionElement&)    { return std::make_unique<juce::ImageButton>(); }

void ImageButtonTypeHandler::updateComponent (juce::Component& component, const DefinitionElement& element)
{
    ButtonTypeHandler::updateComponent (component, element);

    const auto opacity = [&] (const char* attribute) { return element.getNumber (attribute, 1.0f); };
    const auto overlay = [&] (const char* attribute) { return element.getColourOr (attribute, juce::Colours::transparentBlack); };

    // The three flags keep the button at its bounds and the images at their own size, without
    // scaling to fit.
    static_cast<juce::ImageButton&> (component)
        .setImages (false, false, false, element.getImage ("normalImage"), opacity ("normalImageOpacity"), overlay ("normalImageColourOverlay"),
                    element.getImage ("overImage"), opacity ("overImageOpacity"), overlay ("overImageColourOverlay"), element.getImage ("downImage"),
                    opacity ("downImageOpacity"), overlay ("downImageColourOverlay"), element.getNumber ("hitTestAlphaThreshold"));
}

std::unique_ptr<juce::Component> ShapeButtonTypeHandler::createComponent (const DefinitionElement&)
{
    return std::make_unique<juce::ShapeButton> (juce::String(), juce::Colours::white, juce::Colours::white, juce::Colours::white);
}

void ShapeButtonTypeHandler::updateComponent (juce::Component& component, const DefinitionElement& element)
{
    ButtonTypeHandler::updateComponent (component, element);

    auto& button = static_cast<juce::ShapeButton&> (component);
    const auto& name = element.getText ("shape");
    juce::Path shape;

    // The cog is drawn in code. Other names are looked up in InstrumentPictures, where the data is
    // a path as JUCE stores it.
    if (name == "cogShape")
        shape = makeCogShape();
    else if (const auto* file = InstrumentPictures::find (name.toStdString()))
        shape.loadPathFromData (file->data, (size_t) file->size);

    // An unknown name leaves the path empty, and the button then keeps the shape it had.
    if (! shape.isEmpty())
        button.setShape (shape, false, element.isTrue ("maintainShapeProportions", true), element.isTrue ("dropShadow", false));

    const auto normal = element.getColourOr ("normalColour", juce::Colours::white);
    button.setColours (normal, element.getColourOr ("overColour", normal), element.getColourOr ("downColour", normal));
    button.setOutline (element.getColourOr ("outlineColour", juce::Colours::transparentBlack), element.getNumber ("outlineStrokeWidth"));
}

//==============================================================================
DrawableButtonTypeHandler::DrawableButtonTypeHandler (GUIComponentBuilder& owner) : ButtonTypeHandler (owner)
{
    addColour (juce::DrawableButton::textColourId, "textColour");
    addColour (juce::DrawableButton::textColourOnId, "textColourOn");
    addColour (juce::DrawableButton::backgroundColourId, "backgroundColour");
    addColour (juce::DrawableButton::backgroundOnColourId, "backgroundOnColour");
}

std::unique_ptr<juce::Component> DrawableButtonTypeHandler::createComponent (const DefinitionElement&)
{
    return std::make_unique<PictureButton> (juce::String(), juce::DrawableButton::ImageFitted);
}

void DrawableButtonTypeHandler::updateComponent (juce::Component& component, const DefinitionElement& element)
{
    ButtonTypeHandler::updateComponent (component, element);

    auto& button = static_cast<juce::DrawableButton&> (component);
    // The shared update has set the bounds by now. Before it, a new button has no size to fit the
    // icons to.
    const auto bounds = button.getLocalBounds().toFloat();

    // The state is the name of one attribute and the start of two others: "overImage" also reads
    // "overImageFillColour" and "overImageStrokeColour". The stroke width is the same for all
    // states.
    const auto makeIcon = [&] (const juce::String& state)
    {
        return icons->createIconDrawable (element.getText (state), bounds, element.getColourOr (state + "FillColour", juce::Colours::black),
                                          element.getColourOr (state + "StrokeColour", juce::Colours::black), element.getNumber ("imageStrokeWidth"));
    };

    const std::map<juce::String, juce::DrawableButton::ButtonStyle> styles {
        { "ImageFitted", juce::DrawableButton::ImageFitted },
        { "ImageRaw", juce::DrawableButton::ImageRaw },
        { "ImageAboveTextLabel", juce::DrawableButton::ImageAboveTextLabel },
        { "ImageOnButtonBackground", juce::DrawableButton::ImageOnButtonBackground },
        { "ImageStretched", juce::DrawableButton::ImageStretched }
    };

    const auto style = styles.find (element.getText ("style"));
    button.setButtonStyle (style != styles.end() ? style->second : juce::DrawableButton::ImageFitted);
    button.setEdgeIndent (element.getInt ("indent", 3));
    // JUCE copies the pictures it is given, so these may go at the end of the statement.
    button.setImages (makeIcon ("normalImage").get(), makeIcon ("overImage").get(), makeIcon ("downImage").get(), makeIcon ("disabledImage").get(),
                      makeIcon ("normalImageOn").get(), makeIcon ("overImageOn").get(), makeIcon ("downImageOn").get(), makeIcon ("disabledImageOn").get());
}

void SoundSourceTypeHandler::setComponentValue (juce::Component& component, GlobalParameterId id, float)
{
    // The value plays no part: the mark can be clicked as long as the parameter has a text at 0.
    // The base version isn't called, so the button's own text and toggle state stay as they are.
    component.setEnabled (getControls().getParameterDisplayText (id, 0.0f).isNotEmpty());
}

} // namespace fennik
