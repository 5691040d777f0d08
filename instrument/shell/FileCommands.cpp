/*
 * Runs the file dialogs and the background load, and applies what comes of them to the
 * controller's current instrument. Loading goes from loadProgram through a ProgramLoadTask to
 * apply, which chooses a route by what the file held. Saving goes from saveDocument, which asks
 * for a file, to saveDocumentTo, which writes it. Dialog callbacks run after the call that opened
 * them has returned, so they hold documents by weak reference and ask isInUse before they touch
 * one. Loading and saving an instrument both set loadedInstrument, which decides whether takeTags
 * does anything.
 */
#include "instrument/shell/FileCommands.h"

#include "instrument/engine/ArpPattern.h"
#include "instrument/model/LibraryLocation.h"
#include "instrument/shell/AurikController.h"
#include "platform/files/WholeFile.h"
#include "platform/text/Readings.h"

namespace fennik
{

using corvane::FileDialog;

namespace
{

constexpr GlobalParameterId globalId (int index) { return getParameterId (DocumentType::global, 0, index); }

/** What differs between saving a sound and saving the instrument. */
struct SavedKind
{
    // Both point to string literals, so a copy may outlive the call that made it.
    const char *title, *location;
    GlobalParameterId name, author;
};

// Every type but sound counts as the instrument, for which the part is ignored: its name and
// author are those of part 0.
SavedKind getSavedKind (int type, int part)
{
    if (type == DocumentType::sound)
        return { "Save Sound ", "public sounds", getParameterId (type, part, SoundParameter::name),
                 getParameterId (type, part, SoundParameter::author) };

    return { "Save Instrument ", "public instruments", getParameterId (DocumentType::instrument, 0, InstrumentParameter::name),
             getParameterId (DocumentType::instrument, 0, InstrumentParameter::author) };
}

/** Where another file has the full name already, which the dialog didn't ask about, this one gets a number. */
juce::File withEnding (const juce::File& file, const char* location)
{
    if (juce::WildcardFileFilter (getLocationWildcard (location), {}, {}).isFileSuitable (file))
        return file;

    // The ending is appended, not exchanged, so a dot in the name survives: "Bass 1.5" keeps its
    // "1.5" and gets the ending after it.
    return file.getSiblingFile (file.getFileName() + "." + getLocationExtension (location)).getNonexistentSibling();
}

/** Where the user was last, or else in the library, which shows what is saved there. */
juce::File getStart (const juce::File& lastFolder, const char* location)
{
    // An empty file is no directory, so before the first save, or once the folder has been
    // deleted, the library's folder is used.
    if (lastFolder.isDirectory())
        return lastFolder;

    const juce::File folder = getLibraryLocation (location).folder;
    folder.createDirectory();
    return folder;
}

} // namespace

FileCommands::FileCommands (AurikController& owner) : controller (owner) {}
FileCommands::~FileCommands() = default;

juce::WeakReference<BaseDocument> FileCommands::findDocument (int type, int part) const { return controller.getCurrentDocument().findDocument (type, part); }

// A pointer that isn't null doesn't suffice: a removed sound may still be held elsewhere, and
// another instrument may have become the current one. Comparing the master document catches both.
bool FileCommands::isInUse (BaseDocument* document) const
{
    return document != nullptr && document->getMasterDocument() == &controller.getCurrentDocument();
}

//==============================================================================
void FileCommands::loadSound()
{
    const FileDialog::Question question { FileDialog::Kind::open, "Load Sound", getStart (soundFolder, "private sounds"), getLocationWildcard ("public sounds") };
    // What is chosen takes the same way as any other program, so apply goes by the file's content
    // and not by this dialog's title. Only saving moves soundFolder; loading from another folder
    // leaves the next start as it was.
    dialog = std::make_unique<FileDialog> (question, [this] (const juce::File& file) { loadProgram (file); });
}

void FileCommands::loadArpPattern (int part, int index)
{
    const juce::File start = arpPatternFile.getParentDirectory().isDirectory() ? arpPatternFile
                                                                               : juce::File::getSpecialLocation (juce::File::userHomeDirectory);
    const FileDialog::Question question { FileDialog::Kind::open, "Load Arp Pattern", start, "*.mid" };

    // The part is turned into a document now, and the document into a parameter id only when the
    // file is known. If the sound has another number by then, the path still reaches the right
    // one.
    dialog = std::make_unique<FileDialog> (question, [this, sound = findDocument (DocumentType::sound, part), index] (const juce::File& file) {
        arpPatternFile = file;

        if (isInUse (sound))
            controller.setParameterString (sound->getParameterId (index), makeLibraryPath (file.getFullPathName()));
    });
}

void FileCommands::chooseFolder (const char* title, const char* location, std::function<void (const juce::File&)> use)
{
    // With no last folder given, this starts at the location's own folder.
    const FileDialog::Question question { FileDialog::Kind::folder, title, getStart ({}, location) };
    dialog = std::make_unique<FileDialog> (question, [use = std::move (use)] (const juce::File& folder) {
        if (folder.isDirectory()) // not one whose name was typed and that isn't there
            use (folder);
    });
}

void FileCommands::useArpPattern (const juce::File& file, int part)
{
    // Both parameters are written only after the file has been read, so a damaged one leaves the
    // old pattern and its name in place.
    const auto midiData = readArpPatternFile (file);
    if (! midiData.has_value())
        return controller.showMessage (file.getFileName() + " can't be loaded.", "The file is damaged, or is not a MIDI file that counts in notes.");

    controller.setParameterString (getParameterId (DocumentType::sound, part, SoundParameter::arpMidiData), *midiData);
    controller.setParameterString (getParameterId (DocumentType::sound, part, SoundParameter::arpPattern), corvane::toReadable (file.getFileNameWithoutExtension()));
}

//==============================================================================
void FileCommands::saveDocument (int type, int part)
{
    const SavedKind kind = getSavedKind (type, part);
    const juce::String name = controller.getParameterString (kind.name);

    // An empty author is filled in from the global one before the state is gathered, so the file
    // carries it.
    if (controller.getParameterString (kind.author).isEmpty())
        controller.setParameterString (kind.author, controller.getParameterString (globalId (GlobalParameter::globalAuthor)));

    const juce::File folder = type == DocumentType::sound ? getStart (soundFolder, "private sounds") : getStart (instrumentFolder, "private instruments");
    const juce::String extension = "." + getLocationExtension (kind.location);

    // A leading dot would hide the file, a leading tilde lead out of the folder.
    const juce::String legalName = juce::File::createLegalFileName (name).trimCharactersAtStart (".~");
    const juce::File start = folder.getChildFile ((legalName.isEmpty() ? "Untitled" : legalName) + extension);
    const FileDialog::Question question { FileDialog::Kind::save, kind.title + name, start, "*" + extension };

    // The document is asked for its type and part when the file has been chosen, as its part may
    // differ from the one passed in.
    dialog = std::make_unique<FileDialog> (question, [this, document = findDocument (type, part)] (const juce::File& file) {
        if (! isInUse (document))
            controller.showMessage (file.getFileName() + " can't be saved.", "What you wanted to save was removed in the meantime.");
        else if (! saveDocumentTo (file, document->getTypeIndex(), document->getPart()))
            controller.showMessage (file.getFileName() + " can't be saved.",
                                    "Nothing was written to " + file.getParentDirectory().getFullPathName() + ". Is it full or protected?");
    });
}

// The order matters: the ending is settled first, as the file's name may become the document's
// name, and that name must be set before the state is gathered, or the file would lack it. The
// folder, loadedInstrument and the preset library change only after the file has been written, so
// a failed save leaves them alone.
bool FileCommands::saveDocumentTo (const juce::File& chosenFile, int type, int part)
{
    BaseDocument* const document = controller.getCurrentDocument().findDocument (type, part);
    if (document == nullptr)
        return false;

    const SavedKind kind = getSavedKind (type, part);
    const juce::File file = withEnding (chosenFile, kind.location);

    if (controller.getParameterString (kind.name).isEmpty())
        controller.setParameterString (kind.name, corvane::toReadable (file.getFileNameWithoutExtension()));

    juce::MemoryBlock state;
    controller.getStateOf (*document, state);
    if (! corvane::writeWholeFile (file, state.getData(), state.getSize()))
        return false;

    (type == DocumentType::sound ? soundFolder : instrumentFolder) = file.getParentDirectory();
    if (type == DocumentType::instrument)
    {
        // From now on the saved file counts as the loaded one, so takeTags accepts it.
        loadedInstrument = file;
        controller.getPresetLibrary().addPreset (file);
    }

    return true;
}

void FileCommands::takeTags (const juce::File& file)
{
    // Tags of another file must not get into the current instrument.
    if (file != loadedInstrument)
        return;

    const auto info = PresetLibrary::readPresetInfo (file);

    for (auto& [index, property] : PresetLibrary::ownTags)
        controller.setParameterString (getParameterId (DocumentType::instrument, 0, index), info[*property].toString());
}

//==============================================================================
void FileCommands::loadProgram (const juce::File& file)
{
    // An empty file or a folder is passed over without a message.
    if (file == juce::File() || file.isDirectory())
        return;

    if (! file.existsAsFile()) // It has gone since it was listed.
        return controller.showMessage (file.getFileName() + " can't be loaded.", "The file is no longer in " + file.getParentDirectory().getFullPathName() + ".");

    // Set before the outcome is known, so a file that proves unreadable is remembered too.
    rememberedFile = file;

    if (programLoadTask == nullptr)
        programLoadTask = std::make_unique<ProgramLoadTask> (file, [this, file] (const LoadedProgram& program) {
            // This deletes the task while its own receiver runs, which works because
            // handleAsyncUpdate calls a copy of the receiver with a local copy of the result.
            // Clearing it before apply makes isLoading false by then, so whatever apply sets off
            // can begin another load.
            programLoadTask = nullptr;
            apply (file, program);
        });
}

void FileCommands::apply (const juce::File& file, const LoadedProgram& program)
{
    // Being unreadable is checked first; isTooLarge only chooses the text.
    if (program.isUnreadable)
        controller.showMessage (file.getFileName() + " can't be loaded.",
                                program.isTooLarge ? "It is too long: its sound would fill the computer's memory."
                                                   : "The file is damaged, or was not made for this instrument.");
    else if (program.instrument != nullptr)
    {
        // Set before the instrument is handed over, so that takeTags already knows the file while
        // useInstrument runs.
        loadedInstrument = file;
        controller.useInstrument (program.instrument, file);
    }
    else if (program.soundOrBus != nullptr)
        controller.insertDocument (program.soundOrBus);
    else if (program.isSample)
        useSample (file);
}

/** The sample goes to the source whose list is open. */
void FileCommands::useSample (const juce::File& file)
{
    // The ids name the selected sound by its placeholder part, which the controller resolves to
    // the real one.
    const auto soundId = [] (int index) { return getParameterId (DocumentType::sound, selectedSoundPart, index); };

    for (int source = 0; source < SoundDocument::numSampleSources; ++source)
    {
        // The first source with an open list takes the sample and ends the search. With two open,
        // only the lower-numbered one gets it; with none open, nothing changes.
        if (controller.getPlainParameterValue (soundId (SoundParameter::oscSampleList (source))) > 0.0f)
        {
            controller.setParameterString (soundId (SoundParameter::oscSamplePath (source)), file.getFullPathName());
            return;
        }
    }
}

} // namespace fennik
