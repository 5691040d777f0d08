#pragma once

#include "instrument/presets/PresetLibrary.h"
#include "instrument/shell/Controller.h"
#include "instrument/shell/FileCommands.h"

#include <map>

namespace fennik
{

/** Carries every value between the window, the documents, the engine and the host, and does what command parameters ask for. */
class AurikController : public Controller
{
public:
    explicit AurikController (AudioProcessor2&);
    ~AurikController() override;

    //==============================================================================
    // The user's changes. They can be undone, a gesture at a time.

    void beginParameterGesture (GlobalParameterId) override;
    void endParameterGesture (GlobalParameterId) override;

    /** For a window that closes while the user holds something in it. */
    void endAllGestures();

    void setParameterValue (GlobalParameterId, float normalised) override;
    void setParameterString (GlobalParameterId, const juce::String& text) override;

    //==============================================================================
    void rememberPresetFile (const juce::File& file) override { files.rememberFile (file); }
    void loadProgram (const juce::File& file) override { files.loadProgram (file); }
    void presetTagsChanged (const juce::File& file) override { files.takeTags (file); }

    FileCommands& getFileCommands() { return files; }
    PresetLibrary& getPresetLibrary() { return **presetLibrary; }

    //==============================================================================
    /** A value that the engine has changed by itself, or on the host's behalf. */
    void engineValueChanged (GlobalParameterId, float normalised);

private:
    class UserChange;

    void valueChanged (BaseDocument&, int type, int part, int index, float normalised) override;

    bool isWorkOnProject (GlobalParameterId) const;
    void tellHostOfWork();

    void write (GlobalParameterId, float normalised);
    void runCommand (const ParameterLocation&, float normalised);
    void runGlobalCommand (int index, float normalised);
    bool runAssignmentCommand (const ParameterLocation&, float normalised);
    void runSoundCommand (int part, int index, float normalised);
    void fillAssignment (const ParameterLocation& source);
    bool chooseSamplePreset (GlobalParameterId, float normalised);
    void followSamplePath (int part, int source, const juce::String& path);
    bool hasEffectSettings (int part, int slot) const;

    void addSound();
    void duplicateSound();
    void removeSound();
    void useSampleFolder (const char* location, int pathIndex);
    void showFacts();

    // Needs the library's folders, which the constructor makes known. Lives from the first instance to the last.
    std::optional<juce::SharedResourcePointer<PresetLibrary>> presetLibrary;
    FileCommands files { *this };
    std::map<GlobalParameterId, int> gestures; ///< under way, and the host's slots that they move
    int changeDepth = 0;
    bool hasWorked = false; ///< on the project, without the host knowing it

    // What the user last set for each kind of effect comes back when a slot is given that kind.
    static constexpr int numEffectParameters = 30;
    std::array<std::array<float, numEffectParameters>, EffectKind::count> effectParameterMemory {};
};

} // namespace fennik
