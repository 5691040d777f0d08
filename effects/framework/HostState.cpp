/*
 * Keeps the program names and the current program that a host may ask for, and turns a host's
 * stored bytes back into a program. Both setters report to connection only if something differs
 * from before. The names are guarded by the lock, while the current index is atomic and read
 * without it. A stored program is checked for its type and plug-in first and then stripped of what
 * can't be used.
 */
#include "HostState.h"

#include "ProgramIDs.h"
#include "platform/files/SafeValueTree.h"

namespace corvane
{

namespace
{

void removeOtherProperties (juce::ValueTree tree, std::initializer_list<juce::Identifier> known)
{
    // Backwards, because each removal moves the later properties down. The tree is passed by value
    // but shares its data with the caller's, so the removal shows there.
    for (int i = tree.getNumProperties(); --i >= 0;)
        if (const auto name = tree.getPropertyName (i); std::find (known.begin(), known.end(), name) == known.end())
            tree.removeProperty (name, nullptr);
}

/** Leaves what a state may hold: the properties that we know, and one parameter for each ID, with a finite value. */
void removeUnusableParts (juce::ValueTree& program)
{
    removeOtherProperties (program, { ids::pluginID, ids::programVersion, ids::name, ids::uiWidth, ids::uiHeight, ids::state,
                                      ids::currentProgram, ids::altCurrentProgram, ids::programDirty, ids::altProgramDirty,
                                      ids::userProgram, ids::path, ids::programID, ids::altProgramID,
                                      ids::viewLeft, ids::viewRight, ids::viewMode, ids::selectedTap });

    juce::StringArray known;

    // The index moves on only past a child that stays, since a removal puts the next child in the
    // same place.
    for (int i = 0; i < program.getNumChildren();)
    {
        const auto child = program.getChild (i);
        // The ID is noted last, so a parameter with an unusable value doesn't claim it and a later
        // good one still counts. Of two good ones the first stays.
        const auto isUsable = child.hasType (ids::PARAM) && std::isfinite ((double) child[ids::value])
                              && std::isfinite ((double) child[ids::altValue])
                              && known.addIfNotAlreadyThere (child[ids::id].toString());
        if (isUsable)
            removeOtherProperties (program.getChild (i++), { ids::id, ids::value, ids::altValue });
        else
            program.removeChild (i, nullptr);
    }
}

} // namespace

void HostState::setPrograms (const juce::StringArray& names, int newCurrentProgram)
{
    auto hasChanged = currentProgram.exchange (newCurrentProgram) != newCurrentProgram;

    {
        const juce::ScopedLock scopedLock (lock);
        hasChanged = hasChanged || names != programNames;
        programNames = names;
    }

    // Called after the lock is released, so that other threads can read the names meanwhile.
    if (hasChanged)
        connection.programsChanged();
}

void HostState::setCurrentProgram (int index)
{
    if (currentProgram.exchange (index) != index)
        connection.programsChanged();
}

bool HostState::hasProgramChanges()
{
    const auto host = juce::File::getSpecialLocation (juce::File::hostApplicationPath).getFileName();
    return ! host.startsWith ("Bitwig") || host.contains ("Ardour");
}

int HostState::getNumPrograms() const
{
    const juce::ScopedLock scopedLock (lock);
    // Without program changes the host sees a single program, which fits the index 0 from
    // getCurrentProgram().
    return hasProgramChanges() ? programNames.size() : 1;
}

int HostState::getCurrentProgram() const
{
    return hasProgramChanges() ? currentProgram.load() : 0;
}

juce::String HostState::getProgramName (int index) const
{
    const juce::ScopedLock scopedLock (lock);
    // An index out of range gives an empty string.
    return programNames[index];
}

juce::ValueTree HostState::readProgram (const void* data, int size, const juce::String& pluginID)
{
    constexpr TreeLimits limits { 16 << 20, 8, 20000 };
    // A negative size would turn into a huge one in the cast, so it becomes 0 first.
    auto program = readValueTreeFromUntrustedData (data, (size_t) juce::jmax (0, size), limits);

    // An invalid tree tells the caller that this is no program of this plug-in.
    if (! program.hasType (ids::PROGRAM) || program[ids::pluginID].toString() != pluginID)
        return {};

    removeUnusableParts (program);
    return program;
}

} // namespace corvane
