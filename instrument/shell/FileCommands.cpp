#include "instrument/shell/FileCommands.h"

#include "instrument/engine/ArpPattern.h"
#include "instrument/model/LibraryLocation.h"
#include "instrument/shell/AurikController.h"
#include "platform/files/WholeFile.h"

namespace fennik
{

namespace
{

constexpr GlobalParameterId globalId (int index) { return getParameterId (DocumentType::global, 0, index); }

/** What differs between saving a sound and saving the instrument. */
struct SavedKind
{
    const char *title, *location;
    GlobalParameterId name, author;
};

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

    return file.getSiblingFile (file.getFileName() + "." + getLocationExtension (location)).getNonexistentSibling();
}

} // namespace

FileCommands::FileCommands (AurikController& owner) : controller (owner) {}
FileCommands::~FileCommands() = default;

//==============================================================================
void FileCommands::open (const char* title, const juce::File& start, const juce::String& wildcard,
                         std::function<void (const juce::File&)> use)
{
    chooser = std::make_unique<juce::FileChooser> (title, start, wildcard);
    chooser->launchAsync (juce::FileBrowserComponent::openMode | juce::FileBrowserComponent::canSelectFiles,
                          [use = std::move (use)] (const juce::FileChooser& dialog) {
                              if (const juce::File file = dialog.getResult(); file.existsAsFile())
                                  use (file);
                          });
}

void FileCommands::loadSound()
{
    open ("Load Sound", soundFolder, getLocationWildcard ("public sounds"), [this] (const juce::File& file) { loadProgram (file); });
}

void FileCommands::loadArpPattern (int part, int index)
{
    open ("Load Arp Pattern", arpPatternFile, "*.mid", [this, part, index] (const juce::File& file) {
        arpPatternFile = file;
        controller.setParameterString (getParameterId (DocumentType::sound, part, index), makeLibraryPath (file.getFullPathName()));
    });
}

void FileCommands::useArpPattern (const juce::File& file, int part)
{
    const auto midiData = readArpPatternFile (file);
    if (! midiData.has_value())
        return controller.showMessage (file.getFileName() + " can't be loaded.", "The file is damaged, or is not a MIDI file that counts in notes.");

    controller.setParameterString (getParameterId (DocumentType::sound, part, SoundParameter::arpMidiData), *midiData);
    controller.setParameterString (getParameterId (DocumentType::sound, part, SoundParameter::arpPattern), file.getFileNameWithoutExtension());
}

//==============================================================================
void FileCommands::saveDocument (int type, int part)
{
    const SavedKind kind = getSavedKind (type, part);
    const juce::String name = controller.getParameterString (kind.name);

    if (controller.getParameterString (kind.author).isEmpty())
        controller.setParameterString (kind.author, controller.getParameterString (globalId (GlobalParameter::globalAuthor)));

    juce::File folder = type == DocumentType::sound ? soundFolder : instrumentFolder;
    if (folder == juce::File())
        folder = getLibraryLocation (type == DocumentType::sound ? "private sounds" : "private instruments").folder;
    else if (folder.existsAsFile())
        folder = folder.getParentDirectory();

    const juce::String extension = "." + getLocationExtension (kind.location);
    chooser = std::make_unique<juce::FileChooser> (kind.title + name, folder.getChildFile (juce::File::createLegalFileName (name + extension)),
                                                   "*" + extension);

    chooser->launchAsync (juce::FileBrowserComponent::saveMode | juce::FileBrowserComponent::canSelectFiles
                              | juce::FileBrowserComponent::warnAboutOverwriting,
                          [this, type, part] (const juce::FileChooser& dialog) {
                              const juce::File file = dialog.getResult();
                              if (file != juce::File() && ! saveDocumentTo (file, type, part))
                                  controller.showMessage (file.getFileName() + " can't be saved.",
                                                          "Nothing was written to " + file.getParentDirectory().getFullPathName()
                                                              + ". Is it full or protected?");
                          });
}

bool FileCommands::saveDocumentTo (const juce::File& chosenFile, int type, int part)
{
    BaseDocument* const document = controller.getCurrentDocument().findDocument (type, part);
    if (document == nullptr)
        return false;

    const SavedKind kind = getSavedKind (type, part);
    const juce::File file = withEnding (chosenFile, kind.location);

    if (controller.getParameterString (kind.name).isEmpty())
        controller.setParameterString (kind.name, file.getFileNameWithoutExtension());

    juce::MemoryBlock state;
    document->getStateInformation (state);
    if (! corvane::writeWholeFile (file, state.getData(), state.getSize()))
        return false;

    (type == DocumentType::sound ? soundFolder : instrumentFolder) = file;
    if (type == DocumentType::instrument)
        controller.getPresetLibrary().addPreset (file);

    return true;
}

//==============================================================================
void FileCommands::loadProgram (const juce::File& file)
{
    if (! file.existsAsFile())
        return;

    rememberedFile = file;

    if (programLoadTask == nullptr)
        programLoadTask = std::make_unique<ProgramLoadTask> (file, [this, file] (const LoadedProgram& program) {
            programLoadTask = nullptr;
            apply (file, program);
        });
}

void FileCommands::apply (const juce::File& file, const LoadedProgram& program)
{
    if (program.isUnreadable)
        controller.showMessage (file.getFileName() + " can't be loaded.", "The file is damaged, or was not made for this instrument.");
    else if (program.instrument != nullptr)
        controller.useInstrument (program.instrument);
    else if (program.soundOrBus != nullptr)
        controller.insertDocument (program.soundOrBus);
    else if (program.isSample)
        useSample (file);
}

/** The sample goes to the source whose list is open. */
void FileCommands::useSample (const juce::File& file)
{
    const auto soundId = [] (int index) { return getParameterId (DocumentType::sound, selectedSoundPart, index); };

    for (int source = 0; source < SoundDocument::numSampleSources; ++source)
    {
        if (controller.getPlainParameterValue (soundId (SoundParameter::oscSampleList (source))) > 0.0f)
        {
            controller.setParameterString (soundId (SoundParameter::oscSamplePath (source)), makeLibraryPath (file.getFullPathName()));
            return;
        }
    }
}

} // namespace fennik
