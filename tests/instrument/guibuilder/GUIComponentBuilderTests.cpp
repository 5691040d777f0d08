/*
 * Builds small windows from XML texts and checks that their widgets and the instrument's
 * parameters follow each other. Controls plays the instrument: it keeps values and texts in maps
 * and logs what the widgets write. In one direction a test stores a value and calls
 * parameterChanged, which moves the widgets; in the other it works a widget and compares the log.
 * Since takeLog empties the log, a test has to take what earlier steps left before it compares the
 * next. Whatever a widget does with a delay needs the message loop to run first.
 */
#include "EditorDefinition.h"
#include "instrument/guibuilder/GUIComponentBuilder.h"
#include "instrument/guibuilder/PictureSize.h"
#include "instrument/model/AurikParameterManager.h"
#include "instrument/model/ParameterIndices.h"
#include "instrument/widgets/controls/FileDropComponent.h"
#include "instrument/widgets/controls/PSlider.h"
#include "instrument/widgets/controls/XYPad.h"
#include "instrument/widgets/displays/EnvelopeComponent.h"
#include "tests/instrument/SampleFiles.h"
#include "tests/platform/MessageLoop.h"

#include <gtest/gtest.h>

using namespace fennik;

namespace
{

/** Knows the instrument's parameters and writes down what it is told. */
class Controls : public InstrumentControls
{
public:
    // With hasSteps off, every parameter reports 0 steps, which lets a test change the nature of a
    // parameter after its widget was built.
    int getParameterNumSteps (int id) const override    { return hasSteps ? (int) row (id).numSteps : 0; }
    int getParameterNumWholeSteps (int id) const override    { return AurikParameterManager::getNumWholeSteps (row (id)); }
    float getParameterDefaultValue (int id) const override    { return row (id).getNormalisedDefault(); }
    juce::String getParameterUnit (int id) const override    { return row (id).unit; }
    juce::String getParameterText (int id, float value) const override    { return AurikParameterManager::getValueText (row (id), value); }
    // Text that can't be read gives the current value, so typing "soon" leaves the parameter where
    // it is.
    float getParameterValueFromText (int id, const juce::String& text) const override
    {
        return AurikParameterManager::canRead (row (id), text.toStdString()) ? AurikParameterManager::getValueFromText (row (id), text.toStdString()) : getParameterValue (id);
    }

    float getPlainParameterValue (int id) const override    { return normalisedToPlain (id, getParameterValue (id)); }
    float normalisedToPlain (int id, float value) const override    { return row (id).toPlainValue (value); }
    float plainToNormalised (int id, float value) const override    { return row (id).toNormalisedValue (value); }
    bool getControlMode() const override    { return true; }

    // A parameter that was never written stands at its normalised default, so a test need only
    // store the values it cares about.
    float getParameterValue (GlobalParameterId id) const override
    {
        const auto entry = values.find (id);
        return entry != values.end() ? entry->second : row (id).getNormalisedDefault();
    }

    juce::String getParameterString (GlobalParameterId id) const override    { return texts.count (id) != 0 ? texts.at (id) : juce::String(); }
    juce::String getParameterDisplayText (GlobalParameterId id, float value) const override    { return getParameterText (id, value); }

    // The set holds the gestures that are open. A second begin for the same parameter isn't
    // logged, and neither is an end without a begin, so the log shows each gesture as one pair of
    // lines.
    void beginParameterGesture (GlobalParameterId id) override
    {
        if (gestures.insert (id).second)
            log << "begin " << name (id) << "\n";
    }

    void endParameterGesture (GlobalParameterId id) override
    {
        if (gestures.erase (id) > 0)
            log << "end " << name (id) << "\n";
    }

    // Stores and logs, but doesn't tell the builder; a test that wants other widgets to follow has
    // to call parameterChanged itself. The value is logged in plain units with three decimals, so
    // key 100 reads "Sound Low Key = 100.000".
    void setParameterValue (GlobalParameterId id, float value) override
    {
        values[id] = value;
        log << name (id) << " = " << juce::String (normalisedToPlain (id, value), 3) << "\n";
    }

    // The quotes tell a text from a value in the log, since a widget may write both for one
    // parameter.
    void setParameterString (GlobalParameterId id, const juce::String& text) override
    {
        texts[id] = text;
        log << name (id) << " = \"" << text << "\"\n";
    }

    ProductInfo getProductInfo() const override    { return { "Test", "1.0" }; }
    juce::MidiKeyboardState& getKeyboardState() override    { return keyboard; }
    void rememberPresetFile (const juce::File&) override {}
    void loadProgram (const juce::File&) override {}
    void presetTagsChanged (const juce::File&) override {}

    /** As the engine does. */
    void writeValue (GlobalParameterId id, float value)    { values[id] = value; }

    // Leaves an empty log behind, so each call returns just what was written since the last one.
    juce::String takeLog()    { return std::exchange (log, {}); }

    bool hasSteps = true;

private:
    static const ParameterDescriptor& row (int id)    { return AurikParameterManager::getDescriptor (id); }
    static juce::String name (int id)    { return row (id).longName; }

    std::map<GlobalParameterId, float> values;
    std::map<GlobalParameterId, juce::String> texts;
    std::set<GlobalParameterId> gestures;
    juce::MidiKeyboardState keyboard;
    juce::String log;
};

juce::String getOwnDefinition()
{
    // The size is handed over with the data, so the text needn't end in a zero.
    const auto& own = EditorDefinition::FennikEditor_xml;
    return juce::String::fromUTF8 (own.data, own.size);
}

class Window : public testing::Test
{
protected:
    // Wraps the frames in a whole definition; sections such as colours and fonts go before them. A
    // failed ASSERT leaves this helper alone, not the test that called it, which then goes on with
    // the window it had.
    void build (const juce::String& frames, const juce::String& sections = {})
    {
        ASSERT_TRUE (builder.build ("<?xml version=\"1.0\"?><juce-ui>" + sections + "<frames>" + frames + "</frames></juce-ui>", {}));
    }

    // Throws when there is no such widget or it is of another type, as the cast is to a reference.
    // Tests use this to show that a widget is absent. Where ids repeat, as in rows, the search has
    // to start at the right component, given as the second argument.
    template <class Widget = juce::Component>
    Widget& find (const juce::String& id, juce::Component* where = nullptr)
    {
        if (auto* widget = findIn (where != nullptr ? *where : parent, id))
            return dynamic_cast<Widget&> (*widget);

        throw std::runtime_error ("no widget " + id.toStdString());
    }

    // Moves a parameter as a host would: the value is stored without a line in the log, then the
    // builder is told. It takes plain units, so key 12 is passed as 12 and arrives as 12 / 127.
    void set (const char* parameter, float plain)
    {
        const auto id = AurikParameterManager::findParameterIdByName (parameter);
        controls.writeValue (id, controls.plainToNormalised (id, plain));
        builder.parameterChanged (id, controls.getParameterValue (id));
    }

    // The order of these members matters. JUCE has to run before the first component is made and
    // until the last is gone, and the builder holds on to controls and parent, so it is made after
    // them and destroyed before them.
    const juce::ScopedJuceInitialiser_GUI juceIsRunning;
    Controls controls;
    juce::Component parent;
    GUIComponentBuilder builder { controls, parent };

private:
    // Goes depth first and begins with the component itself, so of several with the same id it
    // finds the first in the order of the children.
    static juce::Component* findIn (juce::Component& where, const juce::String& id)
    {
        if (where.getComponentID() == id)
            return &where;

        for (auto* child : where.getChildren())
            if (auto* found = findIn (*child, id))
                return found;

        return nullptr;
    }
};

} // namespace

TEST_F (Window, TakesNothingThatFillsTheMemory)
{
    // The second case overflows an int if position and size are simply added, and the third has a
    // negative size. Whatever comes out has to stay near the origin and cover no more than 4096 x
    // 4096 pixels.
    for (const char* bounds : { "0,0,32000,32000", "2000000000,2000000000,2000000000,2000000000", "-2000000000,0,-5,7" })
    {
        build ("<frame id='root' bounds='" + juce::String (bounds) + "'/>");
        const auto area = find ("root").getBounds();
        EXPECT_TRUE (juce::Rectangle<int> (-70000, -70000, 140000, 140000).contains (area)) << area.toString();
        EXPECT_LE (area.getWidth() * area.getHeight(), 4096 * 4096);
    }

    // The sizes stand at the beginning of the files; what follows doesn't matter here.
    const files::Folder folder;
    // PNG and JPEG keep their numbers with the high byte first and GIF with the low byte first,
    // which is why the first two are made with true.
    const auto png = [] (unsigned side) { return files::Bytes (true).text ("\x89PNG\r\n\x1a\n").number (13, 4).text ("IHDR").number (side, 4).number (side, 4).zeros (20).data; };
    const auto jpeg = [] (unsigned side) { return files::Bytes (true).number (0xffd8ffe000040000, 8).number (0xffc0000b08, 5).number (side, 2).number (side, 2).zeros (20).data; };
    const auto gif = [] (unsigned side) { return files::Bytes().text ("GIF89a").zeros (7).text ("!\xf9\x01").text ("x").zeros (1).text (",").zeros (4).number (side, 2).number (side, 2).zeros (9).data; };

    // A square of 30000 has 900 million pixels, or 3.6 GB at four bytes each, though the file
    // itself is tiny. A side of 0 and a file of no known format are refused too.
    for (const auto& [bytes, isBearable] : { std::pair (png (30000), false), { png (1000), true }, { png (0), false }, { jpeg (30000), false }, { jpeg (1000), true },
                                             { gif (30000), false }, { gif (1000), true }, { std::string ("no picture"), false } })
        EXPECT_EQ (isPictureOfBearableSize (juce::File (folder.write ("picture", bytes))), isBearable) << bytes.substr (0, 4) << bytes.size();
}

TEST_F (Window, IsBuiltFromItsDefinition)
{
    // The bounds mix spaces and a semicolon on purpose, since both separate numbers as commas do.
    // The font and colour are named here and explained in the sections in front.
    build ("<frame id='root' bounds='0 0 640;480' backgroundColour='back'>"
           "<group id='box' bounds='10,20,300,200' text='Filter' outlineColour='missing'><label id='name' text='Hi' font='large' justification='top right'/></group>"
           "<Label id='wrong'><label id='lost'/></Label>"
           "<scrollview id='view' bounds='0,0,50,50'><component id='long' bounds='0,0,50,900'/></scrollview>"
           "</frame>",
           "<colours><colour name='back' argb='ff102030'/></colours><fonts><font name='large' typeface='Open Sans' size='22'/></fonts>");

    EXPECT_EQ (builder.getRoot(), &find ("root"));
    EXPECT_EQ (find ("root").getBounds(), juce::Rectangle<int> (0, 0, 640, 480));
    // A frame keeps its background under colour id 0.
    EXPECT_EQ (find ("root").findColour (0), juce::Colour (0xff102030));
    EXPECT_EQ (find ("box").getParentComponent(), &find ("root"));
    // A colour name that the definition doesn't explain gives white rather than a failure.
    EXPECT_EQ (find ("box").findColour (juce::GroupComponent::outlineColourId), juce::Colours::white);

    auto& label = find<juce::Label> ("name");
    EXPECT_EQ (label.getText(), "Hi");
    EXPECT_EQ (label.getFont().getHeight(), 22.0f);
    EXPECT_EQ (label.getJustificationType().getFlags(), juce::Justification::topRight);

    EXPECT_EQ (find<juce::Viewport> ("view").getViewedComponent(), &find ("long"));
    // Element names are case-sensitive: "Label" is no type, so it isn't built and neither is the
    // proper label inside it.
    EXPECT_ANY_THROW (find ("lost"));

    // Another definition takes its place; what is none leaves it alone.
    build ("<frame id='other'/>");
    EXPECT_ANY_THROW (find ("root"));

    // An empty text, one that breaks off and one with an entity that contains itself, which would
    // never end if it were expanded. Each has to be refused before the window that stands is
    // touched.
    for (auto* broken : { "", "<juce-ui><frames>", "<!DOCTYPE x [<!ENTITY e '&e;'>]><juce-ui>&e;</juce-ui>" })
        EXPECT_FALSE (builder.build (broken, {}));

    // The refused definitions have left the last good window in place, while an empty list of
    // frames is valid and takes it away.
    EXPECT_EQ (builder.getRoot(), &find ("other"));
    build ("");
    EXPECT_EQ (builder.getRoot(), nullptr);
}

TEST_F (Window, EveryTypeOfElementIsBuiltAndDrawnWithWhateverValue)
{
    for (auto* type : { "component", "frame", "scrollview", "group", "label", "slider", "textbutton", "imagebutton", "shapebutton", "drawable",
                        "drawablebutton", "texteditor", "filetree", "keyboard", "parameterslider", "labelslider", "wheel", "led", "imageslider",
                        "visibler", "enabler", "envelope", "lfodisplay", "sinedisplay", "pulsedisplay", "triangledisplay", "sawdowndisplay",
                        "oscilloscope", "compressor", "presettable", "presetbrowser", "vumeter", "graph", "soundsource", "xypath", "filedrop",
                        "fennikfilter", "fennikeq", "downloadmanager", "xypad", "xyring" })
    {
        // Types read their parameter from different attributes, so all of these name the same one
        // and each type picks what it knows.
        build ("<frame bounds='0,0,200,100'><" + juce::String (type) + " id='x' index='Sound Filter 1 Cutoff' xIndex='Sound Filter 1 Cutoff'"
               " xIndex00='Sound Filter 1 Cutoff' rateIndex='Sound Filter 1 Cutoff' shape='FennikLogo_svg' bounds='0,0,200,100'/></frame>");

        for (auto value : { 0.0f, 0.5f, 1.0f })
        {
            builder.parameterChanged (AurikParameterManager::findParameterIdByName ("Sound Filter 1 Cutoff"), value);
            // The snapshot runs the paint code without a window on the screen, here at both ends
            // of the range and in the middle.
            EXPECT_TRUE (builder.getRoot()->createComponentSnapshot ({ 200, 100 }).isValid());
        }

        EXPECT_EQ (find ("x").getBounds(), juce::Rectangle<int> (0, 0, 200, 100)) << type;
        // Being built, told a value and drawn mustn't write anything back, or opening the editor
        // would change the sound.
        EXPECT_EQ (controls.takeLog(), "") << type;
    }

    // These stand for others alone.
    build ("<button id='x'/><filter id='x'/>");
    EXPECT_ANY_THROW (find ("x"));
}

TEST_F (Window, AllThatTheInstrumentsOwnDefinitionSaysIsUsed)
{
    // Shows what a report looks like before the real one is expected to be empty. Each entry gives
    // the element, its bounds and the attributes nobody read: "bound" is a slip for bounds, led
    // has no bounds to print, and lamp is no element at all, so it is listed without an attribute.
    EXPECT_EQ (builder.findUnusedNames ("<juce-ui><frames><frame bounds='0,0,9,9' bound='1'><led id='lamp' leak='1'/><lamp/></frame></frames></juce-ui>").joinIntoString (";"),
               "<frame> at 0,0,9,9: bound;<led> at : leak;<lamp> at ");

    EXPECT_EQ (builder.findUnusedNames (getOwnDefinition()).joinIntoString ("\n"), "");
}

TEST_F (Window, TheInstrumentsOwnHasAControlForAllThatShapesASound)
{
    using namespace SoundParameter;
    const auto definition = getOwnDefinition();

    // Each pair is the first and last parameter of a block, both included. One that is added
    // inside a block is checked without a change here, one that is added outside isn't.
    for (const auto& [first, last] : { std::pair (osc1Active, osc4SampleVelShift), { filter1Active, filter1Fm }, { driveActive, driveEmphasis }, { filter2Active, filter2Fm },
                                       { volume, pan }, { eqActive, eqHighQuality } })
        for (int parameter = first; parameter <= last; ++parameter)
        {
            const auto& row = AurikParameterManager::getDescriptor (DocumentType::sound, parameter);
            // Just the attribute index counts. A parameter that is bound by index2 or xIndex alone
            // would be reported, unless it is internal.
            EXPECT_TRUE (row.isInternal() || definition.contains (" index=\"" + juce::String (row.longName) + "\"")) << row.longName << " has no control";
        }
}

TEST_F (Window, KnobsFollowTheirParametersAndMoveThem)
{
    build ("<parameterslider id='knob' style='rotary' index='Sound Filter 1 Cutoff' bounds='0,0,74,74'/>"
           "<parameterslider id='third' index='Sound Filter 1 Cutoff' part='3'/>"
           "<slider id='range' style='twoValueHorizontal' index='Sound Low Key' index2='Sound High Key' bounds='0,0,200,20'/>"
           "<parameterslider id='free' index='No Such Parameter'/><vumeter id='meter' index='Sound Filter 1 Cutoff'/>");

    EXPECT_TRUE (find<juce::Slider> ("meter").isBar()) << "others don't show a level";

    auto& knob = find<juce::Slider> ("knob");
    const auto id = AurikParameterManager::findParameterIdByName ("Sound Filter 1 Cutoff");
    builder.parameterChanged (id, 0.25f);
    EXPECT_EQ (knob.getValue(), 0.25);
    // The slider with part='3' belongs to another part's parameter, so a change of this one
    // mustn't move it.
    EXPECT_NE (find<juce::Slider> ("third").getValue(), 0.25);
    // Following a parameter must not write it back, or host and knob would answer each other.
    EXPECT_EQ (controls.takeLog(), "");

    knob.setValue (0.5, juce::sendNotificationSync);
    // The log begins with the name itself because a value set without a drag opens no gesture. The
    // number after it depends on the parameter's range and is cut off.
    EXPECT_EQ (controls.takeLog().upToFirstOccurrenceOf (" =", false, false), "Sound Filter 1 Cutoff");

    set ("Sound Low Key", 12);
    set ("Sound High Key", 100);
    auto& range = find<juce::Slider> ("range");
    // Sliders work in normalised values and keys go from 0 to 127, so key 12 stands at about
    // 0.0945. The tolerance covers the way through float.
    EXPECT_NEAR (range.getMinValue(), 12.0 / 127.0, 1e-6);
    EXPECT_NEAR (range.getMaxValue(), 100.0 / 127.0, 1e-6);

    // An index that names no parameter still gives a slider that moves, but it has nothing to
    // write to.
    find<juce::Slider> ("free").setValue (1.0, juce::sendNotificationSync);
    EXPECT_EQ (controls.takeLog(), "");

    // What a parameter stands for may change, as with the type of an effect.
    build ("<parameterslider id='type' index='Sound Drive Type'/>");
    // The slider was built while the parameter had steps. Once these are gone it has to rest
    // between two of them: 2.5 is the middle of the range, so 0.5.
    controls.hasSteps = false;
    set ("Sound Drive Type", 2.5f);
    EXPECT_FLOAT_EQ ((float) find<juce::Slider> ("type").getValue(), 0.5f);
}

TEST_F (Window, RowsComeWithWhatTheyShowAndIntoSight)
{
    build ("<scrollview id='view' bounds='0,0,100,60' showVerticalScrollbar='true' scrollbarWidth='8'>"
           "<rows id='rows' bounds='0,0,90,0' index='Instrument Sound Count' selectionIndex='Instrument Sound Select'>"
           "<component bounds='0,0,90,20'><parameterslider id='knob' bounds='0,0,90,20' index='Sound Pan' part='row'/></component></rows></scrollview>");

    auto& rows = find ("rows");
    // Writes the value as a widget does and then tells the builder as a host does, since
    // setParameterValue alone wouldn't reach the rows.
    const auto change = [&] (const char* parameter, float plain)
    {
        const auto id = AurikParameterManager::findParameterIdByName (parameter);
        controls.setParameterValue (id, controls.plainToNormalised (id, plain));
        set (parameter, plain);
    };

    const auto getTop = [&] { return find<juce::Viewport> ("view").getViewPositionY(); };
    // Rows are made from the message loop, not at once, so the number has to be waited for. It
    // counts the rows that exist, not those the list stands for.
    const auto expectRows = [&] (int number) { EXPECT_TRUE (runMessageLoopUntil (2000, [&] { return rows.getNumChildComponents() == number; })) << rows.getNumChildComponents(); };

    change ("Instrument Sound Count", 30);
    // The view is 60 high and a row 20, so three of the thirty are in sight and no more are made,
    // though the height is already that of all: 30 * 20 = 600.
    expectRows (3);
    EXPECT_EQ (rows.getHeight(), 600);
    EXPECT_EQ (getTop(), 0);

    change ("Instrument Sound Count", 31); // the user adds one
    // The list is now 620 high, and the new last row is in sight when the view ends with it: 620 -
    // 60 = 560.
    EXPECT_EQ (getTop(), 560);
    change ("Instrument Sound Select", 10);
    // Selections count from 0, so 10 is the eleventh row, whose top is at 10 * 20.
    EXPECT_EQ (getTop(), 200);
    // The first three rows are kept and the three at 200, 220 and 240 join them. Those at the
    // bottom were never made, as the message loop didn't run while the view stood there.
    expectRows (6);

    // Children stand in the order they were made, so after the first three, index 3 is the first
    // of the new ones.
    auto& eleventh = *rows.getChildComponent (3);
    EXPECT_EQ (eleventh.getY(), 200);
    find<juce::Slider> ("knob", &eleventh).setValue (0.25, juce::sendNotificationSync);
    // With part='row' the knob belongs to the sound of its own row, here number 10 counted from 0.
    EXPECT_EQ (controls.getParameterValue (getParameterId (DocumentType::sound, 10, SoundParameter::pan)), 0.25f);
}

TEST_F (Window, ThumbsStandWhereTheirValuesAreInWhateverOrderTheseCome)
{
    const char* parameters[] { "Sound Filter 1 Resonance", "Sound Filter 2 Resonance", "Sound Pan" };
    const auto getId = [&] (int i) { return AurikParameterManager::findParameterIdByName (parameters[i]); };
    // A slider with two thumbs has no middle value, so just its ends are compared; with three, the
    // places come from lowest to highest.
    const auto getPlaces = [] (const juce::Slider& s)
    {
        return s.isTwoValue() ? std::vector<double> { s.getMinValue(), s.getMaxValue() } : std::vector<double> { s.getMinValue(), s.getValue(), s.getMaxValue() };
    };

    const auto change = [&] (int i, float value)
    {
        controls.writeValue (getId (i), value);
        builder.parameterChanged (getId (i), value);
    };

    const auto expectPlaces = [&] (const std::vector<double>& two, const std::vector<double>& three, const juce::String& when)
    {
        for (auto* id : { "two", "own two" })
            EXPECT_EQ (getPlaces (find<juce::Slider> (id)), two) << id << " " << when;

        EXPECT_EQ (getPlaces (find<juce::Slider> ("three")), three) << when;
    };

    // Stored before the window exists, so the sliders have to fetch 0.25, 0.5 and 0.75 themselves
    // while they are built.
    for (int i = 0; i < 3; ++i)
        controls.writeValue (getId (i), 0.25f * (float) (i + 1));

    const juce::String names = " index='Sound Filter 1 Resonance' index2='Sound Filter 2 Resonance' ";
    // With two thumbs, index is the lower and index2 the upper. With three, index is the middle
    // one, index2 the lowest and index3 the highest, so the first two names are swapped here to
    // give both kinds the same order.
    build ("<slider id='two' style='twoValueHorizontal'" + names + "/><parameterslider id='own two' style='twoValueVertical'" + names
           + "/><slider id='three' style='threeValueHorizontal' index='Sound Filter 2 Resonance' index2='Sound Filter 1 Resonance' index3='Sound Pan'/>"
             "<slider id='half' style='twoValueHorizontal' index='Sound Filter 1 Resonance'/>");
    expectPlaces ({ 0.25, 0.5 }, { 0.25, 0.5, 0.75 }, "when it opens");

    // All six orders are tried, upwards to 0.75, 0.875 and 1, then down to 0, 0.125 and 0.25. A
    // thumb can't pass its neighbour, so one that is told first is held up until the others
    // follow, and has to get there in the end.
    for (auto order : { std::array { 0, 1, 2 }, { 0, 2, 1 }, { 1, 0, 2 }, { 1, 2, 0 }, { 2, 0, 1 }, { 2, 1, 0 } })
        for (auto lowest : { 0.75f, 0.0f }) // beyond where any of them was
        {
            for (auto i : order)
                change (i, lowest + 0.125f * (float) i);

            expectPlaces ({ lowest, lowest + 0.125 }, { lowest, lowest + 0.125, lowest + 0.25 }, juce::String (order[0]) + juce::String (order[1]));
        }

    // Values that have passed each other can't be shown, but neither are they lost.
    change (0, 0.5f);
    // The first value is now 0.5, above the others at 0.125 and 0.25. With two thumbs the upper
    // one is pushed up to 0.5, while with three the lowest is held at the middle one's 0.125.
    expectPlaces ({ 0.5, 0.5 }, { 0.125, 0.125, 0.25 }, "when they have passed");
    change (1, 0.75f);
    // The first thumb now reaches its 0.5. The highest of the three has 0.25 as its value but is
    // shown at 0.75, since it can't lie below the middle one.
    expectPlaces ({ 0.5, 0.75 }, { 0.5, 0.75, 0.75 }, "when there is room again");
    // Without an index2 the upper thumb belongs to no parameter and stays at the top.
    EXPECT_EQ (getPlaces (find<juce::Slider> ("half")), (std::vector<double> { 0.5, 1.0 }));
    // The places to which thumbs were pushed must not be written, or the host's own values would
    // be overwritten by mere display.
    EXPECT_EQ (controls.takeLog(), "");
}

TEST_F (Window, ADragOfEitherThumbIsOneGestureOfItsParameter)
{
    build ("<slider id='range' style='twoValueHorizontal' index='Sound Low Key' index2='Sound High Key' bounds='0,0,200,20'/>"
           "<slider id='three' style='threeValueHorizontal' index='Sound High Key' index2='Sound Low Key' index3='Sound Low Vel' bounds='0,0,200,20'/>");
    set ("Sound High Key", 100);
    auto& range = find<juce::Slider> ("range");

    // Makes a left-button event by hand, half way down the slider's height of 20. It names range
    // even when the slider with three thumbs gets it, which works because both have the same
    // bounds.
    const auto at = [&] (float x, int keys = 0)
    {
        const auto now = juce::Time::getCurrentTime();
        return juce::MouseEvent (juce::Desktop::getInstance().getMainMouseSource(), { x, 10.0f }, juce::ModifierKeys::leftButtonModifier | keys, 1.0f, 0.0f, 0.0f,
                                 0.0f, 0.0f, &range, &range, now, { x, 10.0f }, now, 1, true);
    };

    // The upper thumb is taken at key 100, where it was just set, and the lower at 0. The log has
    // to begin and end with that thumb's parameter.
    for (auto [thumb, parameter] : { std::pair (range.getPositionOfValue (range.getMaxValue()), "Sound High Key"), { range.getPositionOfValue (0.0), "Sound Low Key" } })
    {
        range.mouseDown (at (thumb));
        range.mouseDrag (at (thumb + 20.0f));
        range.mouseUp (at (thumb + 20.0f));

        const auto log = controls.takeLog();
        EXPECT_TRUE (log.startsWith ("begin " + juce::String (parameter) + "\n" + parameter + " = ")) << log;
        EXPECT_TRUE (log.endsWith ("end " + juce::String (parameter) + "\n")) << log;
    }

    const auto getKeys = [&]
    {
        // Rounded to whole keys, because a thumb's place in pixels rarely falls exactly on one.
        const auto get = [&] (const char* name) { return juce::roundToInt (controls.getPlainParameterValue (AurikParameterManager::findParameterIdByName (name))); };
        return std::pair (get ("Sound Low Key"), get ("Sound High Key"));
    };

    // Leaves the button down, so that a test can let the host step in before it calls mouseUp.
    const auto dragTo = [&] (double from, float to, int keys = 0)
    {
        range.mouseDown (at (range.getPositionOfValue (from), keys));
        range.mouseDrag (at (to, keys));
    };

    // With Shift, both move.
    set ("Sound Low Key", 40);
    set ("Sound High Key", 60);
    dragTo (range.getMinValue(), range.getPositionOfValue (50.0 / 127.0), juce::ModifierKeys::shiftModifier);
    // Letting go at 0 shows that the release moves nothing: what counts is the last drag.
    range.mouseUp (at (0.0f));
    // The lower thumb went from 40 to 50, and the upper kept its distance of 20.
    EXPECT_EQ (getKeys(), std::pair (50, 70));

    // The host moves its own, and the user keeps what is in his hand.
    dragTo (range.getMinValue(), range.getPositionOfValue (20.0 / 127.0));
    // Comes in the middle of the drag. It has to reach the upper thumb without pulling the lower
    // one from the mouse or being undone on release.
    set ("Sound High Key", 80);
    range.mouseUp (at (0.0f));
    EXPECT_EQ (getKeys(), std::pair (20, 80));

    // Unless another instrument comes
    dragTo (range.getMinValue(), range.getPositionOfValue (40.0 / 127.0));
    controls.writeValue (AurikParameterManager::findParameterIdByName ("Sound Low Key"), 0.0f);
    // The refresh ends the drag's hold on the value. Otherwise mouseUp would write key 40 of the
    // old instrument into the new one.
    builder.refreshAllComponents();
    range.mouseUp (at (0.0f));
    EXPECT_EQ (getKeys(), std::pair (0, 80));

    // One that runs into the other pushes it along, from either side, and hosts record both.
    controls.takeLog();
    dragTo (range.getMinValue(), range.getPositionOfValue (100.0 / 127.0));
    range.mouseUp (at (0.0f));
    EXPECT_EQ (getKeys(), std::pair (100, 100));
    // The pushed parameter gets a whole gesture of its own, after that of the held one has ended,
    // so the two never overlap.
    EXPECT_EQ (controls.takeLog(), "begin Sound Low Key\nSound Low Key = 100.000\nend Sound Low Key\n"
                                   "begin Sound High Key\nSound High Key = 100.000\nend Sound High Key\n");
    set ("Sound Low Key", 30);
    dragTo (range.getMaxValue(), range.getPositionOfValue (10.0 / 127.0));
    range.mouseUp (at (0.0f));
    EXPECT_EQ (getKeys(), std::pair (10, 10));

    // Where the host has moved values past each other, the thumbs that are held up keep theirs.
    set ("Sound Low Key", 100);
    set ("Sound High Key", 60);
    set ("Sound Low Vel", 40);
    controls.takeLog();
    auto& three = find<juce::Slider> ("three");
    // Three pixels to the right of the pile, so that the press takes the highest thumb and not one
    // of those beneath it.
    three.mouseDown (at (three.getPositionOfValue (three.getMaxValue()) + 3.0f));
    three.mouseDrag (at (three.getPositionOfValue (80.0 / 127.0)));
    three.mouseUp (at (0.0f));
    // Just the dragged thumb is written. The other two are shown at 60, and writing that place
    // would have lost the 100 of Sound Low Key.
    EXPECT_EQ (controls.takeLog(), "begin Sound Low Vel\nSound Low Vel = 80.000\nend Sound Low Vel\n");
}

TEST_F (Window, ButtonsSwitchAndChoose)
{
    build ("<textbutton id='mute' index='Sound Mute' text='Mute' onText='Muted'/>"
           "<textbutton id='play' index='Global Page Select Design' group='true' onValue='0'/>"
           "<textbutton id='layers' index='Global Page Select Design' group='true' onValue='1'/>"
           "<textbutton id='type' index='Sound Osc 1 Type' menu='true'/>"
           "<textbutton id='unbound' text='Nothing'/>");

    auto& mute = find<juce::Button> ("mute");
    set ("Sound Mute", 1);
    EXPECT_EQ (mute.getButtonText(), "Muted");
    EXPECT_TRUE (mute.getToggleState());

    // Does to the state what a click would: a lone button switches over, one of a radio group goes
    // on and stays on. Mute was on, so its click writes 0.
    const auto click = [&] (const char* button)
    {
        auto& b = find<juce::Button> (button);
        b.setToggleState (! b.getToggleState() || b.getRadioGroupId() != 0, juce::sendNotificationSync);
        return controls.takeLog();
    };

    EXPECT_EQ (click ("mute"), "begin Sound Mute\nSound Mute = 0.000\nend Sound Mute\n");
    // A button of a group writes its own onValue. The one that goes off in exchange must not write
    // as well, or there would be a second entry.
    EXPECT_EQ (click ("layers"), "begin Global Page Select Design\nGlobal Page Select Design = 1.000\nend Global Page Select Design\n");
    EXPECT_EQ (click ("play"), "begin Global Page Select Design\nGlobal Page Select Design = 0.000\nend Global Page Select Design\n");
    EXPECT_EQ (click ("unbound"), "");

    // The host chooses this time, and both buttons have to follow without a click.
    set ("Global Page Select Design", 1);
    EXPECT_FALSE (find<juce::Button> ("play").getToggleState());
    EXPECT_TRUE (find<juce::Button> ("layers").getToggleState());

    set ("Sound Osc 1 Type", 3);
    // A menu button shows the text of the current value instead of a fixed one.
    EXPECT_EQ (find<juce::Button> ("type").getButtonText(), "Pulse");
}

TEST_F (Window, ButtonsOpenFilesFoldersAndPagesButRunNoProgram)
{
    // createTempFile gives just an unused name, so the folder still has to be made.
    const auto folder = juce::File::createTempFile ("desktop"), opener = folder.getChildFile ("xdg-open"), opened = folder.getChildFile ("opened");
    folder.createDirectory();
    // A script that takes the place of the system's opener and writes down its argument. It writes
    // to another name and moves the file when done, so the test never reads half of it. As PATH
    // will hold this folder alone, mv needs its full path. The plain line end matters too: with a
    // carriage return the first line would name a shell that doesn't exist.
    opener.replaceWithText ("#!/bin/sh\necho \"$1\" > " + opened.getFullPathName() + ".part; /bin/mv " + opened.getFullPathName() + ".part "
                            + opened.getFullPathName(), false, false, "\n");
    opener.setExecutePermission (true);
    folder.getChildFile ("manual.pdf").create();

    // Copied, because the pointer from getenv may not outlive the setenv below.
    const std::string path = getenv ("PATH");
    // With nothing else in PATH, no real program can open on the machine that runs the test.
    setenv ("PATH", folder.getFullPathName().toRawUTF8(), 1);
    const auto own = folder.getFullPathName();

    // A program is not started; the folder it lies in is opened instead. A url that points to a
    // local file and a file name that isn't a path open nothing.
    for (auto& [attribute, target, expected] : { std::tuple<juce::String, juce::String, juce::String> { "file", own, own },
                                                 { "file", own + "/manual.pdf", own + "/manual.pdf" }, { "file", own + "/xdg-open", own },
                                                 { "url", "https://example.org/", "https://example.org/" }, { "url", "file:///etc/passwd", "" },
                                                 { "file", "[nowhere]", "" } })
    {
        // Removed in each round, so that exists() below speaks of this target and not of the last.
        opened.deleteFile();
        build ("<textbutton id='open' " + attribute + "='" + target + "' index='Sound Mute' toggle='false'/>");
        find<juce::Button> ("open").triggerClick();
        // triggerClick acts through the message loop. Where nothing should happen there is no
        // event to wait for, so a short wait of 100 ms has to do.
        runMessageLoopUntil (expected.isEmpty() ? 100 : 2000, [&] { return opened.exists(); });
        EXPECT_EQ (opened.loadFileAsString().trim(), expected) << target;
    }

    // The button has an index too, but with toggle='false' the click that opens something leaves
    // Sound Mute alone.
    EXPECT_EQ (controls.takeLog(), "");
    setenv ("PATH", path.c_str(), 1);
    folder.deleteRecursively();
}

TEST_F (Window, PagesShowAndControlsWakeWithParameters)
{
    // A visibler or enabler acts on the component that contains it. Both ends of a range belong to
    // it, and normal='false' turns the answer round.
    build ("<component id='one'><visibler index='Global Page Select Design' onValue='1'/></component>"
           "<component id='some'><visibler index='Global Page Select Design' onMinValue='2' onMaxValue='4'/></component>"
           "<component id='rest'><visibler index='Global Page Select Design' onValue='1' normal='false'/></component>"
           "<component id='awake'><enabler index='Sound Arp Active' onValue='1'/></component>");

    // Pages 0 to 5 go one beyond the range of 2 to 4 at its upper end and start two below it.
    for (int page = 0; page < 6; ++page)
    {
        set ("Global Page Select Design", (float) page);
        EXPECT_EQ (find ("one").isVisible(), page == 1);
        EXPECT_EQ (find ("some").isVisible(), page >= 2 && page <= 4);
        EXPECT_EQ (find ("rest").isVisible(), page != 1);
    }

    // Nothing has been set yet, so the enabler must have applied the parameter's default when it
    // was built.
    EXPECT_FALSE (find ("awake").isEnabled());
    set ("Sound Arp Active", 1);
    EXPECT_TRUE (find ("awake").isEnabled());
}

TEST_F (Window, TypedTextsReachTheInstrument)
{
    build ("<label id='name' index='Instrument Name' edit='double'/><label id='value' index='Sound Filter 1 Cutoff'/>"
           "<label id='free' edit='single'/>");

    // A notified setText takes the same way as a finished edit. The text is written first and then
    // the value, as 1 normalised, both within one gesture.
    find<juce::Label> ("name").setText ("808", juce::sendNotificationSync);
    EXPECT_EQ (controls.takeLog(), "begin Instrument Name\nInstrument Name = \"808\"\nInstrument Name = "
                                       + juce::String (controls.normalisedToPlain (AurikParameterManager::findParameterIdByName ("Instrument Name"), 1.0f), 3)
                                       + "\nend Instrument Name\n");

    // The value changes but the label goes on showing the stored text, not a number.
    set ("Instrument Name", 0);
    EXPECT_EQ (find<juce::Label> ("name").getText(), "808");
    // Filled while it was built, as no change of the cutoff was ever told.
    EXPECT_TRUE (find<juce::Label> ("value").getText().isNotEmpty());

    find<juce::Label> ("free").setText ("x", juce::sendNotificationSync);
    EXPECT_EQ (controls.takeLog(), "");
}

TEST_F (Window, ATypedNumberIsAValueAndFollowsIt)
{
    build ("<label id='short' index='Sound Filter 1 Cutoff' edit='single'/><texteditor id='long' index='Sound Filter 1 Cutoff' editable='true'/>");
    auto& label = find<juce::Label> ("short");
    const auto cutoff = AurikParameterManager::findParameterIdByName ("Sound Filter 1 Cutoff");
    // The text goes to a normalised value and back to plain units because set expects these and
    // normalises them again.
    const auto moveTo = [&] (const char* hertz) { set ("Sound Filter 1 Cutoff", controls.normalisedToPlain (cutoff, controls.getParameterValueFromText (cutoff, hertz))); };

    struct Case
    {
        const char* typed; ///< null when the user only looks
        int key;
        const char* moved; ///< by the host meanwhile
        float expected;
    };

    // Return with a readable number wins over the host, Escape and unreadable text leave the
    // host's value. In the last case the editor still holds the old 1000 while the host is at
    // 2000; pressing Return without having typed must not bring the 1000 back.
    for (auto& c : { Case { "440", juce::KeyPress::returnKey, "1000", 440.0f }, Case { "soon", juce::KeyPress::returnKey, "1000", 1000.0f },
                     Case { "440", juce::KeyPress::escapeKey, "1000", 1000.0f }, Case { "440", juce::KeyPress::returnKey, "2000", 440.0f },
                     Case { "440", juce::KeyPress::escapeKey, "2000", 2000.0f }, Case { nullptr, juce::KeyPress::returnKey, "2000", 2000.0f } })
    {
        moveTo ("1000");
        label.showEditor();

        if (c.typed != nullptr)
            label.getCurrentTextEditor()->setText (c.typed, false);

        moveTo (c.moved);
        // A change from the host while the editor is open has to be kept back from the label, or
        // the typed text would be lost.
        ASSERT_TRUE (label.isBeingEdited()) << "the host has closed it";
        label.getCurrentTextEditor()->keyPressed (juce::KeyPress (c.key));
        // The editor closes by way of the message loop, not within keyPressed.
        EXPECT_TRUE (runMessageLoopUntil (2000, [&] { return ! label.isBeingEdited(); }));

        const auto text = controls.getParameterText (cutoff, controls.getParameterValue (cutoff));
        // Compared through the displayed text, so the tolerance has to cover its rounding.
        EXPECT_NEAR (text.getFloatValue(), c.expected, 2.0f) << (c.typed != nullptr ? c.typed : "nothing") << " " << c.moved;
        EXPECT_EQ (label.getText(), text);
    }

    // The text editor was never touched and has followed the label's last change through the
    // parameter.
    EXPECT_EQ (find<juce::TextEditor> ("long").getText(), label.getText());
}

TEST_F (Window, WhatIsBeingTypedWhenItClosesCounts)
{
    build ("<texteditor id='comment' index='Instrument Comment' editable='true'/><texteditor id='author' index='Instrument Author' editable='true'/>"
           "<label id='name' index='Instrument Name' edit='single'/>");

    find<juce::TextEditor> ("comment").setText ("soft", false);
    find<juce::Label> ("name").showEditor();
    find<juce::Label> ("name").getCurrentTextEditor()->setText ("Dune", false);
    // Typing alone writes nothing; it takes the end of the edit.
    EXPECT_EQ (controls.takeLog(), "");

    // Removes the widgets while both edits are still open, and each has to hand in its text before
    // it goes.
    build ("");
    EXPECT_EQ (controls.getParameterString (AurikParameterManager::findParameterIdByName ("Instrument Comment")), "soft");
    EXPECT_EQ (controls.getParameterString (AurikParameterManager::findParameterIdByName ("Instrument Name")), "Dune");
    // The author's field was left alone. If it were written as well, closing a window would record
    // changes nobody made.
    EXPECT_FALSE (controls.takeLog().contains ("Author"));
}

TEST_F (Window, TheFirstFittingFileOfADropCounts)
{
    build ("<filedrop id='sample' index='Sound Osc 1 Sample Path' fileTypes='*.wav'/>");
    auto& area = find<FileDropComponent> ("sample");
    // The text file doesn't match *.wav, so /a.wav is taken and /b.wav ignored. The files needn't
    // exist, since just their names are compared.
    area.filesDropped ({ "/notes.txt", "/a.wav", "/b.wav" }, 0, 0);
    const auto log = controls.takeLog();
    EXPECT_TRUE (log.contains ("Sound Osc 1 Sample Path = \"/a.wav\""));
    EXPECT_TRUE (log.contains ("Global Refresh Private Sample Browser")) << "the list of samples would lack it";
    area.filesDropped ({ "/notes.txt" }, 0, 0);
    EXPECT_EQ (controls.takeLog(), "");
}

TEST_F (Window, OpenFoldersStayOpenUntilTheUserAsksForNewFiles)
{
    const auto folder = juce::File::createTempFile ("samples");
    // create makes the missing folder Drums as well.
    folder.getChildFile ("Drums/Kick.wav").create();
    build ("<filetree id='tree' bounds='0,0,200,200' index='Global Refresh Private Sample Browser' library='" + folder.getFullPathName() + "'/>");

    auto& tree = find<juce::FileTreeComponent> ("tree");
    // Fetched anew at each use, as the tree may replace its items when it reads the folder again.
    const auto getFolder = [&] { return tree.getRootItem()->getSubItem (0); };
    // The folder is read in the background, so until then there is no first item to open.
    ASSERT_TRUE (runMessageLoopUntil (2000, [&] { return getFolder() != nullptr && ! tree.directoryContentsList.isStillLoading(); }));
    runMessageLoop (100); // for the last news of it, which closes all folders
    getFolder()->setOpen (true);

    builder.refreshAllComponents(); // as after each choice of a layer or an instrument
    // Gives a rebuild the time to happen; without it the folder would still be open even if the
    // refresh closed it soon after.
    runMessageLoop (200);
    EXPECT_TRUE (getFolder()->isOpen());

    folder.getChildFile ("Bells").createDirectory();
    // Being told is what counts here, not the value. The tree then reads the disk again and finds
    // Bells beside Drums.
    set ("Global Refresh Private Sample Browser", 0);
    EXPECT_TRUE (runMessageLoopUntil (2000, [&] { return tree.getRootItem()->getNumSubItems() == 2; }));

    // The tree goes first, so that it no longer looks at the folder when this is deleted.
    build ("");
    folder.deleteRecursively();
}

TEST_F (Window, CurvesHaveTheParametersOfTheirStages)
{
    // With autoIndex the names of stage 00 are counted up for the stages without their own, so
    // stage 3 gets "Sound Env 2 Rate 03". A name that is given, like rate02, takes precedence. The
    // second envelope has no levels, just a default for one.
    build ("<envelope id='env' stageCount='4' autoIndex='true' rate00='Sound Env 2 Rate 00' level00='Sound Env 2 Level 00' slope00='Sound Env 2 Slope 00'"
           " rate02='Sound Glide Rate' horizontalBehaviour03='limit' handleSize01='9,9' handleLineColourNormal02='line'/>"
           "<envelope id='keys' stageCount='2' rate00='Sound Low Key' rate01='Sound High Key' levelDefault01='1'/>",
           "<colours><colour name='line' argb='ff102030'/></colours>");

    const auto getName = [this] (const juce::String& id, size_t stage, size_t direction) -> juce::String
    {
        const auto parameter = find<EnvelopeComponent> (id).getStage (stage).values[direction].id;
        return parameter == noParameter ? "" : AurikParameterManager::getDescriptor (parameter).longName;
    };

    EXPECT_EQ (getName ("env", 3, EnvelopeComponent::horizontal), "Sound Env 2 Rate 03");
    EXPECT_EQ (getName ("env", 3, EnvelopeComponent::vertical), "Sound Env 2 Level 03");
    EXPECT_EQ (getName ("env", 3, EnvelopeComponent::slope), "Sound Env 2 Slope 03");
    EXPECT_EQ (getName ("env", 2, EnvelopeComponent::horizontal), "Sound Glide Rate");
    EXPECT_EQ (getName ("keys", 1, EnvelopeComponent::horizontal), "Sound High Key");
    EXPECT_EQ (getName ("keys", 1, EnvelopeComponent::vertical), "");

    // A look is told once for all stages that follow.
    const auto& last = find<EnvelopeComponent> ("env").getStage (3);
    EXPECT_EQ (last.values[EnvelopeComponent::horizontal].behaviour, EnvelopeComponent::Behaviour::limit);
    EXPECT_EQ (last.handle.shape.size.x, 9.0f);
    // Told from stage 01 on, so the stage before it keeps the usual size of 20.
    EXPECT_EQ (find<EnvelopeComponent> ("env").getStage (0).handle.shape.size.x, 20.0f);
    EXPECT_EQ (last.handle.colours[0].line, juce::Colour (0xff102030));

    // The lowest slope is -1 in plain units and 0 normalised. As last is a reference to the stage,
    // it shows the change without being fetched again.
    set ("Sound Env 2 Slope 03", -1.0f);
    EXPECT_EQ (last.values[EnvelopeComponent::slope].value, 0.0f);
    // A stage without a level parameter takes its height from levelDefault01.
    EXPECT_EQ (find<EnvelopeComponent> ("keys").getStage (1).values[EnvelopeComponent::vertical].value, 1.0f);
}

TEST_F (Window, HandlesKeepTheirColourUnderTheMouse)
{
    using Handle = EnvelopeComponent::Handle;
    build ("<envelope id='env' stageCount='3' handleStartColourNormal00='blue' handleStartColourNormal01='green' handleStartColourHovered00='red'/>",
           "<colours><colour name='red' argb='ffff0000'/><colour name='green' argb='ff008000'/><colour name='blue' argb='ff000080'/></colours>");

    const auto getColour = [this] (size_t stage, Handle::State state) { return find<EnvelopeComponent> ("env").getStage (stage).handle.colours[state].start; };

    // A colour that is told for a state stays for all stages that follow; the other states go with each normal one.
    for (auto [stage, normal] : { std::pair (0, juce::Colour (0xff000080)), { 1, juce::Colour (0xff008000) }, { 2, juce::Colour (0xff008000) } })
    {
        EXPECT_EQ (getColour ((size_t) stage, Handle::normal), normal) << stage;
        EXPECT_EQ (getColour ((size_t) stage, Handle::hovered), juce::Colours::red) << stage;
        // No colour was told for this state, so it is derived from the normal one. Its brightness
        // may differ, so just the hue is compared; disabled is likewise derived, but grey.
        EXPECT_FLOAT_EQ (getColour ((size_t) stage, Handle::clicked).getHue(), normal.getHue()) << stage;
        EXPECT_EQ (getColour ((size_t) stage, Handle::disabled).getSaturation(), 0.0f) << stage;
    }
}

TEST_F (Window, APadsPointIsWhereItsParametersAre)
{
    build ("<xypad id='pad' bounds='0,0,100,100' xIndex='Instrument Sound Macro 001' yIndex='Instrument Sound Macro 002'/>");
    set ("Instrument Sound Macro 001", 0.25f);
    set ("Instrument Sound Macro 002", 0.75f);
    // The position is in normalised values, x first, and not in pixels.
    EXPECT_EQ (find<XYPad> ("pad").getPosition().toString(), "0.25, 0.75");
}

TEST_F (Window, RecordedMovementsAreDrawn)
{
    build ("<xypath id='path' bounds='0,0,101,101' tintColour='line' xIndex='Instrument Sound Macro 001' yIndex='Instrument Sound Macro 002'/>",
           "<colours><colour name='line' argb='ffff0000'/></colours>");

    juce::MemoryOutputStream lanes;
    lanes.write ("Auto", 4);
    lanes.writeInt (2);

    // Each lane holds a single point, so the movement stands still at 0.75 across and 0.5 down.
    for (const int macro : { 2300, 2301 })
    {
        lanes.write ("Lane", 4);
        lanes.writeInt (macro);
        lanes.writeDouble (16.0);
        lanes.writeInt (1);
        lanes.writeDouble (0.0);
        lanes.writeDouble (macro == 2300 ? 0.75 : 0.5);
    }

    const auto pattern = AurikParameterManager::findParameterIdByName ("Instrument Mod Seq Pattern");
    // The pattern travels as text, so the bytes are encoded first. The builder is told afterwards;
    // the 0 it gets says nothing about the pattern, which it has to fetch as a string.
    controls.setParameterString (pattern, lanes.getMemoryBlock().toBase64Encoding());
    builder.parameterChanged (pattern, 0.0f);

    auto& path = find ("path");
    const auto picture = path.createComponentSnapshot (path.getLocalBounds());
    // The point lies about three quarters across the 101 pixels and half way down. The mirrored
    // place has to stay free, which fails if x and y are swapped. Red is multiplied by alpha there
    // because the colour of a transparent pixel means nothing.
    EXPECT_GT (picture.getPixelAt (73, 50).getFloatRed(), 0.5f);
    EXPECT_LT (picture.getPixelAt (50, 73).getFloatRed() * picture.getPixelAt (50, 73).getFloatAlpha(), 0.3f);
}
