/*
 * Loads the shared artwork from embedded SVG files once, when the set is constructed. Simple icons
 * go through readOutline() and become a single path without colours, to be filled in whatever
 * colour the user of the path picks. Logos, knobs and diagrams go through readDrawing() and stay
 * complete drawables with their own colours.
 */
#include "PluginIconSet.h"

#include "IconData.h"

namespace corvane
{

/** Joins an icon's shapes into one outline: lines of some thickness become areas. */
static juce::Path readOutline (const EmbeddedFile& file)
{
    juce::Path outline;
    const auto svg = juce::parseXML (juce::String::fromUTF8 (file.data, file.size));

    // Only path elements directly under the root are read: shapes inside a group, other elements
    // such as circles, and transforms have no effect on the outline.
    for (auto* shape : svg->getChildWithTagNameIterator ("path"))
    {
        auto path = juce::Drawable::parseSVGPath (shape->getStringAttribute ("d"));

        // The width has to be an attribute of its own, as one inside a style isn't seen. A stroked
        // path keeps only the area of its line, and any fill it had is lost.
        if (shape->hasAttribute ("stroke-width"))
        {
            // Above 1, this makes the curves finer, so that they stay smooth when a small icon is
            // scaled up.
            constexpr auto accuracy = 8.0f;
            const juce::PathStrokeType stroke ((float) shape->getDoubleAttribute ("stroke-width"),
                                               juce::PathStrokeType::curved, juce::PathStrokeType::rounded);
            // JUCE allows source and destination to be the same path.
            stroke.createStrokedPath (path, path, {}, accuracy);
        }

        outline.addPath (path);

        // The rule belongs to the whole outline, since addPath() takes over only the segments. One
        // shape with evenodd thus switches all of them, and overlapping shapes then cut holes into
        // each other.
        if (shape->getStringAttribute ("fill-rule") == "evenodd")
            outline.setUsingNonZeroWinding (false);
    }

    return outline;
}

// Gives null when JUCE can't read the data as an image.
static PluginIconSet::Drawing readDrawing (const EmbeddedFile& file)
{
    return juce::Drawable::createFromImageData (file.data, (size_t) file.size);
}

// A new icon needs a member in the header, its data in IconData and an initialiser here. Members
// are constructed in the order of their declaration, whatever the order of this list.
PluginIconSet::PluginIconSet()
    : emblem         (readOutline (IconData::emblem_svg)),
      gear           (readOutline (IconData::gear_svg)),
      wrench         (readOutline (IconData::wrench_svg)),
      menu           (readOutline (IconData::menu_svg)),
      undo           (readOutline (IconData::undo_svg)),
      redo           (readOutline (IconData::redo_svg)),
      previous       (readOutline (IconData::previous_svg)),
      next           (readOutline (IconData::next_svg)),
      waveSmooth     (readOutline (IconData::wave_smooth_svg)),
      waveNotched    (readOutline (IconData::wave_notched_svg)),
      waveStepped    (readOutline (IconData::wave_stepped_svg)),
      download       (readOutline (IconData::download_svg)),
      ramp           (readOutline (IconData::ramp_svg)),
      waveSlantedA   (readOutline (IconData::wave_slanted_a_svg)),
      waveSlantedB   (readOutline (IconData::wave_slanted_b_svg)),
      leftRightArrow (readOutline (IconData::left_right_arrow_svg)),
      leftArrow      (readOutline (IconData::left_arrow_svg)),
      rightArrow     (readOutline (IconData::right_arrow_svg)),
      power          (readOutline (IconData::power_svg)),
      tick           (readOutline (IconData::tick_svg)),
      cross          (readOutline (IconData::cross_svg)),
      update         (readOutline (IconData::update_svg)),
      halfNote       (readOutline (IconData::half_note_svg)),
      quarterNote    (readOutline (IconData::quarter_note_svg)),
      eighthNote     (readOutline (IconData::eighth_note_svg)),
      sixteenthNote  (readOutline (IconData::sixteenth_note_svg)),

      lightLogo         (readDrawing (IconData::light_logo_svg)),
      lightKnob         (readDrawing (IconData::light_knob_svg)),
      lightSliderThumb  (readDrawing (IconData::light_slider_thumb_svg)),
      darkLogo          (readDrawing (IconData::dark_logo_svg)),
      darkKnob          (readDrawing (IconData::dark_knob_svg)),
      darkSliderThumb   (readDrawing (IconData::dark_slider_thumb_svg)),
      sidechainDiagram  (readDrawing (IconData::sidechain_diagram_svg)),
      limiterCurve      (readDrawing (IconData::limiter_curve_svg)),
      leftWaves         (readDrawing (IconData::left_waves_svg)),
      bothWaves         (readDrawing (IconData::both_waves_svg)),
      rightWaves        (readDrawing (IconData::right_waves_svg)),
      metronome         (readDrawing (IconData::metronome_svg)),
      switchOn          (readDrawing (IconData::switch_on_svg)),
      switchOff         (readDrawing (IconData::switch_off_svg)),
      feedbackDiagram   (readDrawing (IconData::feedback_diagram_svg))
{
}

} // namespace corvane
