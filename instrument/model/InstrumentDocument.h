#pragma once

#include "instrument/model/MasterDocument.h"
#include "instrument/model/ParameterIndices.h"

namespace fennik
{

/** An instrument: its own values, the slots that the host automates, four buses and one or more sounds. */
class InstrumentDocument : public MasterDocument
{
public:
    static constexpr int numBuses = 4;

    /** Far more than anybody layers. Each takes time and memory, and a file may claim any number. */
    static constexpr int mostSounds = 256;

    /** Empty, for reading into. */
    InstrumentDocument();

    void setName (const juce::String& text) { setStringValueNoUndo (InstrumentParameter::name, text); }
    juce::String getName() const { return getStringValueNoUndo (InstrumentParameter::name); }

    /** Slots for the host's automation, four buses and a sound, where there are none. */
    void addMissingChildren();

    /** A macro rests at 0, or in the middle when it goes both ways. */
    float getDefaultValue (GlobalParameterId) override;
    juce::String getValueText (GlobalParameterId, float normalised) override;
    Ptr createChildDocument (BaseDocument* parent, int type, int part) override;
    bool convertFromOlderVersion (juce::String& report) override;

    /** A tree "meta" with the properties author, category, style, character and comment of an instrument file; invalid when
        it is none. As a rule this reads no more than the beginning of the file.
    */
    static juce::ValueTree readMetadata (juce::InputStream&);

protected:
    void readState (XmlReader&) override;
    void writeProperties (XmlWriter&) const override;

private:
    bool isBipolarMacro (int index) const;
};

/** A new instrument as the musician meets it: four buses and one sound. */
class FennikInstrumentDocument : public InstrumentDocument
{
public:
    FennikInstrumentDocument();
};

} // namespace fennik
