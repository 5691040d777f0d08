/*
 * Holds the current instrument, the preferences and the sound sources as documents, and passes
 * their changes on to the window and the host. A changed value arrives in valueChanged and a
 * changed structure in documentChanged; both bring the host's slots up to date before the host is
 * asked to read them. An instrument is exchanged as a whole by useInstrument, which moves the
 * listeners over. For reading, an id may stand for a host slot or for the selected part: it is
 * resolved first, then the document that owns it answers.
 */
#include "instrument/shell/Controller.h"

#include "instrument/model/AutomationTarget.h"
#include "instrument/model/LibraryLocation.h"
#include "instrument/model/SoundDocument.h"
#include "instrument/shell/AudioProcessor2.h"
#include "platform/files/PlainFile.h"
#include "platform/vst2/HostCallLock.h"

namespace fennik
{

namespace
{

constexpr GlobalParameterId instrumentId (int index) { return getParameterId (DocumentType::instrument, 0, index); }

constexpr bool isInAssignment (int index) noexcept
{
    return index >= SoundParameter::assignSource1 (0) && index <= SoundParameter::assignDepth (SoundDocument::numAssignSlots - 1);
}

// Assignment slots repeat at a fixed distance, so destinations lie at whole multiples of it from
// the first one. If the distance were 5, the offsets 0, 5 and 10 would match and 7 would not.
constexpr bool isAssignmentDestination (int index) noexcept
{
    const int distance = SoundParameter::assignDestination (1) - SoundParameter::assignDestination (0);
    return isInAssignment (index) && (index - SoundParameter::assignDestination (0)) % distance == 0;
}

/** The instrument that every new instance begins with. */
juce::File getStart (const char* location)
{
    const LibraryLocation instruments = getLibraryLocation (location);
    return instruments.folder.getChildFile ("Default." + instruments.defaultExtension);
}

/** What the host reads anew. Told of another latency, which there never is, some hosts stop the sound to set everything up again. */
const auto namesAndValues = juce::AudioProcessorListener::ChangeDetails().withParameterInfoChanged (true).withProgramChanged (true);

/** Whether a parameter changes what the host sees: the instrument's name, or what a slot drives and how it looks. */
constexpr bool isSeenByHost (int type, int index) noexcept
{
    return type == DocumentType::instrument
           && (index == InstrumentParameter::name || index == InstrumentParameter::lfo1Select
               || index == InstrumentParameter::lfo2Select
               || (index >= SoundParameter::macroPolarity (0) && index <= SoundParameter::macroName (numMacros - 1)));
}

} // namespace

// The instrument gets no listeners here, unlike the other two documents. They come with
// useInstrument, so an instrument has to be loaded, the default one at least, before its changes
// reach the window, the host or the synthesizer.
Controller::Controller (AudioProcessor2& owner)
    : processor (owner), currentDocument (new FennikInstrumentDocument()),
      preferencesDocument (new PreferencesDocument ("Corvane", "Fennik")), soundSourceDocument (new SoundSourceDocument())
{
    preferencesDocument->addListener (this);
    preferencesDocument->addListener (&processor.getSynthesizer());
    soundSourceDocument->addListener (this);
}

Controller::~Controller() = default;

//==============================================================================
void Controller::getStateOf (BaseDocument& document, juce::MemoryBlock& destination)
{
    processor.updateDocuments();
    document.getStateInformation (destination);
}

// Brings the documents level with what the host has set and the engine has not reported yet. Zero
// is a proper value; only a negative one means that nothing is pending. The slots keep their
// pending values.
void Controller::takeHostValues()
{
    for (int slot = 0; slot < numAutomationSlots; ++slot)
        if (const float value = processor.getAutomationSlot (slot).getPendingValue(); value >= 0.0f)
            writeWithoutUndo (getAutomatedParameter (slot), value);
}

// Reads into a new document first, so data that cannot be read returns false and leaves the
// current instrument as it was.
bool Controller::setStateInformation (const void* data, size_t size)
{
    const juce::ReferenceCountedObjectPtr<InstrumentDocument> loaded (new InstrumentDocument());
    if (! loaded->setStateInformation (data, size))
        return false;

    useInstrument (loaded);
    return true;
}

// The public start is tried before the private one, and the first that can be read wins. A file
// that is missing or fails to load only leads on to the next.
void Controller::loadDefaultInstrument()
{
    for (const char* location : { "public instruments", "private instruments" })
    {
        const juce::File start = getStart (location);
        if (! corvane::isPlainFile (start))
            continue;

        juce::FileInputStream stream (start);
        const juce::ReferenceCountedObjectPtr<InstrumentDocument> loaded (new InstrumentDocument());
        if (stream.openedOk() && loaded->readFromStream (stream))
            return useInstrument (loaded, start);
    }

    // With no start to read, the current document goes the same way as a loaded one, for this is
    // what gives it its listeners and has it played.
    useInstrument (currentDocument);
}

void Controller::useInstrument (juce::ReferenceCountedObjectPtr<InstrumentDocument> document, const juce::File& source)
{
    // Whoever builds on the installed start is the author.
    if (source == getStart ("public instruments"))
        document->setStringValueNoUndo (InstrumentParameter::author, {});

    // The old instrument has to lose its listeners while currentDocument still refers to it. The
    // argument may be that same document, as when no default can be read; the argument's own
    // reference keeps it alive.
    currentDocument->removeListenerRecursively (this);
    currentDocument->removeListener (&processor.getSynthesizer());

    currentDocument = document;
    samplePresets.lookAgain();

    // A wheel that was bent when the project was saved has sprung back since.
    currentDocument->setValueNoUndo (SoundParameter::pitchBend, 0.5f);

    currentDocument->addListenerRecursively (this);
    currentDocument->addListener (&processor.getSynthesizer());
    processor.playInstrument (*currentDocument);
}

void Controller::insertDocument (BaseDocument::Ptr document)
{
    if (document->getTypeIndex() == DocumentType::sound)
    {
        if (! hasRoomForSound())
            return;

        currentDocument->addChild (document);
    }
    else if (document->getTypeIndex() == DocumentType::bus)
        currentDocument->replaceChild (document, getSelectedPart (DocumentType::bus));
    else
        return;

    document->addListenerRecursively (this);
    currentDocument->sendDocumentChanged();
}

bool Controller::hasRoomForSound()
{
    if (currentDocument->getNumChildrenOfType (DocumentType::sound) < InstrumentDocument::mostSounds)
        return true;

    showMessage ("No layer can be added.", "The instrument has " + juce::String (InstrumentDocument::mostSounds) + ", as many as it can hold.");
    return false;
}

// The name is text, and the 0 sent with it means nothing. valueChanged goes by the index, and
// updateHostView then reads the name from the document for the host.
void Controller::renameInstrument (const juce::String& name)
{
    currentDocument->setName (name);
    currentDocument->sendValueChanged (InstrumentParameter::name, 0.0f);
}

InstrumentControls::ProductInfo Controller::getProductInfo() const
{
    return { juce::String ("VNQ") + JucePlugin_Name, JucePlugin_VersionString };
}

juce::MidiKeyboardState& Controller::getKeyboardState() { return processor.getKeyboardState(); }

void Controller::refreshEditor()
{
    if (corvane::HostCallLock::mayTouchWindows())
        listeners.call (&Listener::refreshAllComponents);
}

void Controller::refreshHost()
{
    processor.updateHostDisplay (namesAndValues);
}

void Controller::refreshEditorAndHost()
{
    refreshEditor();
    refreshHost();
}

void Controller::sendScopeData (GlobalParameterId id, const float* samples, int numSamples)
{
    listeners.call (&Listener::pushScopeData, id, samples, numSamples);
}

void Controller::showMessage (const juce::String& title, const juce::String& text)
{
    listeners.call (&Listener::showMessage, title, text);
}

void Controller::showValue (GlobalParameterId id, float normalised)
{
    listeners.call (&Listener::parameterChanged, id, normalised);
}

// Equal text ends here, without a notification. For a new one the listeners get no text, just the
// parameter's numeric value as a sign that there is something to read.
void Controller::showText (GlobalParameterId id, const juce::String& text)
{
    int index = 0;
    BaseDocument* const document = getDocumentForParameter (id).findDocumentForParameterId (id, index);
    if (document == nullptr || document->getStringValueNoUndo (index) == text)
        return;

    document->setStringValueNoUndo (index, text);
    showValue (id, document->getValueNoUndo (index));
}

// Pairs the preset menu of a sample source with the path of the file whose presets it lists, and
// gives noParameter for other ids. The part is carried over unchanged, so a menu that stands for
// the selected sound gives a path that does too.
GlobalParameterId Controller::getSamplePathOfPreset (GlobalParameterId menu)
{
    const ParameterLocation location = getParameterLocation (menu);

    for (int source = 0; source < SoundDocument::numSampleSources; ++source)
        if (location.type == DocumentType::sound && location.index == SoundParameter::oscSampleSet (source))
            return getParameterId (location.type, location.part, SoundParameter::oscSamplePath (source));

    return noParameter;
}

void Controller::writeWithoutUndo (GlobalParameterId id, float normalised)
{
    int index = 0;
    if (BaseDocument* const document = getDocumentForParameter (id).findDocumentForParameterId (id, index))
        document->setValueNoUndo (index, normalised);
}

void Controller::documentChanged (BaseDocument& document)
{
    if (&document != currentDocument.get())
        return;

    const GlobalParameterId soundCount = instrumentId (InstrumentParameter::soundCount);
    const int numSounds = currentDocument->getNumChildrenOfType (DocumentType::sound);
    writeWithoutUndo (soundCount, plainToNormalised (soundCount, (float) numSounds));

    assignmentMode.assignmentsHaveChanged();
    // The slots take their new names and values first, because the host may read them as soon as
    // refreshHost tells it to.
    updateHostView();
    refreshEditorAndHost();
}

void Controller::valueChanged (BaseDocument& document, int type, int part, int index, float normalised)
{
    const GlobalParameterId id = getParameterId (type, part, index);
    showValue (id, normalised);

    // The menu of layers shows their names.
    if (const auto menu = instrumentId (InstrumentParameter::soundSelect); type == DocumentType::sound && index == SoundParameter::name)
        showValue (menu, getParameterValue (menu));

    if (type == DocumentType::sound && isInAssignment (index) && part == getSelectedPart (type))
        assignmentMode.assignmentsHaveChanged();

    if (const int slot = getAutomationSlotFor (id); slot != noParameter)
    {
        // This copy is what the host reads while nothing is pending. The value is then announced
        // again under the slot's number, for widgets that are bound to the slot.
        processor.getAutomationSlot (slot).setDocumentValue (normalised);
        showValue (slot, normalised);
    }
    else if (isSeenByHost (type, index))
    {
        // After a selector has moved, its slots drive the same parameter of another sound.
        // updateHostView gives them that sound's values, which a value still pending would hide
        // from the host.
        for (int i = 0; i < numAutomationSlots; ++i)
            if (getAutomationTarget (i).soundSelector == index)
                processor.getAutomationSlot (i).forgetPendingValue(); // which was for another sound

        updateHostView();
        refreshHost();
    }
}

//==============================================================================
MasterDocument& Controller::getDocumentForParameter (GlobalParameterId id) const
{
    switch (getParameterLocation (id).type)
    {
        case DocumentType::global: return *preferencesDocument;
        case DocumentType::soundSource: return *soundSourceDocument;
        default: return *currentDocument;
    }
}

int Controller::getSelectedPart (int type) const
{
    return type == DocumentType::global ? 0 : currentDocument->getSelectedPart (type);
}

// An id whose part is the type's selectionPart stands for whichever part is selected and is turned
// into the id of that part; others come back as they are. The result holds only until the
// selection changes, so resolve it anew for each use.
GlobalParameterId Controller::resolveSelectionPlaceholder (GlobalParameterId id) const
{
    const ParameterLocation location = getParameterLocation (id);
    const bool standsForSelection
        = location.exists() && location.part == AurikParameterManager::getDocumentType (location.type).selectionPart;
    return standsForSelection ? getParameterId (location.type, getSelectedPart (location.type), location.index) : id;
}

GlobalParameterId Controller::toSelectionPlaceholder (GlobalParameterId id)
{
    const ParameterLocation location = getParameterLocation (id);
    const int selectionPart = AurikParameterManager::getDocumentType (location.type).selectionPart;
    return selectionPart >= 0 ? getParameterId (location.type, selectionPart, location.index) : id;
}

// Where the target has a selector, the answer depends on the sound chosen there: with the selector
// at 2, the slot drives part 2. The other slots drive part 0.
GlobalParameterId Controller::getAutomatedParameter (int slot) const
{
    const AutomationTarget target = getAutomationTarget (slot);
    const int part = target.soundSelector != noParameter
                       ? currentDocument->getPlainValueAsInt (instrumentId (target.soundSelector))
                       : 0;
    return getParameterId (target.type, part, target.index);
}

// Type and index are not enough, since every sound has the same ones. With a selector at 2, the
// parameter of part 2 has the slot, while its twin in part 0 gets noParameter.
int Controller::getAutomationSlotFor (GlobalParameterId id) const
{
    const ParameterLocation location = getParameterLocation (id);
    const int slot = findAutomationSlot (location.type, location.index);
    return slot != noParameter && getAutomatedParameter (slot) == id ? slot : noParameter;
}

GlobalParameterId Controller::resolveForReading (GlobalParameterId id) const
{
    return id >= 0 && id < numAutomationSlots ? getAutomatedParameter (id) : resolveSelectionPlaceholder (id);
}

//==============================================================================
void Controller::updateHostView()
{
    for (int i = 0; i < numAutomationSlots; ++i)
    {
        AutomationSlot& slot = processor.getAutomationSlot (i);
        slot.setName (getSlotName (i));
        slot.setBipolar (i < numMacros && getIntegerParameterValue (instrumentId (SoundParameter::macroPolarity (i))) != 0);
        slot.setDocumentValue (getParameterValue (i));
    }

    processor.getInstrumentName().set (currentDocument->getName());
}

juce::String Controller::getSlotName (int slot) const
{
    constexpr int numNamedMacros = 22;
    static constexpr const char* names[] = { "LFO 1 Pos",  "LFO 2 Pos",     "Arp Active",  "Arp Latch",
                                             "Effect Mix", "Master Volume", "LFO 1 Level", "LFO 2 Level" };

    // The fixed slots follow the macros in the order of this table, which needs a name for each of
    // them: slot numMacros is LFO 1 Pos, and the one seven further on is LFO 2 Level.
    if (slot >= numMacros)
        return names[slot - numMacros];

    if (slot >= numNamedMacros)
        return "Reserved " + juce::String (slot + 1);

    const juce::String macroName = currentDocument->getStringValue (instrumentId (SoundParameter::macroName (slot)));
    return macroName.isNotEmpty() ? macroName : AurikParameterManager::getDescriptor (slot).longName;
}

const ParameterDescriptor& Controller::getDescriptor (GlobalParameterId id) const
{
    id = resolveForReading (id);
    return getDocumentForParameter (id).getDescriptor (id);
}

int Controller::getParameterNumSteps (int id) const { return (int) getDescriptor (id).numSteps; }
int Controller::getParameterNumWholeSteps (int id) const { return AurikParameterManager::getNumWholeSteps (getDescriptor (id)); }
juce::String Controller::getParameterUnit (int id) const { return juce::String::fromUTF8 (getDescriptor (id).unit); }

float Controller::getParameterDefaultValue (int id) const
{
    id = resolveForReading (id);
    return getDocumentForParameter (id).getDefaultValue (id);
}

juce::String Controller::getParameterText (int id, float value) const
{
    id = resolveForReading (id);
    return getDocumentForParameter (id).getValueText (id, value);
}

// A slot is asked first, since it reads the text by its own descriptor, which for a macro may go
// both ways. Destinations are found by name, and everything else is read as a value. Text that
// cannot be read gives the current value back, so nothing changes.
float Controller::getParameterValueFromText (int id, const juce::String& text) const
{
    id = resolveForReading (id);
    const int slot = getAutomationSlotFor (id);
    if (slot != noParameter)
        return processor.getAutomationSlot (slot).getValueForText (text);

    if (const ParameterLocation location = getParameterLocation (id); location.type == DocumentType::sound && isAssignmentDestination (location.index))
        return findDestination (id, text);

    const auto typed = text.toStdString();
    return AurikParameterManager::canRead (getDescriptor (id), typed) ? AurikParameterManager::getValueFromText (getDescriptor (id), typed) : getParameterValue (id);
}

/** By the name that the window shows, which may have digits. Another name changes nothing. */
float Controller::findDestination (GlobalParameterId id, const juce::String& name) const
{
    if (name.trim().equalsIgnoreCase ("Off"))
        return 0.0f;

    // The prefix is dropped and put back, so a name is found whether it was typed with or without
    // it.
    const auto found = getParameterLocation (AurikParameterManager::findParameterIdByName (("Sound " + name.replace ("Sound ", {}).trim()).toStdString()));
    const float value = plainToNormalised (id, (float) found.index);
    // An empty display text marks a parameter that cannot be a destination. Naming one keeps the
    // present choice.
    return found.type == DocumentType::sound && getParameterDisplayText (id, value).isNotEmpty() ? value : getParameterValue (id);
}

juce::String Controller::getParameterDisplayText (GlobalParameterId id, float value) const
{
    const ParameterLocation location = getParameterLocation (id);

    if (location.type == DocumentType::soundSource)
    {
        // The document's text lists assignment numbers, and the value picks one by its position:
        // in "3|7", position 1 is assignment 7. A position past the end gives an empty text.
        juce::StringArray assignments;
        assignments.addTokens (soundSourceDocument->getStringValue (id), "|", {});
        const juce::String chosen = assignments[(int) normalisedToPlain (id, value)];
        return chosen.isNotEmpty() ? getAssignmentText (chosen.getIntValue()) : juce::String();
    }

    if (const GlobalParameterId path = getSamplePathOfPreset (id); path != noParameter)
        return samplePresets.getText (getParameterString (path), (int) normalisedToPlain (id, value));

    if (location.type == DocumentType::sound && isAssignmentDestination (location.index))
    {
        const int destination = (int) normalisedToPlain (id, value);
        if (destination == 0)
            return "Off";

        const ParameterDescriptor& row = AurikParameterManager::getDescriptor (DocumentType::sound, destination);
        // Stepped parameters and those that are no modulation targets get an empty text, by which
        // findDestination turns them down.
        const bool isOffered = row.isModulationTarget() && row.numSteps < 1.0f;
        return isOffered ? getParameterText (id, value).replace ("Sound ", {}) : juce::String();
    }

    return getParameterText (id, value);
}

// The text has the form "first x second: depth%". A second source of ModulationSource::max counts
// as none and is left out. The ids use selectedSoundPart, so the text is about the sound selected
// now. A slot whose first source is off, or a number out of range, gives an empty text.
juce::String Controller::getAssignmentText (int assignment) const
{
    const auto idOf = [&] (int index) { return getParameterId (DocumentType::sound, selectedSoundPart, index); };
    const auto textOf = [&] (int index) { return getParameterText (idOf (index), getParameterValue (idOf (index))); };
    const auto source = [&] (int index) { return getIntegerParameterValue (idOf (index)); };

    if (! juce::isPositiveAndBelow (assignment, SoundDocument::numAssignSlots)
        || source (SoundParameter::assignSource1 (assignment)) == ModulationSource::off)
        return {};

    juce::String sources = textOf (SoundParameter::assignSource1 (assignment));
    if (source (SoundParameter::assignSource2 (assignment)) != ModulationSource::max)
        sources << " x " << textOf (SoundParameter::assignSource2 (assignment));

    return sources + ": " + textOf (SoundParameter::assignDepth (assignment)) + "%";
}

//==============================================================================
float Controller::normalisedToPlain (int id, float value) const { return getDescriptor (id).toPlainValue (value); }
float Controller::plainToNormalised (int id, float plainValue) const { return getDescriptor (id).toNormalisedValue (plainValue); }

// Two kinds of value are worked out here and not read from a document: the depth for a destination
// comes from assignmentMode, and a preset menu's position from the sample path, so that it follows
// the file.
float Controller::getParameterValue (GlobalParameterId id) const
{
    if (const ParameterLocation location = getParameterLocation (id); location.type == DocumentType::soundDest)
        return assignmentMode.getDepth (location.index);

    if (const GlobalParameterId path = getSamplePathOfPreset (id); path != noParameter)
        return plainToNormalised (id, (float) samplePresets.getNumber (getParameterString (path)));

    id = resolveForReading (id);
    return getDocumentForParameter (id).getValue (id);
}

float Controller::getPlainParameterValue (int id) const { return normalisedToPlain (id, getParameterValue (id)); }
// Rounds, because a whole number that has been through the range from 0 to 1 may come back a hair
// too small: 2.9999998 counts as 3.
int Controller::getIntegerParameterValue (GlobalParameterId id) const { return juce::roundToInt (getPlainParameterValue (id)); }

juce::String Controller::getParameterString (GlobalParameterId id) const
{
    id = resolveSelectionPlaceholder (id);
    return getDocumentForParameter (id).getStringValue (id);
}

bool Controller::getControlMode() const
{
    return getIntegerParameterValue (getParameterId (DocumentType::global, 0, GlobalParameter::controlMode)) != 0;
}

} // namespace fennik
