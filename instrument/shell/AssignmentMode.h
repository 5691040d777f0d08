#pragma once

#include "instrument/common/StoredNumbers.h"
#include "instrument/model/SoundDocument.h"

#include <juce_core/juce_core.h>

namespace fennik
{

class Controller;

/** Lets the user edit the selected sound's modulation on the widgets themselves: the twin of a widget shows and sets how deeply the
    armed sources modulate its parameter, and a menu lists what else modulates it.

    Up to two sources are armed at a time, by a button each.
*/
class AssignmentMode
{
public:
    explicit AssignmentMode (Controller&);

    /** The user has pressed the button of a source. A third one doesn't stay on. */
    void sourceButtonChanged (int source, bool isOn);

    /** Arms the sources of an assignment alone. */
    void armSourcesOf (int slot);

    /** The assignment that a menu lists at this place; -1 when it has none. */
    int findListedAssignment (int destination, int place) const;

    /** Creates, changes or removes the armed sources' assignment to a parameter. 0.5 is no modulation. */
    void setDepth (int destination, float depth);
    float getDepth (int destination) const;

    /** The sound's assignments, or the sound itself, are others: brings the twins, menus and texts up to date. */
    void assignmentsHaveChanged();

private:
    static constexpr float noDepth = 0.5f;

    const SoundDocument& getSound() const;
    void setAssignment (int slot, const SoundDocument::AssignSlot&);
    std::vector<int> getPressedSources() const;
    void updateTwins();
    void updateAssignmentTexts();

    Controller& controller;
    int assignSource1 = ModulationSource::off, assignSource2 = ModulationSource::off;
    bool isChanging = false;
    std::vector<float> shownDepths;
};

} // namespace fennik
