#pragma once

#include "TapView.h"

#include <functional>

namespace corvane
{

/** The view that all parts of the window share. Changes go into the program's tree at once and are so saved with the
    project; a project that is loaded while the window is open brings its own view.
*/
class SharedTapView : private juce::ValueTree::Listener
{
public:
    /** The tree must be the object that a loaded project is assigned to. */
    explicit SharedTapView (juce::ValueTree& programTree) : program (programTree), view (TapView::load (program))
    {
        program.addListener (this);
    }

    ~SharedTapView() override { program.removeListener (this); }

    const TapView& get() const noexcept { return view; }

    void set (const TapView& newView)
    {
        view = newView;
        view.store (program);
        onChange();
    }

    void selectTap (int tap)
    {
        if (tap == view.selectedTap)
            return;

        auto changed = view;
        changed.selectedTap = tap;
        set (changed);
    }

    std::function<void()> onChange;

private:
    void valueTreeRedirected (juce::ValueTree&) override
    {
        view = TapView::load (program);
        onChange();
    }

    juce::ValueTree& program;
    TapView view;
};

} // namespace corvane
