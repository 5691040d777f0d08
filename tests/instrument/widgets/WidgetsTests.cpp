/*
 * Checks widgets without a window: tests set values and properties directly, then read the state
 * back or look at single pixels of a snapshot. The Widgets fixture keeps JUCE running and supplies
 * the host and the snapshots. FileDrop builds on it with a temporary folder that holds a sample
 * library, and acts as the listener of a drop area, so a test sees which paths the area hands on
 * after copying.
 */
#include "TestWidgetHost.h"

#include "instrument/widgets/WidgetProperties.h"
#include "instrument/widgets/controls/FileDropComponent.h"
#include "instrument/widgets/controls/ImageSlider.h"
#include "instrument/widgets/controls/LEDComponent.h"
#include "instrument/widgets/controls/ParentSwitch.h"
#include "instrument/widgets/controls/VUMeter.h"
#include "instrument/widgets/controls/Wheel.h"

#include <gtest/gtest.h>

using namespace fennik;

namespace
{

class Widgets : public testing::Test
{
protected:
    // Paints at once and at a scale of 1, so that pixels of the image are pixels of the component.
    static juce::Image draw (juce::Component& component)
    {
        return component.createComponentSnapshot (component.getLocalBounds(), true, 1.0f);
    }

    // Comes before the host and the widgets of the tests, so that JUCE is there for as long as
    // they are.
    const juce::ScopedJuceInitialiser_GUI juceIsRunning;
    TestWidgetHost host;
};

TEST_F (Widgets, AMeterFallsSlowlyAndItsBarStartsAtTheCentre)
{
    VUMeter meter (host, 0);
    meter.setSize (100, 10);
    meter.setColour (juce::Slider::textBoxOutlineColourId, juce::Colours::transparentBlack);
    meter.setColour (juce::Slider::trackColourId, juce::Colours::black);
    meter.setGradient (juce::ColourGradient::horizontal (juce::Colours::white, 0.0f, juce::Colours::white, 1.0f));

    // The first and the last lit pixel
    const auto findBar = [&]
    {
        const auto image = draw (meter);
        std::pair<int, int> bar (-1, -1);

        // The meter is white on black without an outline, so brightness tells lit from unlit. A
        // pair of -1 means that no pixel is lit.
        for (int x = 0; x < 100; ++x)
            if (image.getPixelAt (x, 5).getBrightness() > 0.5f)
                bar = { bar.first < 0 ? x : bar.first, x };

        return bar;
    };

    const auto show = [&] (double value, int ticks = 1)
    {
        meter.setValue (value);

        // Updates exactly as often as ticks says, since the meter moves in update and not when its
        // value is set.
        while (--ticks >= 0)
            meter.update();

        return findBar();
    };

    EXPECT_TRUE (meter.isOpaque()) << "or its moves would repaint what lies behind";
    EXPECT_EQ (show (1.0), std::pair (0, 99));
    EXPECT_EQ (show (0.3), std::pair (0, 29)) << "without a leak it follows at once";

    meter.getProperties().set (WidgetProperties::leak, 0.05);
    EXPECT_EQ (show (1.0), std::pair (0, 99));
    // The leak takes 0.05 off per update, so four go from 1 to 0.8, which lights pixels 0 to 79.
    // Twenty would fall by a whole 1, but the bar stops at its value of 0.5. Rising is not slowed:
    // one update above went from 0.3 to 1.
    EXPECT_EQ (show (0.5, 4), std::pair (0, 79));
    EXPECT_EQ (show (0.5, 20), std::pair (0, 49)) << "and rests there";
    EXPECT_EQ (show (0.0, 20), std::pair (-1, -1));

    meter.getProperties().set (WidgetProperties::leak, 0);
    meter.getProperties().set (WidgetProperties::center, 0.5);
    // With the leak off, one update is enough again. The bar spans the way between value and
    // centre, on either side of it.
    EXPECT_EQ (show (0.25), std::pair (25, 49));
    EXPECT_EQ (show (0.75), std::pair (50, 74));

    meter.setSliderStyle (juce::Slider::Rotary);
    EXPECT_FALSE (meter.isOpaque()) << "other styles draw nothing";
}

TEST_F (Widgets, ALampRoundsItsValueToSteps)
{
    LEDComponent led;

    // An interval of 0 only limits the value to 0 to 1. With 4, 0.3 x 4 = 1.2 rounds to 1, which
    // is 0.25, and 0.4 x 4 = 1.6 rounds to 2, which is 0.5. With 1 the lamp is on or off, and 0.01
    // is already on.
    for (auto [interval, value, shown] :
         { std::tuple (0.0f, 0.3f, 0.3f), std::tuple (0.0f, 1.5f, 1.0f), std::tuple (0.0f, -1.0f, 0.0f),
           std::tuple (1.0f, 0.01f, 1.0f), std::tuple (1.0f, 0.0f, 0.0f), std::tuple (4.0f, 0.3f, 0.25f),
           std::tuple (4.0f, 0.4f, 0.5f) })
    {
        led.setInterval (interval);
        led.setValue (value);
        EXPECT_EQ (led.getValue(), shown) << interval << " " << value;
    }
}

TEST_F (Widgets, SwitchesTurnTheirParentOnWithinTheirRange)
{
    juce::Component parent;
    Enabler enabler;
    Visibler visibler;
    parent.addAndMakeVisible (enabler);
    parent.addAndMakeVisible (visibler);

    for (auto [value, isOn] :
         { std::pair (1.0f, false), std::pair (2.0f, true), std::pair (2.00005f, true), std::pair (2.001f, false) })
    {
        for (auto isNormal : { true, false })
        {
            // The type is spelled out because the two addresses have different types, from which
            // no common one would be deduced.
            for (auto* widget : std::initializer_list<ParentSwitch*> { &enabler, &visibler })
            {
                widget->setOnMinValue (1.9999f);
                widget->setOnMaxValue (2.0001f);
                widget->setValue (value);
                widget->setNormal (isNormal);
            }

            // Turning off isNormal swaps inside and outside: 1.0 lies outside the range, so the
            // parent is off when normal and on when not.
            EXPECT_EQ (parent.isEnabled(), isOn == isNormal) << value;
            EXPECT_EQ (parent.isVisible(), isOn == isNormal) << value;
        }
    }

    parent.setBounds (0, 0, 20, 20);
    parent.setVisible (true);
    enabler.setBounds (0, 0, 20, 20);
    EXPECT_EQ (parent.getComponentAt (5, 5), &parent) << "they don't stand in the mouse's way";
}

TEST_F (Widgets, AFilmstripShowsTheFrameOfTheValue)
{
    const juce::Colour colours[] = { juce::Colours::red, juce::Colours::lime, juce::Colours::blue };
    juce::Image film (juce::Image::ARGB, 10, 30, true);

    for (int frame = 0; frame < 3; ++frame)
        film.clear ({ 0, 10 * frame, 10, 5 }, colours[frame]); // the lower half of each stays clear

    ImageSlider slider (host, 0);
    slider.setSize (10, 10);
    slider.setPictures ({ film, 1.0f, {} }, { film, 1.0f, {} }, { film, 1.0f, {} });
    slider.setHitTestAlphaThreshold (128);

    for (int frame = 0; frame < 3; ++frame)
    {
        // Three frames share the range from 0 to 1, so 0, 0.5 and 1 show them in turn. Row 2 is
        // coloured in each, while row 7 is clear and lets the mouse through.
        slider.setValue (0.5 * frame);
        EXPECT_EQ (draw (slider).getPixelAt (5, 2), colours[frame]);
        EXPECT_TRUE (slider.hitTest (5, 2));
        EXPECT_FALSE (slider.hitTest (5, 7));
    }

    slider.setEnabled (false);
    EXPECT_NEAR (draw (slider).getPixelAt (5, 2).getFloatAlpha(), 0.3f, 0.01f);

    // The film is 30 pixels high, so not even one frame of 40 fits into it.
    slider.setSize (10, 40);
    EXPECT_EQ (draw (slider).getPixelAt (5, 2).getAlpha(), 0) << "a film lower than the slider has no frame";
}

TEST_F (Widgets, AWheelsBandRollsUpwardsWithTheValue)
{
    Wheel wheel (host, 0);
    wheel.setSize (20, 100);
    wheel.setSliderStyle (juce::Slider::LinearBarVertical);
    wheel.setColour (juce::Slider::trackColourId, juce::Colours::white);

    // The rows that the band changes
    const auto findBand = [&] (double value)
    {
        wheel.setValue (value);
        // The two drawings differ only in the last number of the shape, so the rows that differ
        // are the band. With 0 there is none to see.
        wheel.setShape ({ 0.0f, 0.0f, 1.6f, 0.0f });
        const auto plain = draw (wheel);
        wheel.setShape ({ 0.0f, 0.0f, 1.6f, 0.2f });
        const auto marked = draw (wheel);
        std::pair<int, int> band (-1, -1);

        for (int y = 0; y < 100; ++y)
            if (std::abs (marked.getPixelAt (10, y).getBrightness() - plain.getPixelAt (10, y).getBrightness()) > 0.02f)
                band = { band.first < 0 ? y : band.first, y };

        return band;
    };

    // The band reaches from 0.4 to 0.6 and from 0.8 to 1; 0.1 and 0.3 from the middle are 11.7 and 33.4 pixels
    EXPECT_EQ (findBand (0.5), std::pair (38, 61));
    // Rows count from the top, so a higher value lies in lower rows. The lower edge is at 50 -
    // 33.4 = 16.6, in row 16. At the rim, row 0 differs too little to count.
    EXPECT_EQ (findBand (0.9), std::pair (1, 16));

    wheel.setColour (juce::Slider::thumbColourId, juce::Colours::red);
    // The wheel still has the value 0.9 and its band from the last call of findBand, so row 8 is
    // in the band and row 50 is not.
    const auto image = draw (wheel);
    EXPECT_GT (image.getPixelAt (10, 8).getSaturation(), 0.9f) << "the band";
    EXPECT_EQ (image.getPixelAt (10, 50).getSaturation(), 0.0f) << "the rest";
}

//======================================================================================================================

class FileDrop : public Widgets, private FileDropComponent::Listener
{
protected:
    FileDrop()
    {
        // The folder has a new name for each test, so tests that run side by side don't meet.
        // Creating the library also creates the folder around it.
        folder.deleteRecursively();
        library.createDirectory();
        area.emplace();
        area->setFileTypes ("*.wav;*.aif");
        area->setLibrary (library.getFullPathName());
        area->addListener (this);
    }

    ~FileDrop() override { folder.deleteRecursively(); }

    juce::File make (const juce::String& path, const juce::String& content) const
    {
        const auto file = folder.getChildFile (path);
        file.create();
        file.replaceWithText (content);
        return file;
    }

    /** Where the listener finds the file. */
    juce::File drop (const juce::File& file)
    {
        area->filesDropped ({ file.getFullPathName() }, 0, 0);
        // The listener must have been called by now, as its paths are read as soon as filesDropped
        // returns.
        return juce::File (paths[0]);
    }

    const juce::File folder =
        juce::File::getSpecialLocation (juce::File::tempDirectory).getChildFile ("drop" + juce::Uuid().toString());
    // Made from folder, so it has to stay declared after it.
    const juce::File library = folder.getChildFile ("library");
    std::optional<FileDropComponent> area;
    juce::StringArray paths;

private:
    void filesDropped (FileDropComponent&, const juce::StringArray& newPaths) override { paths = newPaths; }
};

TEST_F (FileDrop, TakesOneFittingFileAmongOthers)
{
    EXPECT_FALSE (area->isInterestedInFileDrag ({ "/a.txt" }));
    EXPECT_FALSE (area->isInterestedInFileDrag ({}));
    EXPECT_TRUE (area->isInterestedInFileDrag ({ "/a.txt", "/b.WAV" }));
    EXPECT_TRUE (FileDropComponent().isInterestedInFileDrag ({ "/a.txt" }));

    const auto text = make ("a.txt", "text"), sound = make ("b.wav", "sound");
    area->filesDropped ({ text.getFullPathName(), sound.getFullPathName() }, 0, 0);
    // The text doesn't fit the types, so its own path is handed on, in the same place. The sound
    // is copied, and the path of the copy takes its place.
    EXPECT_EQ (paths, juce::StringArray (text.getFullPathName(), library.getChildFile ("b.wav").getFullPathName()));
    EXPECT_EQ (library.getNumberOfChildFiles (juce::File::findFiles), 1);

    area->setSize (50, 50);
    area->setVisible (true);
    EXPECT_EQ (area->getComponentAt (25, 25), &*area) << "or a drop between its contents would be lost";
}

TEST_F (FileDrop, NeverReplacesADifferentSample)
{
    const auto old = make ("library/kick.wav", "old");
    // The new file has the same name but other content, so it gets a second name in the library.
    // Content decides below, too: a file that reads "old" leads to the sample that is there
    // already.
    const auto copy = drop (make ("kick.wav", "new"));
    EXPECT_EQ (old.loadFileAsString(), "old");
    EXPECT_EQ (copy.loadFileAsString(), "new");
    EXPECT_EQ (copy.getParentDirectory(), library);

    EXPECT_EQ (drop (make ("again/kick.wav", "old")), old) << "the same sample needs no second copy";
    EXPECT_EQ (drop (old), old);
    EXPECT_EQ (library.getNumberOfChildFiles (juce::File::findFiles), 2);
}

TEST_F (FileDrop, KeepsThePathWhenItCantCopy)
{
    const auto sound = make ("b.wav", "sound");
    // A library below a plain file can't be created, so the copy fails and the listener gets the
    // path that was dropped.
    area->setLibrary (make ("file", "no folder").getChildFile ("library").getFullPathName());
    EXPECT_EQ (drop (sound), sound);

    area->setLibrary ({});
    EXPECT_EQ (drop (sound), sound);
}

} // namespace
