#pragma once

#include "effects/editor/BoundParameter.h"
#include "effects/editor/CorvaneAudioProcessorEditor.h"
#include "effects/editor/LevelMeters.h"

namespace corvane
{

/** The window of an effect that sweeps: groups of knobs in one row between the meters, and one place for the rate, which
    is a tempo division while "sync" is on and a frequency otherwise.
*/
class SweepEffectEditor : public CorvaneAudioProcessorEditor
{
protected:
    struct SweepParameters
    {
        int sync, division, rate;
    };

    /** Parameters in their order on the window; the rate stands for the division too. */
    using Group = std::vector<int>;

    /** Lines part the groups, and the outer ones from the meters if these are asked for. */
    SweepEffectEditor (CorvaneAudioProcessor&, SweepParameters, std::vector<Group>, int width, bool withOuterLines = false);

private:
    void resized() override;
    void showRate();

    LevelMeters inputMeters, outputMeters;
    const SweepParameters sweep;
    const std::vector<Group> groups;
    const bool hasOuterLines;
    const BoundParameter sync;
};

} // namespace corvane
