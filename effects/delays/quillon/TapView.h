#pragma once

#include <juce_data_structures/juce_data_structures.h>

namespace corvane
{

/** What the window shows of the taps. It belongs to the program, without being a change to undo. */
struct TapView
{
    static constexpr double longest = 10.0, narrowest = 0.25;
    static constexpr int numModes = 5;

    double left = 0.0, right = 2.0; ///< ends of the visible time, in seconds
    int mode = 0, selectedTap = 0;

    /** Whatever the program holds, the view is one that the window can show. */
    static TapView load (const juce::ValueTree& program);
    void store (juce::ValueTree program) const;
};

} // namespace corvane
