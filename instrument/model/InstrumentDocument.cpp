/*
 * Keeps an instrument's tree complete and up to date, and gives macros and the sound selection
 * their own texts. After the base class has read a document, readState trims and fills up the
 * children and then converts them, which hands each sound to updateSound. createChildDocument
 * decides which documents the tree may have, for files as well as for addMissingChildren.
 * writeProperties puts some texts into the document's own element, where readMetadata can find
 * them without reading the rest; both go through the table `properties`, so that their keys agree.
 */
#include "instrument/model/InstrumentDocument.h"

#include "instrument/model/BusDocument.h"
#include "instrument/model/OlderSounds.h"
#include "instrument/model/SoundDocument.h"
#include "instrument/model/XmlWriter.h"
#include "platform/files/XmlReader.h"

namespace fennik
{

namespace
{

struct Property
{
    const char* key;
    int index;
};

/** The texts that stand in the document's own element, too. */
constexpr Property properties[] = { { "author", InstrumentParameter::author },
                                    { "category", InstrumentParameter::category },
                                    { "style", InstrumentParameter::style },
                                    { "character", InstrumentParameter::character },
                                    { "comment", InstrumentParameter::comment } };

constexpr bool isMacro (int index) noexcept
{
    return index >= SoundParameter::macro (0) && index < SoundParameter::macro (numMacros);
}

} // namespace

InstrumentDocument::InstrumentDocument() : MasterDocument (DocumentType::instrument) {}

FennikInstrumentDocument::FennikInstrumentDocument()
{
    addMissingChildren();
    setName ("Default Instrument");
}

void InstrumentDocument::addMissingChildren()
{
    const auto addUpTo = [this] (int type, int count)
    {
        // Part -1 appends. The loop ends only if each call adds a child, so no count may be above
        // mostSounds, from where on createChildDocument gives null.
        while (getNumChildrenOfType (type) < count)
            createChild (type, -1, false);
    };

    addUpTo (DocumentType::automation, 1);
    addUpTo (DocumentType::bus, numBuses);
    addUpTo (DocumentType::sound, 1);
}

BaseDocument::Ptr InstrumentDocument::createChildDocument (BaseDocument* parent, int type, int part)
{
    // A file may name documents anywhere.
    if (parent != this || getNumChildrenOfType (type) >= mostSounds)
        return {};

    switch (type)
    {
        case DocumentType::automation:
        {
            const Ptr automation (new BaseDocument (parent, type, part));
            // Files don't hold this document; addMissingChildren makes one when there is none
            // after reading.
            automation->setIncludedInState (false);
            return automation;
        }
        case DocumentType::bus:
            return new BusDocument (parent, part);
        case DocumentType::sound:
            return new SoundDocument (parent, part);
        default:
            return {};
    }
}

//==============================================================================
bool InstrumentDocument::isBipolarMacro (int index) const
{
    return getValueNoUndo (SoundParameter::macroPolarity (index - SoundParameter::macro (0))) >= 0.5f;
}

float InstrumentDocument::getDefaultValue (GlobalParameterId id)
{
    const auto location = getParameterLocation (id);

    // 0.5 is the centre of a bipolar macro, which getValueText shows as 0. The type is checked
    // first, as an index means something only within its type.
    if (location.type == DocumentType::instrument && isMacro (location.index))
        return isBipolarMacro (location.index) ? 0.5f : 0.0f;

    return MasterDocument::getDefaultValue (id);
}

juce::String InstrumentDocument::getValueText (GlobalParameterId id, float normalised)
{
    const auto location = getParameterLocation (id);

    if (location.type == DocumentType::instrument)
    {
        // A normalised 0.75 reads 50 for a bipolar macro, on a scale from -100 to 100, and 75.0
        // for any other.
        if (isMacro (location.index))
            return isBipolarMacro (location.index) ? juce::String (juce::roundToInt (normalised * 200.0f - 100.0f))
                                                   : juce::String (normalised * 100.0f, 1);

        if (location.index == InstrumentParameter::soundSelect)
        {
            const auto* sound = findChild (DocumentType::sound, (int) getDescriptor (id).toPlainValue (normalised));
            return sound != nullptr ? sound->getStringValueNoUndo (SoundParameter::name) : juce::String();
        }
    }

    return MasterDocument::getValueText (id, normalised);
}

//==============================================================================
void InstrumentDocument::readState (XmlReader& xml)
{
    MasterDocument::readState (xml);

    // Parts count from 0, so numBuses is the first one too many. Renumbering moves the next bus
    // down to this part, until none is left over.
    while (getNumChildrenOfType (DocumentType::bus) > numBuses)
        removeChild (DocumentType::bus, numBuses, true);

    // Comes before the conversion, so that a file without sounds has one by then.
    addMissingChildren();

    juce::String report;
    convertFromOlderVersion (report);
}

bool InstrumentDocument::convertFromOlderVersion (juce::String& report)
{
    constexpr int lfo1Macro = 30, lfo2Macro = 31;

    // The report starts with the name, so it is filled in first. This alone doesn't count as a
    // conversion: the result stays false.
    if (getName().isEmpty())
        setName ("Untitled Instrument");

    juce::String changes;
    // The old version has to be read here, as it is overwritten further down. These lines reach
    // `report` only if a sound was converted.
    changes << getName() << "\n"
            << "Converted from Sound Format " << getPlainValueAsInt (getParameterId (SoundParameter::version)) << " to "
            << AurikParameterManager::formatVersion << "\n";

    bool converted = false, hadLfoMacros = false;

    for (int i = 0; i < getNumChildren(); ++i)
    {
        if (auto* sound = dynamic_cast<SoundDocument*> (getChild (i)))
        {
            // The first sounds of older instruments took the depth of two LFOs from the last macros, which were called so.
            constexpr int lastFormatWithLfoMacros = 4;
            hadLfoMacros |= sound->getPlainValueAsInt (SoundParameter::version) <= lastFormatWithLfoMacros;

            // Only the sound that the selector names takes the macro's value. With lfo1Select at
            // 2, sound 2 gets the value of macro 30 and every other sound 1.0.
            const auto depthFrom = [&] (int selector, int macro)
            {
                return getPlainValueAsInt (getParameterId (selector)) == sound->getPart()
                           ? getPlainValue (getParameterId (SoundParameter::macro (macro)))
                           : 1.0f;
            };

            // `|=` calls updateSound for every sound; with a short-circuiting `||` those after the
            // first converted one would be skipped.
            converted |= updateSound (*sound,
                                      { depthFrom (InstrumentParameter::lfo1Select, lfo1Macro),
                                        depthFrom (InstrumentParameter::lfo2Select, lfo2Macro) },
                                      changes);
        }
    }

    if (hadLfoMacros)
        for (int macro : { lfo1Macro, lfo2Macro })
            setStringValueNoUndo (SoundParameter::macroName (macro), {});

    if (converted)
    {
        // setValueNoUndo takes an index of this document, but getDefaultValue takes an id here,
        // hence the detour through getParameterId.
        for (int current : { (int) SoundParameter::version, (int) InstrumentParameter::version })
            setValueNoUndo (current, getDefaultValue (getParameterId (current)));

        report << changes << "----------------\n\n";
    }

    return converted;
}

//==============================================================================
void InstrumentDocument::writeProperties (XmlWriter& xml) const
{
    for (const auto& property : properties)
        xml.addAttribute (property.key, getStringValueNoUndo (property.index));
}

juce::ValueTree InstrumentDocument::readMetadata (juce::InputStream& stream)
{
    constexpr size_t firstChunk = 4096, longestStart = 1 << 20;

    const auto begin = stream.getPosition();
    juce::MemoryBlock data;
    juce::ValueTree metadata ("meta");

    // Twice as much each time, as all of it is looked at anew
    while (stream.readIntoMemoryBlock (data, (ssize_t) std::max (firstChunk, data.getSize())) > 0 && data.getSize() <= longestStart)
    {
        const std::string_view text (static_cast<const char*> (data.getData()), data.getSize());

        // npos is greater than 3, too, so data without an XML declaration in the first chunk also
        // ends here, with an invalid tree.
        if (text.find ("<?xml") > 3) // a byte order mark may come first
            return {};

        XmlReader xml (text);

        // No start tag yet, so the loop appends more: the block grows from 4096 bytes to 8192,
        // then 16384, until it exceeds longestStart.
        if (xml.next() != XmlReader::Event::start)
            continue;

        if (AurikParameterManager::findDocumentType (xml.getName()) != DocumentType::instrument)
            return {};

        for (const auto& property : properties)
            if (xml.hasAttribute (property.key))
                metadata.setProperty (property.key, xml.getText (property.key), nullptr);

        if (metadata.getNumProperties() > 0)
            return metadata;

        break;
    }

    // The element's start gave none of the texts, so the whole document is read from where the
    // stream stood at first. This way sets every key, also for empty texts, while the short way
    // sets only those that are present.
    InstrumentDocument whole;

    if (! stream.setPosition (begin) || ! whole.readFromStream (stream))
        return {};

    for (const auto& property : properties)
        metadata.setProperty (property.key, whole.getStringValueNoUndo (property.index), nullptr);

    return metadata;
}

} // namespace fennik
