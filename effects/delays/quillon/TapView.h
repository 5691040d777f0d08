#pragma once

#include "TapEngine.h"
#include "effects/framework/ProgramIDs.h"

#include <juce_data_structures/juce_data_structures.h>

namespace corvane
{

/** What the window shows of the taps. It is kept in the program's tree, but changing it is nothing to undo. */
struct TapView
{
    static constexpr double narrowest = 0.25;
    static constexpr int numModes = 5;

    double left = 0.0, right = 2.0; ///< ends of the visible time, in seconds
    int mode = 0, selectedTap = 0;

    /** Whatever the tree holds, the result is a view that the window can show. */
    static TapView load (const juce::ValueTree& program)
    {
        const auto read = [&program] (const juce::Identifier& id, double fallback, double lowest, double highest)
        {
            const auto value = (double) program.getProperty (id, fallback);
            return std::isfinite (value) ? juce::jlimit (lowest, highest, value) : fallback;
        };

        constexpr auto end = TapEngine::longestDelaySeconds;

        TapView view;
        view.left = read (ids::viewLeft, view.left, 0.0, end - narrowest);
        view.right = std::max (view.left + narrowest, read (ids::viewRight, view.right, 0.0, end));
        view.mode = (int) read (ids::viewMode, view.mode, 0, numModes - 1);
        view.selectedTap = (int) read (ids::selectedTap, view.selectedTap, 0, TapEngine::numTaps - 1);
        return view;
    }

    void store (juce::ValueTree program) const
    {
        program.setProperty (ids::viewLeft, left, nullptr)
               .setProperty (ids::viewRight, right, nullptr)
               .setProperty (ids::viewMode, mode, nullptr)
               .setProperty (ids::selectedTap, selectedTap, nullptr);
    }
};

} // namespace corvane
