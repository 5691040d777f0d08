#include "instrument/shell/AurikEditor.h"

#include "EditorDefinition.h"
#include "instrument/widgets/looks/AurikLookAndFeel.h"
#include "instrument/widgets/looks/DellowLookAndFeel.h"
#include "instrument/widgets/looks/LookAndFeelManager.h"
#include "instrument/widgets/looks/SamplePlayerLookAndFeel.h"
#include "instrument/widgets/looks/TarrowLookAndFeel.h"
#include "platform/desktop/HostKeyboard.h"
#include "platform/files/PlainFile.h"

namespace fennik
{

static constexpr auto sizeParameter = getParameterId (DocumentType::global, 0, GlobalParameter::editorSize);

/** Once for the process: all its windows share them. */
static void registerLooks()
{
    auto& looks = *LookAndFeelManager::getInstance();

    if (looks.findLookAndFeel ("AurikLookAndFeel") != nullptr)
        return;

    looks.registerLookAndFeel ("AurikLookAndFeel", std::make_unique<AurikLookAndFeel>());
    looks.registerLookAndFeel ("SamplePlayerLookAndFeel", std::make_unique<SamplePlayerLookAndFeel>());
    looks.registerLookAndFeel ("DellowLookAndFeel", std::make_unique<corvane_utilities::DellowLookAndFeel>());
    looks.registerLookAndFeel ("TarrowLookAndFeel", std::make_unique<corvane_utilities::TarrowLookAndFeel>());
    juce::LookAndFeel::setDefaultLookAndFeel (looks.findLookAndFeel ("AurikLookAndFeel"));
}

AurikEditor::AurikEditor (AurikAudioProcessor& owner) : AudioProcessorEditor (owner), controller (owner.getController())
{
    registerLooks();
    buildWidgets();

    constrainer.setSizeLimits (baseSize.x / 2, baseSize.y / 2, 4 * baseSize.x, 4 * baseSize.y);
    constrainer.setFixedAspectRatio ((double) baseSize.x / baseSize.y);
    setConstrainer (&constrainer);
    setResizable (true, true);
    applyScale();

    // When no widget wants the keyboard, it belongs to the host.
    setWantsKeyboardFocus (true);
    useOpenGL();
    controller.addListener (this);
}

AurikEditor::~AurikEditor()
{
    controller.removeListener (this);
    controller.endAllGestures();

    if (openGL != nullptr)
        openGL->detach();
}

void AurikEditor::buildWidgets()
{
    const auto folder = juce::File::getSpecialLocation (juce::File::currentExecutableFile).getParentDirectory();
    const auto replacement = folder.getChildFile ("FennikEditor.xml");
    const auto& embedded = EditorDefinition::FennikEditor_xml;

    constexpr juce::int64 longestDefinition = 16 << 20;

    const auto isReplaced = corvane::isPlainFile (replacement) && replacement.getSize() <= longestDefinition;

    builder.build (isReplaced ? replacement.loadFileAsString() : juce::String::fromUTF8 (embedded.data, embedded.size),
                   folder.getChildFile ("Resources"));

    if (const auto* root = builder.getRoot(); root != nullptr && ! root->getBounds().isEmpty())
        baseSize = { root->getWidth(), root->getHeight() };
}

void AurikEditor::useOpenGL()
{
    const auto isWanted = controller.getPlainParameterValue (getParameterId (DocumentType::global, 0, GlobalParameter::openGl)) >= 0.5f;

    if (! isWanted || juce::File::getSpecialLocation (juce::File::hostApplicationPath).getFullPathName().contains ("BitWig"))
        return;

    openGL = std::make_unique<juce::OpenGLContext>();
    openGL->setImageCacheSize (24 << 20);
    openGL->setContinuousRepainting (false);
    openGL->attachTo (*this);
}

//==============================================================================
void AurikEditor::paint (juce::Graphics& g)
{
    if (builder.getRoot() != nullptr)
        return;

    g.fillAll (juce::Colours::black);
    g.setColour (juce::Colours::white);
    g.setFont (16.0f);
    g.drawFittedText ("This window has no definition that can be read.\nRemove FennikEditor.xml from the plug-in's folder to see the usual one.",
                      getLocalBounds().reduced (20), juce::Justification::centred, 4);
}

/** The user's preference follows a window that is dragged, and the window a preference that is changed. */
void AurikEditor::resized()
{
    const juce::ScopedValueSetter<bool> resizing (isResizing, true);
    const auto scale = (float) getWidth() / (float) baseSize.x;

    // A host that soon gives the window another size than it asks for is not the user. Two of them would go on forever.
    constexpr juce::uint32 timeForHost = 1000;
    const auto isByUser = juce::Time::getMillisecondCounter() - timeOfScaling > timeForHost;

    if (isByUser && std::abs (scale - controller.getPlainParameterValue (sizeParameter)) * (float) baseSize.x >= 1.0f)
        controller.setParameterValue (sizeParameter, controller.plainToNormalised (sizeParameter, scale));

    if (auto* root = builder.getRoot())
        root->setTransform (juce::AffineTransform::scale (scale));
}

void AurikEditor::applyScale()
{
    // When JUCE draws a window for the first time in seconds, it gives it the size back that it had before.
    if (auto* peer = getPeer())
    {
        repaint (0, 0, 1, 1);
        peer->performAnyPendingRepaintsNow();
    }

    timeOfScaling = juce::Time::getMillisecondCounter();
    const auto scale = std::min (controller.getPlainParameterValue (sizeParameter), getScaleOfScreen());
    setSize ((int) ((float) baseSize.x * scale), (int) ((float) baseSize.y * scale));
}

/** At which all of the window can be reached, the settings and the corner that change its size among them. The preference stays: the
    next screen may be larger.
*/
float AurikEditor::getScaleOfScreen() const
{
    constexpr int hostFrameWidth = 16, hostFrameHeight = 96; // with its title and what else hosts put above plug-ins

    const auto& displays = juce::Desktop::getInstance().getDisplays();
    const auto* display = isShowing() ? displays.getDisplayForRect (getScreenBounds()) : displays.getDisplayForPoint (juce::Desktop::getMousePosition());

    if (display == nullptr)
        return 1.0f;

    const auto room = display->userArea.withTrimmedRight (hostFrameWidth).withTrimmedBottom (hostFrameHeight).toFloat() / getTransform().mat00;
    return std::max (0.5f, std::min (room.getWidth() / (float) baseSize.x, room.getHeight() / (float) baseSize.y));
}

/** The host's, on top of the user's. */
void AurikEditor::setScaleFactor (float newScale)
{
    AudioProcessorEditor::setScaleFactor (newScale);
    applyScale();
}

void AurikEditor::focusGained (FocusChangeType)
{
    giveAwayKeyboardFocus();
    corvane::returnKeyboardToHost (*this);
}

/** Lists and texts have left these over, and the host gets them. It may be about to save. */
bool AurikEditor::keyPressed (const juce::KeyPress& key)
{
    if (! key.isKeyCode (juce::KeyPress::tabKey))
        builder.finishTyping();

    return false;
}

/** Without this, JUCE gives the keyboard to the page's first text when a click or a closed field leaves it to nobody. */
std::unique_ptr<juce::ComponentTraverser> AurikEditor::createKeyboardFocusTraverser()
{
    struct Traverser : juce::KeyboardFocusTraverser
    {
        juce::Component* getDefaultComponent (juce::Component*) override    { return nullptr; }
    };

    return std::make_unique<Traverser>();
}

//==============================================================================
void AurikEditor::parameterChanged (GlobalParameterId id, float normalised)
{
    if (id == sizeParameter && ! isResizing)
        applyScale();

    builder.parameterChanged (id, normalised);

    // Most widgets show whichever sound or bus is selected.
    const auto location = getParameterLocation (id);

    if (const auto placeholder = Controller::toSelectionPlaceholder (id); placeholder != id && location.part == controller.getSelectedPart (location.type))
        builder.parameterChanged (placeholder, normalised);
}

void AurikEditor::refreshAllComponents()    { builder.refreshAllComponents(); }

void AurikEditor::showMessage (const juce::String& title, const juce::String& text)
{
    juce::AlertWindow::showMessageBoxAsync (juce::MessageBoxIconType::WarningIcon, title, text, {}, this);
}

void AurikEditor::pushScopeData (GlobalParameterId id, const float* samples, int numSamples)    { builder.showSamples (id, samples, numSamples); }

} // namespace fennik
