#pragma once

#include "instrument/model/MasterDocument.h"

namespace fennik
{

/** An instrument: its own values, the slots that the host automates, four buses and one or more sounds. */
class InstrumentDocument : public MasterDocument
{
public:
    /** Indices of the instrument's own parameters that the program knows by name. */
    enum Parameter : int
    {
        soundVersion = 0,
        firstMacroPolarity = 2268,
        firstMacro = 2300,
        firstMacroName = 2332,
        version = 2635,
        soundSelect = 2648,
        lfo1Select = 2651,
        lfo2Select = 2652,
        name = 2660,
        author = 2661,
        category = 2662,
        style = 2663,
        character = 2664,
        comment = 2665
    };

    static constexpr int numMacros = 32, numBuses = 4;

    /** Empty, for reading into. */
    InstrumentDocument();

    void setName (const juce::String& text) { setStringValueNoUndo (name, text); }
    juce::String getName() const { return getStringValueNoUndo (name); }

    /** A macro rests at 0, or in the middle when it goes both ways. */
    float getDefaultValue (GlobalParameterId) override;
    juce::String getValueText (GlobalParameterId, float normalised) override;
    Ptr createChildDocument (BaseDocument* parent, int type, int part) override;
    bool convertFromOlderVersion (juce::String& report) override;

    /** A tree "meta" with the properties author, category, style, character and comment of an instrument file. It reads no
        more of the file than it needs. Invalid when this is no instrument.
    */
    static juce::ValueTree readMetadata (juce::InputStream&);
};

/** A new instrument as the musician meets it: four buses and one sound. */
class FennikInstrumentDocument : public InstrumentDocument
{
public:
    FennikInstrumentDocument();
};

} // namespace fennik
