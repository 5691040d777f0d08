// What a FennikEditor.xml beside the plug-in makes of its window.

#include "tests/host/Editor.h"
#include "tests/host/Gestures.h"
#include "tests/host/ScopedFolder.h"

#include <juce_core/juce_core.h>

using namespace host;

namespace
{

/** Every element there is, each in a field of its own. "@1" is the parameter that the host's first automation moves. */
constexpr auto elements = R"(
    <parameterslider index='@1' style='linearHorizontal' textBox='below' textBoxSize='60,18'/>
    <parameterslider index='@1' style='linearBar' center='0.5' rotarySliderFillColour='red'/>
    <parameterslider index='@2' style='rotary' startAngle='180' endAngle='360' textBox='right' textBoxSize='50,18' textBoxEdit='true'/>
    <parameterslider index='@2' style='incDecButtons' textBox='left' textBoxSize='50,18' numSteps='10'/>
    <slider index='@3' style='incDecButtons' enabled='false'/>
    <slider index='@1' index2='@2' style='twoValueHorizontal'/>
    <slider index='@2' index2='@1' index3='@3' style='threeValueVertical' thumbColour='red'/>
    <labelslider index='@3' name='Label' style='rotary' font='large'/>
    <wheel index='@1' style='linearVertical' tickSpacing='0.1'/>
    <imageslider index='@2' normalImage='film'/>
    <vumeter index='@3' gradient='0.0, blue, 1.0, red'/>
    <led index='@1'/>
    <label index='@2' edit='double' outlineColour='red'/>
    <texteditor text='Read me'/>
    <texteditor index='Instrument Comment' text='Write here' editable='true' multiLine='true'/>
    <textbutton index='@3' text='Off' onText='On' outlineWidth='2'/>
    <textbutton index='Sound Osc 1 Type' menu='true' font='large'/>
    <imagebutton index='@3' normalImage='film'/>
    <shapebutton index='@3' shape='cogShape' normalColour='blue'/>
    <drawablebutton index='@3' normalImage='power' normalImageStrokeColour='red' imageStrokeWidth='2' style='ImageOnButtonBackground'/>
    <soundsource index='Sound Source Filter 1 Cutoff' menu='true' command='true' normalImage='record' normalImageFillColour='blue'/>
    <drawable shape='FennikLogo_svg'/>
    <component><label text='Seen' bounds='0,0,60,20'/><visibler index='@3' onValue='1'/></component>
    <component><textbutton text='Awake' bounds='0,0,60,20'/><enabler index='@3' onValue='1'/></component>
    <group text='Group' outlineColour='blue' roundRadius='6'><parameterslider index='@1' bounds='10,20,100,30' textBox='left' textBoxSize='40,18'/></group>
    <filedrop text='Drop' outlineColour='blue' library='[private samples]'/>
    <scrollview showVerticalScrollbar='true'>
        <rows index='Instrument Sound Count' bounds='0,0,100,0'><component bounds='0,0,100,99'><label text='Row'/></component></rows>
    </scrollview>
    <keyboard/>
    <filetree library='[private samples]'/>
    <presettable/>
    <presetbrowser/>
    <downloadmanager/>
    <xypad xIndex='@1' yIndex='@2'/>
    <xyring xIndex='@1' yIndex='@2' animationIndex='@1'/>
    <xypath xIndex='@1' yIndex='@2' tintColour='red'/>
    <envelope stageCount='2' rate00='@1' level00='@2' rate01='@2' level01='@3' slope01='@1' handleStartColourNormal00='blue' horizontalGuide00='true'/>
    <fennikeq stageCount='2' xIndex00='@1' yIndex00='@2' xDefault01='0.8' yIndex01='@3' tintColour='red' handleStartColourNormal01='blue'/>
    <fennikfilter stageCount='1' xIndex00='@1' sIndex00='@2' tintColour='blue' enabled='false'/>
    <lfodisplay rateIndex='@1' phaseIndex='@2' amountIndex='@3' tintColour='red' handleSize='8,8'/>
    <sinedisplay startPhaseIndex='@1' tintColour='red'/>
    <pulsedisplay pulsewidthIndex='@2' guideColour='blue'/>
    <triangledisplay syncPitchIndex='@1'/>
    <sawdowndisplay startPhaseIndex='@1' lineWidth='4'/>
    <compressor thresholdIndex='@1' ratioIndex='@2'/>
    <oscilloscope triggerOffsetIndex='@1' tintColour='red'/>
    <graph showXAxis='true' showYAxis='true' markerXCount='5' markerYCount='5' markerYShape='dot'/>
)";

// Room for 48 fields, of which the elements fill 46. A 49th would lie below the frame and its
// picture, so more elements need another line.
constexpr int fieldWidth = 150, fieldHeight = 80, numColumns = 8, numLines = 6;

// "@1" becomes "Instrument Sound Macro 001". The frame gives the elements the single root that XML
// needs, and parseXML returns null if they aren't well-formed.
std::unique_ptr<juce::XmlElement> makeFrame() { return juce::parseXML ("<frame>" + juce::String (elements).replace ("@", "Instrument Sound Macro 00") + "</frame>"); }

// Lays the elements out in a grid and names the look either once, on the frame, or on each of its
// direct children. Elements nested in a group or component get no look of their own in either
// case.
juce::String makeDefinition (const char* look, bool isLookOfFrame)
{
    auto frame = makeFrame();
    frame->setAttribute ("bounds", juce::String::formatted ("0,0,%d,%d", fieldWidth * numColumns, fieldHeight * numLines));
    int field = 0;

    if (isLookOfFrame)
        frame->setAttribute ("look", look);

    for (auto* element : frame->getChildIterator())
    {
        const int x = field % numColumns * fieldWidth, y = field / numColumns * fieldHeight;
        element->setAttribute ("bounds", juce::String::formatted ("%d,%d,%d,%d", x + 5, y + 5, fieldWidth - 10, fieldHeight - 10));
        ++field;

        if (! isLookOfFrame)
            element->setAttribute ("look", look);
    }

    // Defines the names that the elements use: the colours red and blue, the font large and the
    // image film. The frame is written without a header, because an XML declaration may stand only
    // at the start of a document.
    return "<juce-ui><colours><colour name='red' argb='ffe74c3c'/><colour name='blue' argb='ff3c6ce7'/></colours>"
           "<fonts><font name='large' typeface='Open Sans' size='18'/></fonts><images><image name='film' file='Algorithms.png'/></images><frames>"
           + frame->toString (juce::XmlElement::TextFormat().withoutHeader()) + "</frames></juce-ui>";
}

} // namespace

TEST (OwnDefinition, WorksAndLooksTheSameWhetherTheFrameOrEachElementNamesTheLook)
{
    // The plug-in is copied to a folder of this test, so that the definition can lie beside it
    // without changing the window for other tests.
    const ScopedFolder home ("HOME", "home-");
    const juce::File folder (home.path.string());
    juce::File (pluginFolder()).getChildFile ("Fennik.so").copyFileTo (folder.getChildFile ("Fennik.so"));

    for (const auto* look : { "AurikLookAndFeel", "SamplePlayerLookAndFeel", "DellowLookAndFeel", "TarrowLookAndFeel" })
    {
        // Declared before the editor, so that the editor, which refers to it, is destroyed first.
        Plugin plugin (home.path / "Fennik.so");
        std::unique_ptr<Editor> editor;

        const auto open = [&] (bool isLookOfFrame)
        {
            // Closes the old window first. Otherwise the new one would be made while the old one
            // is still open, as the assignment below destroys the old one last.
            editor.reset();
            folder.getChildFile ("FennikEditor.xml").replaceWithText (makeDefinition (look, isLookOfFrame));
            editor = std::make_unique<Editor> (plugin);
        };

        const auto takePicture = [&]
        {
            // This point lies in the margin of the first field, where no element is, so that none
            // is drawn as if the mouse were over it.
            editor->moveTo (1, 1);
            editor->idle (300);
            return editor->screenshot();
        };

        open (true);
        plugin.clearHostCalls();
        // Moves the slider in field 0, which spans 5,5 to 145,75, to show that an element works
        // and reaches the host as its first automation.
        editor->drag (60, 36, 100, 36);
        expectGestures (plugin, { "Automation 1" });

        // The first picture shows elements that followed the host while they were open, the second
        // shows elements that were made when the values were already there. One that misses a
        // change from the host therefore differs, as does one that takes its look from the frame
        // differently than from itself.
        for (auto [index, value] : { std::pair (0, 0.3f), { 1, 0.7f }, { 2, 1.0f } })
            plugin.setParameter (index, value);

        plugin.process (4800);
        const auto automated = takePicture();

        open (false);
        const auto reopened = takePicture();

        // Parsed again for the names of the elements, which come in the same order as in the
        // definition.
        const auto frame = makeFrame();
        int field = 0;

        for (auto* element : frame->getChildIterator())
        {
            const int x = field % numColumns * fieldWidth, y = field / numColumns * fieldHeight;
            const auto getField = [=] (const Image& picture) { return picture.crop (x, y, fieldWidth, fieldHeight); };
            ++field;
            // Compared field by field, so that a failure names its element. The number in the
            // message counts from 1, as it was raised just before.
            EXPECT_EQ (countDifferences (getField (automated), getField (reopened), 2), 0) << look << ", element " << field << ", a " << element->getTagName();
        }
    }
}

TEST (OwnDefinition, WhatIsTypedCountsAlthoughTheHostMovesTheNumberMeanwhile)
{
    const ScopedFolder home ("HOME", "home-");
    const juce::File folder (home.path.string());
    juce::File (pluginFolder()).getChildFile ("Fennik.so").copyFileTo (folder.getChildFile ("Fennik.so"));
    // Both fields show the same parameter: the label lies around y = 15, the text editor around y
    // = 65, and the space to the right of x = 100 is free.
    folder.getChildFile ("FennikEditor.xml")
        .replaceWithText ("<juce-ui><frames><frame bounds='0,0,300,100'><label index='Instrument Sound Macro 001' edit='single' bounds='0,0,100,30'/>"
                          "<texteditor index='Instrument Sound Macro 001' editable='true' bounds='0,50,100,30'/></frame></frames></juce-ui>");

    Plugin plugin (home.path / "Fennik.so");
    Editor editor (plugin);

    // Lets the plug-in process and the window idle after the change, so that it can reach the open
    // field before the next step.
    const auto move = [&] (float value)
    {
        plugin.setParameter (0, value);
        plugin.process (4800);
        editor.idle (100);
    };

    // The host moves the parameter at each stage: before the click, between selecting and typing,
    // and between typing and leaving the field. None of its values is 0.5, so an entry that got
    // lost or was overwritten can't pass unnoticed.
    for (int y : { 15, 65 })
    {
        move (0.9f);
        editor.click (50, y);
        editor.key ("ctrl+a");
        move (0.8f);
        editor.type ("50");
        move (0.7f);
        // A click beside the fields ends the entry. The 50 typed must then win over the 0.7 that
        // the host set last.
        editor.click (200, 50);
        EXPECT_FLOAT_EQ (plugin.parameter (0), 0.5f) << y;
    }
}
