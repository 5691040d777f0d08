#pragma once

#include "instrument/guibuilder/InstrumentControls.h"
#include "instrument/model/InstrumentDocument.h"
#include "instrument/model/PreferencesDocument.h"
#include "instrument/model/SoundSourceDocument.h"
#include "instrument/shell/AssignmentMode.h"
#include "instrument/shell/SamplePresets.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace fennik
{

class AudioProcessor2;

/** Owns the instrument's documents and answers for every parameter: what it is called, what it is worth, which document holds
    it. An id may stand for another parameter: one of the selected sound's, or the one that an automation slot drives.

    Everything here belongs to the message thread.
*/
class Controller : public InstrumentControls, protected BaseDocument::Listener
{
public:
    /** The window. It hears of everything that its widgets show. */
    class Listener
    {
    public:
        virtual ~Listener() = default;

        virtual void parameterChanged (GlobalParameterId, float normalised) = 0;

        /** Another instrument, sound or bus is there: all values may have changed. */
        virtual void refreshAllComponents() = 0;

        /** Something that the user asked for has failed. */
        virtual void showMessage (const juce::String& title, const juce::String& text) {}

        /** The newest samples of a signal that the engine shows. */
        virtual void pushScopeData (GlobalParameterId, const float* samples, int numSamples) {}
    };

    explicit Controller (AudioProcessor2&);
    ~Controller() override;

    bool hasListeners() const { return ! listeners.isEmpty(); }
    void addListener (Listener* listener) { listeners.add (listener); }
    void removeListener (Listener* listener) { listeners.remove (listener); }

    InstrumentDocument& getCurrentDocument() const noexcept { return *currentDocument; }
    PreferencesDocument& getPreferencesDocument() const noexcept { return *preferencesDocument; }

    //==============================================================================
    // The instrument as a whole

    void getStateInformation (juce::MemoryBlock& destination) { getStateOf (*currentDocument, destination); }

    /** For a project or a file: with all that host and engine have set up to now. */
    void getStateOf (BaseDocument&, juce::MemoryBlock& destination);

    /** Writes what the host has set and the engine has not reported yet. */
    void takeHostValues();

    /** False, and nothing has changed, when this is no instrument. */
    bool setStateInformation (const void* data, size_t size);

    /** The engine goes on with it as soon as it is ready. The source is the file that it was read from, if there is one. */
    void useInstrument (juce::ReferenceCountedObjectPtr<InstrumentDocument>, const juce::File& source = {});

    /** Appends a sound, or puts a bus in place of the selected one. */
    void insertDocument (BaseDocument::Ptr);

    /** "Default" from the public or else the private instruments; without one a new instrument. */
    void loadDefaultInstrument();

    /** Can't be undone. */
    void renameInstrument (const juce::String&);

    ProductInfo getProductInfo() const override;
    juce::MidiKeyboardState& getKeyboardState() override;

    void refreshEditor();
    void refreshHost();
    void refreshEditorAndHost();

    void sendScopeData (GlobalParameterId, const float* samples, int numSamples);

    void showMessage (const juce::String& title, const juce::String& text);

    /** For the window alone: a value that no document holds, and a text that is none of the user's doing. */
    void showValue (GlobalParameterId, float normalised);
    void showText (GlobalParameterId, const juce::String&);

    //==============================================================================
    // Addresses

    MasterDocument& getDocumentForParameter (GlobalParameterId) const;

    /** The instance of sounds or buses that the window shows. */
    int getSelectedPart (int type) const;

    /** The parameter of the selected instance, for an id that stands for it; any other id as it is. */
    GlobalParameterId resolveSelectionPlaceholder (GlobalParameterId) const;

    /** The id that stands for the selected instance's parameter, for that of any instance; any other id as it is. */
    static GlobalParameterId toSelectionPlaceholder (GlobalParameterId);

    /** The parameter that an automation slot drives now. */
    GlobalParameterId getAutomatedParameter (int slot) const;

    /** The slot that drives a parameter now, or noParameter. */
    int getAutomationSlotFor (GlobalParameterId) const;

    //==============================================================================
    // Ranges and texts

    int getParameterNumSteps (int id) const override;
    int getParameterNumWholeSteps (int id) const override;
    float getParameterDefaultValue (int id) const override;
    juce::String getParameterUnit (int id) const override;
    juce::String getParameterText (int id, float value) const override;
    float getParameterValueFromText (int id, const juce::String& text) const override;

    juce::String getParameterDisplayText (GlobalParameterId, float value) const override;

    //==============================================================================
    // Values

    float normalisedToPlain (int id, float value) const override;
    float plainToNormalised (int id, float plainValue) const override;
    float getParameterValue (GlobalParameterId) const override;
    float getPlainParameterValue (int id) const override;
    int getIntegerParameterValue (GlobalParameterId) const;
    juce::String getParameterString (GlobalParameterId) const override;
    bool getControlMode() const override;

protected:
    /** Tells the user when there is none. */
    bool hasRoomForSound();

    /** The sample among whose presets a menu chooses; noParameter for any other id. */
    static GlobalParameterId getSamplePathOfPreset (GlobalParameterId menu);

    /** For values that are not the user's doing. */
    void writeWithoutUndo (GlobalParameterId, float normalised);

    void documentChanged (BaseDocument&) override;
    void valueChanged (BaseDocument&, int type, int part, int index, float normalised) override;

    AudioProcessor2& processor;
    AssignmentMode assignmentMode { *this };
    mutable SamplePresets samplePresets;

private:
    GlobalParameterId resolveForReading (GlobalParameterId) const;
    const ParameterDescriptor& getDescriptor (GlobalParameterId) const;
    juce::String getAssignmentText (int assignment) const;
    float findDestination (GlobalParameterId, const juce::String& name) const;
    juce::String getSlotName (int slot) const;
    void updateHostView();

    juce::ListenerList<Listener> listeners;
    juce::ReferenceCountedObjectPtr<InstrumentDocument> currentDocument;
    const juce::ReferenceCountedObjectPtr<PreferencesDocument> preferencesDocument;
    const juce::ReferenceCountedObjectPtr<SoundSourceDocument> soundSourceDocument;
};

} // namespace fennik
