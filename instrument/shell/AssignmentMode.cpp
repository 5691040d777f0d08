/*
 * Keeps the armed modulation sources, and the widgets that show their depths, in step with the
 * selected sound. A pressed button leads to sourceButtonChanged(), which reads all buttons anew
 * and sets the armed sources; setDepth() then writes to the sound's slots through the controller.
 * The assignments themselves stay in the sound, and assignmentsHaveChanged() reads them again to
 * show twins and texts. A first source of off means that none is armed, a second of max that there
 * is only one.
 */
#include "instrument/shell/AssignmentMode.h"

#include "instrument/model/ChoiceLists.h"
#include "instrument/model/ParameterIndices.h"
#include "instrument/shell/Controller.h"

namespace fennik
{

namespace
{

// The buttons' parameters must lie in the order of the sources.
constexpr GlobalParameterId buttonOf (int source) { return getParameterId (DocumentType::global, 0, GlobalParameter::assignOff + source); }
constexpr GlobalParameterId soundId (int index) { return getParameterId (DocumentType::sound, selectedSoundPart, index); }

const auto numDestinations = (size_t) AurikParameterManager::getDocumentType (DocumentType::sound).numParameters;

} // namespace

AssignmentMode::AssignmentMode (Controller& owner) : controller (owner), shownDepths (numDestinations, noDepth) {}

//==============================================================================
void AssignmentMode::sourceButtonChanged (int source, bool isOn)
{
    const std::vector<int> pressed = getPressedSources();

    // The new button's parameter is already on and counts here. Turning it off again leaves the
    // two armed sources as they were.
    if (pressed.size() > 2 && isOn)
    {
        controller.setParameterValue (buttonOf (source), 0.0f);
        return;
    }

    // In the order of the sources, not of pressing: 3 and 7 give 3 first, whichever was pressed
    // first.
    assignSource1 = pressed.empty() ? ModulationSource::off : pressed[0];
    assignSource2 = pressed.size() < 2 ? ModulationSource::max : pressed[1];

    const GlobalParameterId active = getParameterId (DocumentType::global, 0, GlobalParameter::assignActive);
    if (const float isActive = pressed.empty() ? 0.0f : 1.0f; isActive != controller.getParameterValue (active))
        controller.setParameterValue (active, isActive);

    assignmentsHaveChanged();
}

std::vector<int> AssignmentMode::getPressedSources() const
{
    std::vector<int> pressed;
    for (int source = 0; source < ModulationSource::count; ++source)
        if (controller.getParameterValue (buttonOf (source)) > 0.0f)
            pressed.push_back (source);

    return pressed;
}

void AssignmentMode::armSourcesOf (int slot)
{
    // Also stops the -1 that findListedAssignment() gives for an empty place.
    if (! juce::isPositiveAndBelow (slot, SoundDocument::numAssignSlots))
        return;

    const auto assignment = getSound().getAssignSlot (slot);
    if (assignment.source1 == ModulationSource::off)
        return;

    // All go off first: with two still on, a new one would be a third, which sourceButtonChanged()
    // turns off.
    for (int source : getPressedSources())
        controller.setParameterValue (buttonOf (source), 0.0f);

    controller.setParameterValue (buttonOf (assignment.source1), 1.0f);
    if (assignment.source2 != ModulationSource::max)
        controller.setParameterValue (buttonOf (assignment.source2), 1.0f);
}

//==============================================================================
const SoundDocument& AssignmentMode::getSound() const
{
    return dynamic_cast<const SoundDocument&> (*controller.getCurrentDocument().findDocument (DocumentType::sound, selectedSoundPart));
}

void AssignmentMode::setAssignment (int slot, const SoundDocument::AssignSlot& assignment)
{
    const auto set = [&] (int parameter, float value) { controller.setParameterValue (soundId (parameter), value); };
    // Sources and destination are plain numbers and have to be normalised; a depth is held
    // normalised already.
    const auto setPlain = [&] (int parameter, int plain) { set (parameter, controller.plainToNormalised (soundId (parameter), (float) plain)); };

    {
        // Holds back assignmentsHaveChanged() while the slot is half written. The flag falls at
        // the end of this block, so that the one call after it gets through.
        const juce::ScopedValueSetter<bool> changing (isChanging, true);

        // No depth may sound on the way that isn't this assignment's.
        set (SoundParameter::assignDepth (slot), noDepth);
        setPlain (SoundParameter::assignSource1 (slot), assignment.source1);
        setPlain (SoundParameter::assignSource2 (slot), assignment.source2);
        setPlain (SoundParameter::assignDestination (slot), assignment.destination);
        set (SoundParameter::assignDepth (slot), assignment.depth);
    }

    assignmentsHaveChanged();
}

int AssignmentMode::findListedAssignment (int destination, int place) const
{
    // Reads back the text that updateAssignmentTexts() wrote. From 3|7| place 0 gives 3, place 1
    // gives 7, and a further one is empty and gives -1.
    const GlobalParameterId list = getParameterId (DocumentType::soundSource, 0, destination);
    const auto numbers = juce::StringArray::fromTokens (controller.getParameterString (list), "|", {});
    return numbers[place].isEmpty() ? -1 : numbers[place].getIntValue();
}

//==============================================================================
void AssignmentMode::setDepth (int destination, float depth)
{
    if (assignSource1 == ModulationSource::off)
        return;

    // The slot is the one that holds the assignment, or else one to put it in; below 0 there is
    // none, and the depth is dropped.
    const auto [slot, holdsAssignment] = getSound().findAssignSlot (assignSource1, assignSource2, destination);

    // Back at 0.5 an assignment is removed, as a first source of off marks a slot as empty. Where
    // none exists, 0.5 creates none, so a twin that is only touched takes up no slot.
    if (holdsAssignment && depth != noDepth)
        controller.setParameterValue (soundId (SoundParameter::assignDepth (slot)), depth);
    else if (holdsAssignment)
        setAssignment (slot, { ModulationSource::off, ModulationSource::off, 0, noDepth });
    else if (slot >= 0 && depth != noDepth)
        setAssignment (slot, { assignSource1, assignSource2, destination, depth });
}

float AssignmentMode::getDepth (int destination) const
{
    if (assignSource1 == ModulationSource::off)
        return noDepth;

    // The slot may be one that merely has room, so only holdsAssignment tells whether its depth
    // counts.
    const auto [slot, holdsAssignment] = getSound().findAssignSlot (assignSource1, assignSource2, destination);
    return holdsAssignment ? getSound().getAssignSlot (slot).depth : noDepth;
}

void AssignmentMode::assignmentsHaveChanged()
{
    if (isChanging)
        return;

    updateTwins();
    updateAssignmentTexts();
}

void AssignmentMode::updateTwins()
{
    // With no source armed, the loop below doesn't run and all twins go back to 0.5.
    std::vector<float> depths (numDestinations, noDepth);

    // From the last to the first: of several alike, the twin sets the first.
    for (int slot = SoundDocument::numAssignSlots; --slot >= 0 && assignSource1 != ModulationSource::off;)
        if (const auto assignment = getSound().getAssignSlot (slot); assignment.joins (assignSource1, assignSource2))
            depths[(size_t) assignment.destination] = assignment.depth;

    // Sends only what differs from the last time, so shownDepths has to match what was shown.
    for (size_t i = 0; i < numDestinations; ++i)
        if (depths[i] != shownDepths[i])
            controller.showValue (getParameterId (DocumentType::soundDest, 0, (int) i), depths[i]);

    shownDepths = std::move (depths);
}

/** Each parameter lists what modulates it, and each source what it modulates and how much, as the matrix says it. */
void AssignmentMode::updateAssignmentTexts()
{
    const auto* const names = getChoices (DisplayKind::modulationSource).names;
    // Built anew for all, including those with nothing, so that the text of a removed assignment
    // is emptied.
    std::vector<juce::String> lists (numDestinations), statuses (ModulationSource::count);

    for (int slot = 0; slot < SoundDocument::numAssignSlots; ++slot)
    {
        const auto assignment = getSound().getAssignSlot (slot);
        if (assignment.source1 == ModulationSource::off)
            continue;

        lists[(size_t) assignment.destination] << slot << "|";

        juce::String text;
        text << AurikParameterManager::getDescriptor (DocumentType::sound, assignment.destination).longName << ": "
             << controller.getParameterText (soundId (SoundParameter::assignDepth (slot)), assignment.depth) << "%";

        const auto add = [&] (int source, const juce::String& factor)
        {
            auto& status = statuses[(size_t) source];
            status << (status.isEmpty() ? "" : ", ") << factor << text;
        };

        if (assignment.source2 == ModulationSource::max)
        {
            add (assignment.source1, {});
        }
        else
        {
            // Each source names the other as its factor: with A and B on D at 20, A shows x B D:
            // 20% and B shows x A D: 20%.
            add (assignment.source1, juce::String ("x ") + names[assignment.source2] + " ");
            add (assignment.source2, juce::String ("x ") + names[assignment.source1] + " ");
        }
    }

    for (size_t i = 0; i < numDestinations; ++i)
        controller.showText (getParameterId (DocumentType::soundSource, 0, (int) i), lists[i]);

    for (int source = 0; source < ModulationSource::count; ++source)
        controller.showText (getParameterId (DocumentType::global, 0, GlobalParameter::assignStatusOff + source), statuses[(size_t) source]);
}

} // namespace fennik
