/*
 * Reads the view from four properties of a program's tree and writes it back. Storing writes the
 * numbers as they are; the checks happen on loading, where each number is limited to its range.
 */
#include "TapView.h"

#include "TapEngine.h"
#include "effects/framework/ProgramIDs.h"

namespace corvane
{

namespace
{

double getNumber (const juce::ValueTree& tree, const juce::Identifier& id, double fallback, double lowest, double highest)
{
    // A NaN would pass through jlimit(), so anything that isn't finite gives the fallback instead.
    const auto value = (double) tree.getProperty (id, fallback);
    return std::isfinite (value) ? juce::jlimit (lowest, highest, value) : fallback;
}

} // namespace

TapView TapView::load (const juce::ValueTree& program)
{
    TapView view;
    view.left = getNumber (program, ids::viewLeft, view.left, 0.0, longest - narrowest);
    // The right end depends on the left, which is read first: a left of 1.0 with a stored right of
    // 0.5 gives 1.25.
    view.right = std::max (view.left + narrowest, getNumber (program, ids::viewRight, view.right, 0.0, longest));
    view.mode = (int) getNumber (program, ids::viewMode, view.mode, 0, numModes - 1);
    view.selectedTap = (int) getNumber (program, ids::selectedTap, view.selectedTap, 0, TapEngine::numTaps - 1);
    return view;
}

void TapView::store (juce::ValueTree program) const
{
    // A ValueTree is a handle to shared data, so writing to this by-value argument changes the
    // caller's tree. The null undo manager keeps the changes out of any undo history.
    program.setProperty (ids::viewLeft, left, nullptr)
           .setProperty (ids::viewRight, right, nullptr)
           .setProperty (ids::viewMode, mode, nullptr)
           .setProperty (ids::selectedTap, selectedTap, nullptr);
}

} // namespace corvane
