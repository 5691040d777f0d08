/*
 * Connects the parameters' state tree with the program list, the preset files, the undo manager
 * and the host. Loading, A/B switching and undo first flush waiting parameter values into the
 * tree, then move values under a ManyValuesMove guard, and then set or recompute the mark of
 * change. Tree callbacks carry changes of the program list and of the current program on to
 * hostState. The current program is known by its programID in the state, not by an index, so it
 * survives a reordered list.
 */
#include "ValueTreeAudioProcessor.h"

#include "platform/vst2/HostCallLock.h"

namespace corvane
{

namespace
{

constexpr int undoStepClosesAfterMs = 250;

void exchangeProperties (juce::ValueTree tree, const juce::Identifier& a, const juce::Identifier& b, juce::UndoManager* undo)
{
    // Taken before a is overwritten. When b doesn't exist yet, a keeps its value and b receives a
    // copy of it, which is how the first A/B switch fills the other slot.
    const auto valueOfA = tree[a];

    if (tree.hasProperty (b))
        tree.setProperty (a, juce::var (tree[b]), undo);

    tree.setProperty (b, valueOfA, undo);
}

/** What a program keeps for a parameter, normalised. What it lacks, or what is no number, stands for the default. */
float getStoredValue (const juce::ValueTree& program, const EffectParameter& parameter)
{
    const auto stored = program.getChildWithProperty (ids::id, parameter.paramID);
    // A missing child gives an invalid tree, whose getProperty returns the fallback; NaN then
    // fails the test below and leads to the default.
    const auto value = (float) stored.getProperty (ids::value, std::numeric_limits<double>::quiet_NaN());
    return std::isfinite (value) ? parameter.convertTo0to1 (value) : parameter.getDefaultValue();
}

} // namespace

/** While it lives, values may move without marking the program as changed. */
class ValueTreeAudioProcessor::WithoutMarkingChanges
{
public:
    explicit WithoutMarkingChanges (ValueTreeAudioProcessor& p) : setter (p.marksChanges, false) {}

private:
    const juce::ScopedValueSetter<bool> setter;
};

/** While it lives, values move that make one sound together. When no more than one has moved, as after a step back or when
    a preset was saved, it is still the same sound.
*/
class ValueTreeAudioProcessor::ManyValuesMove
{
public:
    explicit ManyValuesMove (ValueTreeAudioProcessor& p) : processor (p), guard (p), valuesBefore (getValues())
    {
        // Makes the number odd before any value moves. The members above are initialised in the
        // order of their declaration, and getValues() needs processor to be set.
        ++processor.numValueChanges;
    }

    ~ManyValuesMove()
    {
        constexpr auto rounding = 1.0e-6f; // of a value that was stored
        const auto values = getValues();
        int numMoved = 0;

        for (size_t i = 0; i < values.size(); ++i)
            numMoved += std::abs (values[i] - valuesBefore[i]) > rounding ? 1 : 0;

        // One moved value is an ordinary parameter change and needs no fade.
        const auto isNewSound = numMoved > 1;

        if (isNewSound)
            processor.prepareForNewSound();

        // From 4 the constructor went to 5; a new sound ends at 6, anything less returns to 4, as
        // if nothing had happened. It has to come after prepareForNewSound, since the even number
        // tells the audio thread that the new sound is ready.
        processor.numValueChanges += isNewSound ? 1u : -1u;
    }

private:
    std::vector<float> getValues() const
    {
        std::vector<float> values;

        for (const auto* parameter : processor.getParameters())
            values.push_back (parameter->getValue());

        return values;
    }

    ValueTreeAudioProcessor& processor;
    const WithoutMarkingChanges guard;
    const std::vector<float> valuesBefore;
};

//==============================================================================
ValueTreeAudioProcessor::ValueTreeAudioProcessor (const PluginInfo& pluginInfo, const BusesProperties& buses)
    : AudioPluginInstance (buses), HostConnection (static_cast<juce::AudioProcessor&> (*this)), info (pluginInfo), presetFiles (pluginInfo.name)
{
    parameters.state.addListener (this);
    programs.addListener (this);
}

ValueTreeAudioProcessor::~ValueTreeAudioProcessor()
{
    stopTimer();
    programs.removeListener (this);
    parameters.state.removeListener (this);
}

void ValueTreeAudioProcessor::initialisePrograms (const void* archiveData, int archiveSize)
{
    // The state needs a valid tree of its own before loadProgram can set properties on it.
    parameters.state = juce::ValueTree (ids::PROGRAM, { { ids::pluginID, info.pluginID } });

    juce::ValueTree defaults (ids::PROGRAM, { { ids::pluginID, info.pluginID },
                                              { ids::programVersion, 1 },
                                              { ids::name, "Factory Default" } });

    for (int i = 0; i < getParameters().size(); ++i)
    {
        const auto id = getParameterIDForIndex (i);
        // Programs store values in the parameter's own range, while getDefaultValue() is
        // normalised.
        addParamChild (defaults, id, parameters.getParameterRange (id).convertFrom0to1 (getParameters()[i]->getDefaultValue()));
    }

    programs.appendChild (defaults, nullptr);
    loadProgram (0);
    // Loading the defaults was recorded like any other program change; without this the user could
    // undo the start-up.
    undoManager.clearUndoHistory();

    installFactoryPresets (archiveData, archiveSize);
    reloadPresetFiles();
}

void ValueTreeAudioProcessor::installFactoryPresets (const void* archiveData, int archiveSize)
{
    presetFiles.installFactoryPresets (archiveData, (size_t) archiveSize);
}

void ValueTreeAudioProcessor::reloadPresetFiles()
{
    // Held as a tree, not as an index: the reference stays valid when the tree is taken out of the
    // list below.
    const auto current = programs.getChild (getCurrentProgramIndex());
    const auto presets = presetFiles.load();
    std::vector<juce::ValueTree> listed;

    for (const auto& program : programs)
        if (program.hasProperty (ids::path))
            listed.push_back (program);

    // Trees compare by identity, not by content, and the order counts too. An unchanged preset has
    // to come back from load() as the same tree for this to match.
    if (presets == listed)
        return;

    programs.removeListener (this); // or the host would hear of each program

    for (auto i = listed.size(); i-- > 0;)
        programs.removeChild (listed[i], nullptr);

    for (const auto& preset : presets)
        programs.appendChild (preset, nullptr);

    programs.addListener (this);

    // A copy takes its original's identity over when that is deleted.
    if (current.isValid())
        parameters.state.setProperty (ids::programID, current[ids::programID].toString(), nullptr);

    // One report stands for all those that the absent listener didn't make.
    programListChanged();

    // Another tree now stands for the current program, or none, so the mark may no longer fit the
    // values.
    if (programs.getChild (getCurrentProgramIndex()) != current)
        updateMark();
}

//==============================================================================
std::vector<EffectParameter*> ValueTreeAudioProcessor::getEffectParameters() const
{
    std::vector<EffectParameter*> result;

    for (auto* parameter : getParameters())
        result.push_back (static_cast<EffectParameter*> (parameter));

    return result;
}

void ValueTreeAudioProcessor::changeByUser (EffectParameter& parameter, float newValue)
{
    const auto before = parameter.getValue();

    // A value that settles where the parameter already stands makes neither a mark nor an undo
    // step.
    if (parameter.getSettled (newValue) == before)
    {
        parameter.setValueNotifyingHost (newValue); // which may record that it stays
        return;
    }

    // Mark and move join the open transaction, so one step back takes both. Each change restarts
    // the timer: a drag that sends a value every 50 ms stays one step until timerCallback closes
    // it.
    parameters.state.setProperty (ids::programDirty, true, &undoManager);
    undoManager.perform (new ParameterMoves (parameters, { { &parameter, before, newValue } }));
    startTimer (undoStepClosesAfterMs);
}

void ValueTreeAudioProcessor::addParamChild (juce::ValueTree& program, const juce::String& id, float value) const
{
    program.appendChild (juce::ValueTree (ids::PARAM, { { ids::id, id }, { ids::value, value } }), nullptr);
}

void ValueTreeAudioProcessor::addCurrentValues (juce::ValueTree& program) const
{
    for (int i = 0; i < getParameters().size(); ++i)
    {
        const auto id = getParameterIDForIndex (i);
        // The raw value is in the parameter's own range, as addParamChild expects, and is read
        // from the parameter itself, so the tree needs no flush before.
        addParamChild (program, id, parameters.getRawParameterValue (id)->load());
    }
}

/** Parameters round what they are given. This writes the rounded values back, which is no change of anybody's: neither
    a mark on the program nor an undo step may come of it.
*/
void ValueTreeAudioProcessor::settleValues()
{
    const WithoutMarkingChanges guard (*this);

    for (auto child : parameters.state)
        if (const auto* value = parameters.getRawParameterValue (child[ids::id].toString()))
            child.setProperty (ids::value, value->load(), nullptr);
}

bool ValueTreeAudioProcessor::hasValuesOf (const juce::ValueTree& program) const
{
    const auto parametersToCompare = getEffectParameters();

    return std::all_of (parametersToCompare.begin(), parametersToCompare.end(), [&] (const auto* parameter)
    {
        // The stored value is settled first, as the parameter would do on taking it; otherwise a
        // program could look changed right after it was loaded. The tolerance covers rounding in
        // the conversions.
        return std::abs (parameter->getValue() - parameter->getSettled (getStoredValue (program, *parameter))) <= 1.0e-6f;
    });
}

/** For values that come from the past: the program may have been saved since. */
void ValueTreeAudioProcessor::updateMark()
{
    // When the program is no longer in the list, the index is -1, the tree is invalid and the mark
    // stays as it was.
    if (const auto program = programs.getChild (getCurrentProgramIndex()); program.isValid())
        parameters.state.setProperty (ids::programDirty, ! hasValuesOf (program), nullptr);
}

void ValueTreeAudioProcessor::loadProgram (int index)
{
    // Has to come before the guard: values flushed while it lives would not mark the program as
    // changed. The new transaction then keeps an unfinished gesture out of this step.
    flushParameters();
    undoManager.beginNewTransaction();

    const auto program = programs.getChild (index);
    auto& current = parameters.state;

    {
        const ManyValuesMove guard (*this);
        std::vector<ParameterMoves::Move> moves;

        // Only parameters that would really move are recorded. With an invalid program each stored
        // value is missing, so they go to their defaults.
        for (auto* parameter : getEffectParameters())
            if (const auto before = parameter->getValue(), after = getStoredValue (program, *parameter); parameter->getSettled (after) != before)
                moves.push_back ({ parameter, before, after });

        if (! moves.empty()) // or there is nothing to undo
            undoManager.perform (new ParameterMoves (parameters, std::move (moves)));
    }

    // These belong to the same transaction as the moves, so undo brings back name, identity and
    // mark with the values. Setting programID also tells the host, through
    // valueTreePropertyChanged.
    current.setProperty (ids::currentProgram, program[ids::name].toString(), &undoManager)
           .setProperty (ids::programID, program[ids::programID].toString(), &undoManager)
           .setProperty (ids::programDirty, false, &undoManager);
    undoManager.beginNewTransaction();
}

juce::Result ValueTreeAudioProcessor::saveProgramAs (const juce::String& name)
{
    juce::ValueTree program (ids::PROGRAM, { { ids::userProgram, true },
                                             { ids::pluginID, info.pluginID },
                                             { ids::programVersion, getProgramVersion() },
                                             { ids::name, name },
                                             { ids::programID, juce::Uuid().toString() } });
    // The children are added before writing, as the file is made from this tree.
    addCurrentValues (program);

    const auto result = presetFiles.writeNew (program);

    if (result.wasOk())
    {
        programs.appendChild (program, nullptr);
        // The new program holds the values that are already set, so the load changes the name,
        // identity and mark but hardly any value, and the guard reports no new sound.
        loadProgram (programs.getNumChildren() - 1);
        reloadPresetFiles(); // or others that come later could take its place
    }

    return result;
}

juce::Result ValueTreeAudioProcessor::overwriteProgram (int index)
{
    auto program = programs.getChild (index);

    if (! program.hasProperty (ids::path))
        return juce::Result::fail ("This program has no file.");

    flushParameters();
    // Changes go into a copy, so a failed write leaves the listed program untouched.
    auto updated = program.createCopy();
    updated.setProperty (ids::programVersion, getProgramVersion(), nullptr);
    updated.removeAllChildren (nullptr);
    addCurrentValues (updated);

    const auto result = PresetFiles::write (updated, juce::File (updated[ids::path].toString()));

    if (result.wasOk())
    {
        // The listed tree takes the contents over instead of being replaced, so it keeps its place
        // and its identity for reloadPresetFiles.
        program.copyPropertiesAndChildrenFrom (updated, nullptr);

        // Overwriting another program says nothing about the current one, whose mark stays.
        if (index == getCurrentProgramIndex())
            parameters.state.setProperty (ids::programDirty, false, nullptr);
    }

    return result;
}

int ValueTreeAudioProcessor::getCurrentProgramIndex() const
{
    const auto current = parameters.state[ids::programID].toString();

    for (int i = 0; i < programs.getNumChildren(); ++i)
        if (programs.getChild (i)[ids::programID].toString() == current)
            return i;

    return -1;
}

void ValueTreeAudioProcessor::setABState (int slot)
{
    auto& current = parameters.state;

    // A state without this property reads as 0, so slot A is the one in use at first.
    if (slot == (int) current[ids::state])
        return;

    flushParameters();
    undoManager.beginNewTransaction();

    {
        const ManyValuesMove guard (*this);
        current.setProperty (ids::state, slot, &undoManager);
        std::vector<ParameterMoves::Move> moves;

        for (auto* parameter : getEffectParameters())
        {
            auto child = current.getChildWithProperty (ids::id, parameter->paramID);
            const auto value = child[ids::value];
            // With value 0.3 and altValue 0.8 the parameter moves to 0.8 and altValue becomes 0.3.
            // Without an altValue the fallback is the value itself, so nothing moves and the other
            // slot starts as a copy.
            moves.push_back ({ parameter, parameter->getValue(), parameter->convertTo0to1 ((float) child.getProperty (ids::altValue, value)) });
            child.setProperty (ids::altValue, juce::var (value), &undoManager);
        }

        // Performed after the loop, so every value was read before the first one moves, and all
        // moves undo together with the slot.
        undoManager.perform (new ParameterMoves (parameters, std::move (moves)));
    }

    // Name, identity and mark change places like the values, in the same transaction.
    exchangeProperties (current, ids::currentProgram, ids::altCurrentProgram, &undoManager);
    exchangeProperties (current, ids::programID, ids::altProgramID, &undoManager);
    exchangeProperties (current, ids::programDirty, ids::altProgramDirty, &undoManager);
    updateMark();
    undoManager.beginNewTransaction();
}

//==============================================================================
void ValueTreeAudioProcessor::undo()
{
    flushParameters();

    {
        const ManyValuesMove guard (*this);
        undoManager.undo();
    }

    // Undo restores the mark of that time, but the program may have been overwritten since, so the
    // mark is worked out again from the values.
    updateMark();
}

void ValueTreeAudioProcessor::redo()
{
    flushParameters();

    {
        const ManyValuesMove guard (*this);
        undoManager.redo();
    }

    updateMark();
}

void ValueTreeAudioProcessor::valueTreePropertyChanged (juce::ValueTree& tree, const juce::Identifier& property)
{
    if (tree == parameters.state)
    {
        // The host knows programs by index, so the identity is looked up in the list again.
        if (property == ids::programID)
            hostState.setCurrentProgram (getCurrentProgramIndex());
    }
    else if (property == ids::name)
    {
        programListChanged();
    }
    else if (marksChanges && property == ids::value && tree.getParent() == parameters.state)
    {
        parameters.state.setProperty (ids::programDirty, true, nullptr);
    }
}

void ValueTreeAudioProcessor::timerCallback()
{
    // The timer keeps running and asks again later, so a pause in the middle of a drag doesn't
    // split the step.
    if (juce::ModifierKeys::currentModifiers.isAnyMouseButtonDown())
        return;

    undoManager.beginNewTransaction();
    stopTimer();
}

//==============================================================================
void ValueTreeAudioProcessor::programListChanged()
{
    juce::StringArray names;

    // Names go out in list order, so the host's index is also the index in programs.
    for (const auto& program : programs)
        names.add (program[ids::name].toString());

    hostState.setPrograms (names, getCurrentProgramIndex());
}

void ValueTreeAudioProcessor::setCurrentProgram (int index)
{
    if (! HostState::hasProgramChanges())
        return;

    const HostCallLock lock;
    loadProgram (index);
}

void ValueTreeAudioProcessor::getStateInformation (juce::MemoryBlock& block)
{
    const HostCallLock lock;
    // With false the stream replaces what the block held instead of appending to it.
    juce::MemoryOutputStream stream (block, false);
    parameters.copyState().writeToStream (stream);
}

void ValueTreeAudioProcessor::setStateInformation (const void* data, int size)
{
    auto program = HostState::readProgram (data, size, info.pluginID);

    // Data that gives no valid program leaves the current state and its undo history alone.
    if (! program.isValid())
        return;

    const HostCallLock lock;

    // A state may lack some parameters, for instance one saved before they existed. They get their
    // defaults here, so that the tree is complete before it replaces the current one.
    for (int i = 0; i < getParameters().size(); ++i)
    {
        const auto id = getParameterIDForIndex (i);

        if (! program.getChildWithProperty (ids::id, id).isValid())
            addParamChild (program, id, parameters.getParameterRange (id).convertFrom0to1 (getParameters()[i]->getDefaultValue()));
    }

    {
        const ManyValuesMove guard (*this);
        parameters.replaceState (program);
    }

    // The recorded steps belong to the state that was just replaced.
    undoManager.clearUndoHistory();
    settleValues();

    // A saved mark is kept. A state saved without one is compared with the listed program, whose
    // values may have changed since.
    if (! parameters.state[ids::programDirty])
        updateMark();
}

} // namespace corvane
