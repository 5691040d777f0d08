#pragma once

#include "HostState.h"
#include "ParameterMoves.h"
#include "ParameterRef.h"
#include "PluginInfo.h"
#include "PresetFiles.h"
#include "ProgramIDs.h"

namespace corvane
{

/** Keeps an effect's parameter values as its current program: programs and presets, A/B compare, undo.

    Everything here belongs to the message thread, except the host's program and state calls, which may come from any
    thread but the audio thread.
*/
class ValueTreeAudioProcessor : public juce::AudioPluginInstance,
                                public HostConnection,
                                private juce::ValueTree::Listener,
                                private juce::Timer
{
public:
    ValueTreeAudioProcessor (const PluginInfo&, const BusesProperties&);
    ~ValueTreeAudioProcessor() override;

    /** The string ID under which programs keep parameter `index`; empty outside the effect's table. */
    virtual juce::String getParameterIDForIndex (int index) const = 0;
    virtual int getProgramVersion() const { return 1; }

    //==============================================================================
    /** Makes program `index` of `programs` current; an index outside the list gives the defaults. */
    void loadProgram (int index);

    /** Writes the current values as a new preset of the user's and makes it current. When the file can't be written
        the result says so and nothing changes.
    */
    juce::Result saveProgramAs (const juce::String& name);

    /** Rewrites program `index` and its file from the current values; a failure keeps both as they were. */
    juce::Result overwriteProgram (int index);

    /** The program that was last loaded, -1 when it is not in the list. */
    int getCurrentProgramIndex() const;

    /** Switches the A/B compare slot: 0 for A, 1 for B. The first switch copies A into B. */
    void setABState (int slot);

    /** Brings the list up to date with the presets on disk, where other instances and the user's file manager change them, too.
        The current values stay, and the mark tells whether they are still the program's.
    */
    void reloadPresetFiles();
    juce::File getPresetsFolder() const        { return presetFiles.getFolder(); }
    juce::File getUserPresetsFolder() const    { return presetFiles.getUserFolder(); }

    /** One gesture or program change back or forth. Use these, not the manager's own operations: they leave the
        current program as it was at that time, its mark of change included. What the host sets is no step.
    */
    void undo();
    void redo();

    //==============================================================================
    int getNumPrograms() override                                   { return hostState.getNumPrograms(); }
    int getCurrentProgram() override                                { return hostState.getCurrentProgram(); }
    const juce::String getProgramName (int index) override          { return hostState.getProgramName (index); }
    void setCurrentProgram (int index) override;
    void changeProgramName (int, const juce::String&) override {}
    void getStateInformation (juce::MemoryBlock&) override;
    void setStateInformation (const void* data, int size) override;

    //==============================================================================
    juce::UndoManager undoManager { 30000, 30 };
    juce::AudioProcessorValueTreeState parameters { *this, nullptr }; ///< it can't tell the user's changes from the host's

    /** Children are PROGRAM trees: "Factory Default", then the presets: by path, and after them those that have come since. */
    juce::ValueTree programs { ids::PROGRAMS };
    const PluginInfo info;

protected:
    /** Takes a value from the plug-in's own window. All that come close together are one step. */
    void changeByUser (EffectParameter&, float newNormalisedValue);

    /** For the audio thread: odd while many values may move at once, as when a program is loaded, and another even number after
        that, if more than one has moved. An effect whose settings would clash on their way keeps the old ones meanwhile, and
        fades over to the new sound.
    */
    unsigned getNumValueChanges() const noexcept { return numValueChanges; }

    /** Comes before that number tells the audio thread of a new sound, on the thread that changed the values: an effect that needs
        memory for the change takes it here.
    */
    virtual void prepareForNewSound() {}

    /** The last step of every effect's constructor, after its parameters are declared. */
    void initialisePrograms (const void* archiveData, int archiveSize);
    void installFactoryPresets (const void* archiveData, int archiveSize);

private:
    class WithoutMarkingChanges;
    class ManyValuesMove;

    void valueTreePropertyChanged (juce::ValueTree&, const juce::Identifier&) override;
    void valueTreeChildAdded (juce::ValueTree&, juce::ValueTree&) override          { programListChanged(); }
    void valueTreeChildRemoved (juce::ValueTree&, juce::ValueTree&, int) override   { programListChanged(); }
    void valueTreeRedirected (juce::ValueTree&) override                            { hostState.setCurrentProgram (getCurrentProgramIndex()); }
    void timerCallback() override;

    std::vector<EffectParameter*> getEffectParameters() const;
    void addParamChild (juce::ValueTree& program, const juce::String& id, float value) const;
    void addCurrentValues (juce::ValueTree& program) const;
    void flushParameters()                                                          { parameters.copyState(); }
    void settleValues();
    bool hasValuesOf (const juce::ValueTree& program) const;
    void updateMark();
    void programListChanged();

    PresetFiles presetFiles;
    bool marksChanges = true;
    std::atomic<unsigned> numValueChanges { 0 }; ///< beginnings and ends
    HostState hostState { *this };
};

} // namespace corvane
