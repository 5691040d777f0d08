/*
 * Takes what the user does in the window to the document, the engine and the host, and runs the
 * commands that some parameters stand for. A value enters through setParameterValue, which sorts
 * out assignments, preset menus and automation slots, writes the rest and then runs a command, if
 * there is one. Commands call setParameterValue and setParameterString again, so UserChange counts
 * the depth: what follows from one action shares its undo step and is reported to the host once,
 * after the last open gesture. What the engine changes comes back through engineValueChanged and
 * is written without undo.
 */
#include "instrument/shell/AurikController.h"

#include "instrument/model/LibraryLocation.h"
#include "instrument/model/ParameterIndices.h"
#include "instrument/model/SoundDocument.h"
#include "instrument/shell/AudioProcessor2.h"
#include "platform/files/PlainFile.h"

namespace fennik
{

namespace
{

constexpr GlobalParameterId globalId (int index) { return getParameterId (DocumentType::global, 0, index); }
constexpr GlobalParameterId soundId (int part, int index) { return getParameterId (DocumentType::sound, part, index); }

// Parts count from 0 and names from 1: part 0 is "Sound 1".
juce::String getUsualSoundName (int part) { return "Sound " + juce::String (part + 1); }

/** The source of a sound whose sample this is the path of, or -1. */
int findSampleSource (const ParameterLocation& parameter)
{
    for (int source = 0; source < SoundDocument::numSampleSources; ++source)
        if (parameter.type == DocumentType::sound && parameter.index == SoundParameter::oscSamplePath (source))
            return source;

    return -1;
}

/** Stored with the project, but no work on it: a layer or the curve of an envelope is only looked at, and a wheel springs back. */
constexpr bool isPassing (const ParameterLocation& parameter) noexcept
{
    // An index counts within its type of document, so each case still has to ask for the type. As
    // labels of one switch, these indices must also differ from each other across the types, or it
    // won't compile.
    switch (parameter.index)
    {
        case InstrumentParameter::soundSelect:
        case SoundParameter::pitchBend: return parameter.type == DocumentType::instrument;

        case SoundParameter::env1Zoom:
        case SoundParameter::env2Zoom:
        case SoundParameter::env3Zoom:
        case SoundParameter::env4Zoom: return parameter.type == DocumentType::sound;

        default: return false;
    }
}

/** The folders of the library that the user may choose. */
constexpr struct SampleFolder
{
    // The location is the name under which the library knows the folder, the question is the title
    // for choosing one.
    const char *location, *question;
    // Indices of global parameters: the command opens the choice, the path holds its result, and
    // the browser is announced again when the path has changed.
    int command, path, browser;
} sampleFolders[] { { "public samples", "Select Preset Sample Location", GlobalParameter::selectPublicSamples,
                      GlobalParameter::publicSamplePath, GlobalParameter::refreshPublicSampleBrowser },
                    { "private samples", "Select User Sample Location", GlobalParameter::selectPrivateSamples,
                      GlobalParameter::privateSamplePath, GlobalParameter::refreshPrivateSampleBrowser } };

/** A folder on a disk that is missing today stays the user's choice. But older versions also stored the folder that was there by
    itself, which goes when a home is renamed. */
bool isChoice (const juce::String& path)
{
    // The test for an absolute path comes first, as juce::File expects one; an empty text fails
    // here. A missing "/Volumes/Disk/Kicks" is still a choice, a missing folder that ends with
    // "/Corvane/Fennik/Samples" is not.
    return juce::File::isAbsolutePath (path) && corvane::isPossiblePath (path) && (juce::File (path).isDirectory() || ! path.endsWith ("/Corvane/Fennik/Samples"));
}

} // namespace

/** One thing that the user does: outside a gesture it is a step of the undo history of its own, with all that follows from it. */
class AurikController::UserChange
{
public:
    UserChange (AurikController& c, GlobalParameterId id) : controller (c)
    {
        // The count has to be the first operand: it must go up during a gesture, too, because the
        // destructor takes it down in any case. Only the outermost change outside a gesture finds
        // 0 and opens an undo step.
        if (controller.changeDepth++ == 0 && controller.gestures.empty())
            controller.getDocumentForParameter (id).getUndoManager()->beginNewTransaction();
    }

    ~UserChange()
    {
        // Goes down first, since tellHostOfWork does nothing until the depth is back at 0.
        --controller.changeDepth;
        controller.tellHostOfWork();
    }

private:
    AurikController& controller;
};

//==============================================================================
AurikController::AurikController (AudioProcessor2& owner) : Controller (owner)
{
    // Starts the memory of each kind of effect with its defaults. The iterator isn't compared with
    // the end of the array, so a kind may describe no more parameters than the array has room for.
    for (int kind = 0; kind < EffectKind::count; ++kind)
    {
        auto remembered = effectParameterMemory[(size_t) kind].begin();
        for (const ParameterDescriptor& row : AurikParameterManager::getEffectParameterDescriptors (kind))
            *remembered++ = row.getNormalisedDefault();
    }

    // The locations must be known before useSampleFolder gives them the user's folders, and
    // showFacts comes last because it shows the folders that result.
    registerLibraryLocations ("Corvane", "Fennik");

    for (const SampleFolder& folder : sampleFolders)
        useSampleFolder (folder.location, folder.path);

    presetLibrary.emplace();
    showFacts();
}

AurikController::~AurikController() = default;

//==============================================================================
void AurikController::beginParameterGesture (GlobalParameterId id)
{
    // A second begin for the same id would split the undo step and open the slot's gesture twice,
    // while one end closes it once.
    if (id == noParameter || gestures.count (id) > 0)
        return;

    // While a gesture is open, UserChange begins no step of its own, so a whole drag of a knob is
    // undone at once.
    getDocumentForParameter (id).getUndoManager()->beginNewTransaction();

    // Ids from 0 to numAutomationSlots - 1 are the slots themselves; for another id the slot that
    // drives it is looked up. The slot is stored under the id as it came in, before a placeholder
    // is resolved, so that the end finds it even if another layer is selected by then. An entry
    // with noParameter still counts as an open gesture.
    const bool isSlot = id >= 0 && id < numAutomationSlots;
    const int slot = gestures[id] = isSlot ? id : getAutomationSlotFor (resolveSelectionPlaceholder (id));
    if (slot != noParameter)
    {
        processor.getAutomationSlot (slot).beginChangeGesture();
        processor.getSynthesizer().beginAutomationGesture (slot);
    }
}

/** Another instrument may be there by now, in which another slot drives the parameter, or none. */
void AurikController::endParameterGesture (GlobalParameterId id)
{
    const auto gesture = gestures.find (id);
    if (gesture == gestures.end())
        return;

    // Copied out because erasing makes the iterator invalid. The entry must be gone before
    // tellHostOfWork, which waits until no gesture is left.
    const int slot = gesture->second;
    gestures.erase (gesture);

    if (slot != noParameter)
    {
        processor.getAutomationSlot (slot).endChangeGesture();
        processor.getSynthesizer().endAutomationGesture (slot);
    }

    tellHostOfWork();
}

void AurikController::endAllGestures()
{
    // Starts from the beginning every time, since endParameterGesture erases the entry that a
    // running iterator would stand on.
    while (! gestures.empty())
        endParameterGesture (gestures.begin()->first);
}

/** What would be lost if the project were closed now. The host has its own parameters. */
bool AurikController::isWorkOnProject (GlobalParameterId id) const
{
    const ParameterLocation location = getParameterLocation (id);
    // The location must exist before its type and index are asked for. Parameters of a document
    // other than the current instrument don't count, nor do transient ones or those that a slot
    // drives.
    return location.exists() && ! isPassing (location) && &getDocumentForParameter (id) == &getCurrentDocument()
           && ! AurikParameterManager::isTransient (location.type, location.index) && getAutomationSlotFor (id) == noParameter;
}

/** Once for each thing that the user does. A host that hears nothing closes the project without a question. */
void AurikController::tellHostOfWork()
{
    // The exchange stands last, so the mark is cleared only when the host is really told. Inside a
    // nested change or an open gesture it stays set for the call that ends them.
    if (changeDepth == 0 && gestures.empty() && std::exchange (hasWorked, false))
        refreshHost();
}

void AurikController::setParameterValue (GlobalParameterId id, float normalised)
{
    // Everything below needs the real parameter: the document, the slot and the command all depend
    // on its part and index.
    id = resolveSelectionPlaceholder (id);
    if (! getParameterLocation (id).exists())
        return;

    // Lives until the end of the method, so that the presets, fills and commands below belong to
    // the same undo step.
    const UserChange change (*this, id);

    if (runAssignmentCommand (getParameterLocation (id), normalised) || chooseSamplePreset (id, normalised))
        return;

    // The host records its own parameters. What they drive follows from the engine.
    if (id < numAutomationSlots)
    {
        processor.getAutomationSlot (id).setValueNotifyingHost (normalised);
        return;
    }

    // Has to look before the write, while the document still holds the old value: going from 0 to
    // 0.3 fills the row, going from 0.3 to 0.5 doesn't.
    if (normalised > 0.0f && getParameterValue (id) == 0.0f)
        fillAssignment (getParameterLocation (id));

    write (id, normalised);

    // The slot that drives this parameter takes the new value as well, so that the host doesn't
    // keep the old one.
    if (const int slot = getAutomationSlotFor (id); slot != noParameter)
        processor.getAutomationSlot (slot).setValueNotifyingHost (normalised);

    // Comes after the write because commands read the document: a new effect type, for example, is
    // looked up there to find its settings.
    runCommand (getParameterLocation (id), normalised);
}

/** True for the parameters that no document holds: they stand for assignments. */
bool AurikController::runAssignmentCommand (const ParameterLocation& parameter, float normalised)
{
    // A destination's value is the depth of its modulation. A source's value, made plain, is the
    // number of an entry in the list of assignments, whose sources are then armed. With true,
    // setParameterValue stops before it would look for a document to write to.
    if (parameter.type == DocumentType::soundDest)
        assignmentMode.setDepth (parameter.index, normalised);
    else if (parameter.type == DocumentType::soundSource)
        assignmentMode.armSourcesOf (assignmentMode.findListedAssignment (
            parameter.index, (int) normalisedToPlain (getParameterId (parameter), normalised)));
    else
        return false;

    return true;
}

/** A first source that is chosen in an empty row of the matrix is to move something, as if it had been armed. */
void AurikController::fillAssignment (const ParameterLocation& source)
{
    // Called for any parameter that leaves 0, most of which match no row. In the row that does
    // match, a second source that is off becomes ModulationSource::max; one that the user has
    // chosen stays.
    for (int slot = 0; slot < SoundDocument::numAssignSlots; ++slot)
    {
        const auto factor = getParameterId (source.type, source.part, SoundParameter::assignSource2 (slot));

        // The type is tested before the value is read, as the factor's id was built with the
        // indices of a sound.
        if (source.type == DocumentType::sound && source.index == SoundParameter::assignSource1 (slot) && getIntegerParameterValue (factor) == ModulationSource::off)
            setParameterValue (factor, plainToNormalised (factor, (float) ModulationSource::max));
    }
}

/** True for the menus of presets. The sample's path alone says which one plays. */
bool AurikController::chooseSamplePreset (GlobalParameterId id, float normalised)
{
    const GlobalParameterId path = getSamplePathOfPreset (id);
    if (path == noParameter)
        return false;

    // Rounded, because the way from 0 to 1 and back can make 2.9999 of entry 3, which a plain cast
    // would turn into 2. From here on it is a change of path like any other, with the engine, the
    // document and the message about a failed sample.
    setParameterString (path, samplePresets.getPath (getParameterString (path), juce::roundToInt (normalisedToPlain (id, normalised))));
    return true;
}

void AurikController::write (GlobalParameterId id, float normalised)
{
    // Compares with the document's old value and so must come before setValue. Setting the same
    // value again is no work, and an earlier mark is kept.
    hasWorked |= normalised != getParameterValue (id) && isWorkOnProject (id);
    processor.sendToEngine (id, normalised);
    getDocumentForParameter (id).setValue (id, normalised);
}

void AurikController::setParameterString (GlobalParameterId id, const juce::String& newText)
{
    id = resolveSelectionPlaceholder (id);
    const ParameterLocation location = getParameterLocation (id);
    juce::String text = newText;

    // A name that is cleared falls back to the usual one: an empty name for part 2 becomes "Sound
    // 3".
    if (text.isEmpty() && location.type == DocumentType::instrument && location.index == InstrumentParameter::name)
        text = "Untitled Instrument";
    else if (text.isEmpty() && location.type == DocumentType::sound && location.index == SoundParameter::name)
        text = getUsualSoundName (location.part);

    // The full path is made before anything is compared or sent, so the engine and the document
    // get the same text.
    const int sampleSource = findSampleSource (location);
    if (sampleSource >= 0)
        text = makeFullPath (text);

    // Covers the early return for arpeggio patterns and followSamplePath, too.
    const UserChange change (*this, id);

    // This path is only a wish: the document keeps the pattern itself.
    if (location.type == DocumentType::sound && location.index == SoundParameter::arpPatternPath)
        return files.useArpPattern (resolveLibraryPath (text), location.part);

    hasWorked |= text != getParameterString (id) && isWorkOnProject (id);
    // Goes straight to the synthesizer, as the queue to the engine carries an id and a float, but
    // no text. It must come before followSamplePath, which judges by the sample's name whether the
    // loading worked.
    processor.getSynthesizer().setStringParameter (id, text.toStdString());

    MasterDocument& document = getDocumentForParameter (id);
    document.setStringValue (id, text);

    // Texts change silently. Whoever shows this one looks at it again when the value beside it is announced.
    int index = 0;
    // The search also sets the index within the document it finds. The value that is announced is
    // the present one, so nothing changes but the display. Without a holder there is nobody to
    // tell.
    if (BaseDocument* const holder = document.findDocumentForParameterId (id, index))
        holder->sendValueChanged (index, holder->getValueNoUndo (index));

    if (sampleSource >= 0)
        followSamplePath (location.part, sampleSource, text);
}

void AurikController::followSamplePath (int part, int source, const juce::String& path)
{
    // A loaded sample has a name, and an empty one means that loading failed. Adding the source to
    // osc1SampleName requires the names of all sources to have consecutive indices, in the order
    // of the sources.
    const bool wasLoaded = getParameterString (soundId (part, SoundParameter::osc1SampleName + source)).isNotEmpty();

    // Clearing a sample leaves no name either, but is no failure, hence the test of the path.
    if (path.isNotEmpty() && ! wasLoaded)
        showMessage (path.fromLastOccurrenceOf ("/", false, false) + " can't be loaded.",
                     "The file is missing, damaged or too long, or was not made for this instrument.");

    // Another path may have other presets.
    const GlobalParameterId preset = soundId (part, SoundParameter::oscSampleSet (source));
    // The same value once more, so that the menu is drawn anew with the presets of the new path.
    showValue (preset, getParameterValue (preset));
}

void AurikController::engineValueChanged (GlobalParameterId id, float normalised)
{
    // A slot that drives a missing sound keeps the host's value.
    if (getDocumentForParameter (id).findDocumentForParameterId (id) == nullptr)
        return;

    if (id == getParameterId (DocumentType::instrument, 0, InstrumentParameter::modSeqPattern)) // the movement that it has recorded
    {
        // Set by hand because the writes below bypass write(), where work is otherwise noticed.
        // During a gesture the host hears of it when that ends.
        hasWorked = true;
        tellHostOfWork();
    }

    // Without a slot the engine's value goes straight into the document, and without undo, as it
    // is no step of the user's.
    const int slot = getAutomationSlotFor (id);
    if (slot == noParameter)
        return writeWithoutUndo (id, normalised);

    // A slot that doesn't accept feedback drops the value, and the document stays as it is. One
    // that does is told after the write that its feedback has arrived.
    if (AutomationSlot& driving = processor.getAutomationSlot (slot); driving.acceptsFeedback())
    {
        writeWithoutUndo (id, normalised);
        driving.feedbackHasArrived();
    }
}

//==============================================================================
void AurikController::runCommand (const ParameterLocation& parameter, float normalised)
{
    if (parameter.type == DocumentType::global)
        runGlobalCommand (parameter.index, normalised);
    else if (parameter.type == DocumentType::sound)
        runSoundCommand (parameter.part, parameter.index, normalised);
    else if (parameter.type == DocumentType::instrument && parameter.index == InstrumentParameter::soundSelect)
    {
        // The assignments shown belong to the selected layer, so assignmentMode is told before the
        // editor is refreshed.
        assignmentMode.assignmentsHaveChanged();
        refreshEditor();
    }
}

void AurikController::runGlobalCommand (int index, float normalised)
{
    // The buttons follow assignOff in the order of the sources: assignOff + 3 is source 3. An
    // index outside this range belongs to no button.
    if (const int source = index - GlobalParameter::assignOff; juce::isPositiveAndBelow (source, ModulationSource::count))
        assignmentMode.sourceButtonChanged (source, normalised > 0.0f);

    // The value plays no part here: setting one of these indices starts its command.
    switch (index)
    {
        case GlobalParameter::addSound: addSound(); break;
        case GlobalParameter::duplicateSound: duplicateSound(); break;
        case GlobalParameter::removeSound: removeSound(); break;
        case GlobalParameter::saveInstrument: files.saveDocument (DocumentType::instrument, 0); break;
        case GlobalParameter::saveSound: files.saveDocument (DocumentType::sound, getSelectedPart (DocumentType::sound)); break;
        case GlobalParameter::loadSound: files.loadSound(); break;
        case GlobalParameter::refreshPublicInstrumentBrowser: (*presetLibrary)->reload(); break;
        default: break;
    }

    // The chosen folder takes the usual way through setParameterString. Its announcement reaches
    // valueChanged, which points the library to the new folder, so nothing more is done here. The
    // lambda holds this controller, which has to be there when the choice is made.
    for (const SampleFolder& folder : sampleFolders)
        if (index == folder.command)
            files.chooseFolder (folder.question, folder.location,
                                [this, path = folder.path] (const juce::File& chosen) { setParameterString (globalId (path), chosen.getFullPathName()); });
}

void AurikController::runSoundCommand (int part, int index, float normalised)
{
    using namespace SoundParameter;

    // Looks for the slot that the index belongs to. If it is fx (1, 3), the offset from fx (1, 0)
    // is 3 and slot 1 takes it.
    for (int slot = 0; slot < SoundDocument::numEffectSlots; ++slot)
    {
        const int parameter = index - fx (slot, 0);
        // Remembered settings are brought in when a type is chosen, or when an effect is switched
        // on whose parameters are all at 0. Switching on one that has settings keeps them.
        const bool isChosen = index == fxType (slot) || (index == fxActive (slot) && normalised >= 0.5f && ! hasEffectSettings (part, slot));
        const bool isParameter = juce::isPositiveAndBelow (parameter, numEffectParameters);
        if (! isChosen && ! isParameter)
            continue;

        // The document already holds a newly chosen type. The limit keeps the number within
        // effectParameterMemory.
        const int kind = juce::jlimit (0, EffectKind::count - 1, getIntegerParameterValue (soundId (part, fxType (slot))));
        auto& remembered = effectParameterMemory[(size_t) kind];

        // The memory belongs to the kind, not to the slot: a knob that is turned in one slot sets
        // what another slot or layer gets when it chooses the same kind. Bringing settings in
        // comes back here through setParameterValue for each parameter and stores the value it has
        // just read.
        if (isParameter)
            remembered[(size_t) parameter] = normalised;
        else
            for (int i = 0; i < numEffectParameters; ++i)
                setParameterValue (soundId (part, fx (slot, i)), remembered[(size_t) i]);

        return;
    }

    // Switching on the list of one source sends 0 to the others. Each of these calls comes back
    // here, but ends there, as only values above 0 switch the rest off.
    for (int source = 0; source < SoundDocument::numSampleSources; ++source)
    {
        const GlobalParameterId path = soundId (part, oscSamplePath (source));

        if (index == oscSampleClear (source))
            setParameterString (path, {});

        // Only one source at a time takes the files that the user picks in the browser.
        if (index == oscSampleList (source) && normalised > 0.0f)
            for (int other = 0; other < SoundDocument::numSampleSources; ++other)
                if (other != source)
                    setParameterValue (soundId (part, oscSampleList (other)), 0.0f);
    }

    if (index == arpPatternList)
        files.loadArpPattern (part, arpPatternPath);

    // Both texts go, and as this runs within the button's UserChange, one undo brings them back
    // together.
    if (index == arpPatternClear)
        for (const int text : { arpMidiData, arpPattern })
            setParameterString (soundId (part, text), {});
}

/** A new sound's slots hold an effect with everything at 0, which nobody has chosen. */
bool AurikController::hasEffectSettings (int part, int slot) const
{
    // One value other than 0 is enough, and the exact comparison fits, as untouched parameters are
    // exactly 0.
    for (int i = 0; i < numEffectParameters; ++i)
        if (getParameterValue (soundId (part, SoundParameter::fx (slot, i))) != 0.0f)
            return true;

    return false;
}

//==============================================================================
void AurikController::addSound()
{
    if (! hasRoomForSound())
        return;

    BaseDocument& sound = *getCurrentDocument().createChild (DocumentType::sound, -1, false);
    // The part is known only once the child exists, as -1 asked for none in particular.
    sound.setStringValueNoUndo (SoundParameter::name, getUsualSoundName (sound.getPart()));

    // The instrument's arpeggio and an effect that is switched on should be heard.
    sound.setValueNoUndo (SoundParameter::arpActive, 1.0f);
    // Every slot begins with the settings remembered for kind 0. They are set directly in the
    // document, as setParameterValue would make commands and undo steps of them.
    for (int slot = 0; slot < SoundDocument::numEffectSlots; ++slot)
        for (int i = 0; i < numEffectParameters; ++i)
            sound.setValueNoUndo (SoundParameter::fx (slot, i), effectParameterMemory[0][(size_t) i]);

    // The controller listens only after the sound is filled, so it doesn't hear of each value; the
    // change of the whole document is announced once instead.
    sound.addListenerRecursively (this);
    getCurrentDocument().sendDocumentChanged();
}

void AurikController::duplicateSound()
{
    InstrumentDocument& instrument = getCurrentDocument();
    // Without a selected sound there is nothing to copy.
    BaseDocument* const original = instrument.findDocument (DocumentType::sound, selectedSoundPart);
    if (original == nullptr || ! hasRoomForSound())
        return;

    juce::MemoryBlock state;
    getStateOf (*original, state);

    BaseDocument& copy = *instrument.createChild (DocumentType::sound, -1, false);
    // The copy takes over the original's whole state before the controller listens to it, as in
    // addSound.
    copy.setStateInformation (state.getData(), state.getSize());
    copy.addListenerRecursively (this);
    instrument.sendDocumentChanged();
}

void AurikController::removeSound()
{
    InstrumentDocument& instrument = getCurrentDocument();
    // An instrument keeps at least one sound.
    if (instrument.getNumChildrenOfType (DocumentType::sound) < 2)
        return;

    // Must come before the removal: a value still queued for part 2 could otherwise reach the
    // wrong sound once part 1 is gone and the numbers have moved.
    processor.settleSounds();
    instrument.removeChild (DocumentType::sound, getSelectedPart (DocumentType::sound), true);
    instrument.sendDocumentChanged();
}

/** The user's choice may come from another instance, too. */
void AurikController::valueChanged (BaseDocument& document, int type, int part, int index, float normalised)
{
    Controller::valueChanged (document, type, part, index, normalised);

    for (const SampleFolder& folder : sampleFolders)
    {
        if (type != DocumentType::global || index != folder.path)
            continue;

        // The library gets the new folder first, because the browser looks there again when its
        // parameter is announced. The 0 is just something to announce.
        useSampleFolder (folder.location, folder.path);
        showValue (globalId (folder.browser), 0.0f);
    }
}

void AurikController::useSampleFolder (const char* location, int pathIndex)
{
    // The path of a missing disk remains stored as the user's choice, but the library keeps the
    // folder that it has until then.
    if (const juce::String path = getParameterString (globalId (pathIndex)); isChoice (path) && juce::File (path).isDirectory())
        setLocationFolder (location, juce::File (path));
}

/** On the pages of settings. */
void AurikController::showFacts()
{
    showText (globalId (GlobalParameter::copyright), COPYRIGHT_TEXT);
    showText (globalId (GlobalParameter::versionString), JucePlugin_VersionString);

    for (auto [location, index] : { std::pair ("private instruments", GlobalParameter::instrumentPath),
                                    { "private sounds", GlobalParameter::soundPath } })
        showText (globalId (index), getLibraryLocation (location).folder.getFullPathName());

    // Without a valid choice the page shows the folder that the library really uses. A chosen
    // folder that is missing keeps its own path on the page.
    for (const SampleFolder& folder : sampleFolders)
        if (! isChoice (getParameterString (globalId (folder.path))))
            showText (globalId (folder.path), getLibraryLocation (folder.location).folder.getFullPathName());
}

} // namespace fennik
