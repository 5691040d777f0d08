#pragma once

#include "instrument/shell/ProgramLoadTask.h"
#include "platform/desktop/FileDialog.h"

namespace fennik
{

class AurikController;

/** What the user loads and saves: the dialogs, and what follows from them. */
class FileCommands
{
public:
    explicit FileCommands (AurikController&);
    ~FileCommands();

    void loadSound();

    /** The file's path goes into this text parameter of a sound. */
    void loadArpPattern (int part, int index);

    /** Reads a MIDI file into the arpeggiator of a sound. */
    void useArpPattern (const juce::File&, int part);

    /** Asks for a file for the whole instrument, or for one of its sounds. */
    void saveDocument (int type, int part);

    /** Asks for another folder for a location of the library. */
    void chooseFolder (const char* title, const char* location, std::function<void (const juce::File&)> use);

    /** A name without an ending gets the usual one, as the library shows no other files. False, and the file is what it was, when
        it can't be written. */
    bool saveDocumentTo (const juce::File&, int type, int part);

    /** Loads an instrument, a sound, a bus or a sample in the background. While one loads, others are not begun. */
    void loadProgram (const juce::File&);

    /** For an instrument that comes from elsewhere meanwhile: what the user chose before must not replace it. */
    void cancelLoading()
    {
        programLoadTask = nullptr;
        loadedInstrument = juce::File();
    }

    /** The loaded instrument gets the tags of its file. */
    void takeTags (const juce::File&);

    void rememberFile (const juce::File& file) { rememberedFile = file; }
    bool isLoading() const { return programLoadTask != nullptr; }
    const juce::File& getRememberedFile() const { return rememberedFile; }

private:
    /** While a dialog is open, sounds may go, and others take their numbers. */
    juce::WeakReference<BaseDocument> findDocument (int type, int part) const;
    bool isInUse (BaseDocument*) const;

    void apply (const juce::File&, const LoadedProgram&);
    void useSample (const juce::File&);

    AurikController& controller;
    juce::File instrumentFolder, soundFolder; ///< where the user saved last
    juce::File arpPatternFile, rememberedFile, loadedInstrument;
    std::unique_ptr<corvane::FileDialog> dialog;
    std::unique_ptr<ProgramLoadTask> programLoadTask;
};

} // namespace fennik
