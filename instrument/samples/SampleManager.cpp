#include "SampleManager.h"

#include "SampleContainer.h"
#include "SampleFileCheck.h"

#include <cmath>
#include <filesystem>

namespace fennik
{

static constexpr int mostChannels = 2; // nothing plays more

std::unique_ptr<juce::InputStream> openSampleFile (const juce::File& file)
{
    std::error_code error;

    // Reading a pipe or a device would wait for ever.
    if (! std::filesystem::is_regular_file (file.getFullPathName().toStdString(), error))
        return nullptr;

    auto stream = file.hasFileExtension (SampleContainer::extension) ? SampleContainer::open (file) : std::make_unique<juce::FileInputStream> (file);

    if (stream->failedToOpen())
        return nullptr;

    return std::make_unique<juce::BufferedInputStream> (stream.release(), 1 << 16, true);
}

bool decodeWords (juce::InputStream& stream, juce::int64 byteOffset, float* samples, size_t numSamples)
{
    std::vector<juce::int16> words (numSamples);

    if (! stream.setPosition (byteOffset))
        return false;

    const auto numWords = stream.read (words.data(), words.size() * sizeof (juce::int16)) / (ssize_t) sizeof (juce::int16);

    for (ssize_t i = 0; i < numWords; ++i)
        samples[i] = (float) (juce::int16) juce::ByteOrder::swapIfBigEndian ((juce::uint16) words[(size_t) i]) / 32768.0f;

    return true;
}

namespace
{

/** The same file gets another key once it was changed. */
juce::String getCacheKey (const juce::File& file, std::initializer_list<juce::int64> places)
{
    auto key = file.getFullPathName() + "|" + juce::String (file.getSize()) + "|" + juce::String (file.getLastModificationTime().toMilliseconds());

    for (auto place : places)
        key << "|" << place;

    return key;
}

void removeBadNumbers (float* samples, juce::int64 num)
{
    for (juce::int64 i = 0; i < num; ++i)
        if (! std::isfinite (samples[i]))
            samples[i] = 0.0f;
}

/** A header may promise more than the file holds. */
juce::int64 getNumFrames (const juce::AudioFormatReader& reader, juce::int64 numBytes)
{
    constexpr juce::int64 mostFramesPerCompressedByte = 4096;
    const auto bitsPerFrame = (juce::int64) (reader.bitsPerSample * reader.numChannels);
    const auto isCompressed = reader.getFormatName().startsWith ("Ogg");
    const auto most = isCompressed ? numBytes * mostFramesPerCompressedByte : bitsPerFrame > 0 ? 8 * numBytes / bitsPerFrame : 0;
    return juce::jlimit ((juce::int64) 0, most, reader.lengthInSamples);
}

std::unique_ptr<SampleData> readAudio (juce::AudioFormatReader& reader, juce::int64 numFrames)
{
    constexpr juce::int64 framesAtOnce = 1 << 16;
    const auto numChannels = std::min ((int) reader.numChannels, mostChannels);
    auto data = std::make_unique<SampleData> (numChannels, numFrames);

    for (juce::int64 position = 0; position < numFrames; position += framesAtOnce)
    {
        float* channels[mostChannels] {};

        for (int i = 0; i < numChannels; ++i)
            channels[i] = data->getWritePointer (i) + position;

        if (! reader.read (channels, numChannels, position, (int) std::min (framesAtOnce, numFrames - position)))
            return nullptr;
    }

    for (int i = 0; i < numChannels; ++i)
        removeBadNumbers (data->getWritePointer (i), numFrames);

    return data;
}

/** What a sample file says of its pitch and loops. */
class MetaData
{
public:
    explicit MetaData (const juce::AudioFormatReader& reader) : values (reader.metadataValues), format (reader.getFormatName()) {}

    void applyTo (Sample& sample) const
    {
        if (format.startsWith ("WAV"))
            applyWav (sample);
        else if (format.startsWith ("AIFF"))
            applyAiff (sample);

        const auto length = (double) sample.getLengthInSamples();

        for (auto& loop : sample.loops)
            if (loop.start >= loop.end || loop.end > length)
                loop = {};
    }

private:
    enum LoopType
    {
        forwardInWav = 0,
        alternatingInWav = 1,
        noneInAiff = 0
    };

    juce::int64 number (const juce::String& name, juce::int64 missing = 0) const
    {
        const auto text = values[name];
        return text.isEmpty() ? missing : text.getLargeIntValue();
    }

    /** Detune counts in 127ths of a semitone. */
    float getRootNote (double fraction) const
    {
        const auto note = (juce::int32) number ("MidiUnityNote", -1);
        return note < 0 ? Sample::unknownNote : (float) (note + fraction + (double) number ("Detune") / 127.0);
    }

    void applyWav (Sample& sample) const
    {
        constexpr auto wholeNote = 4294967296.0;
        sample.rootNote = getRootNote ((double) (juce::uint32) number ("MidiPitchFraction") / wholeNote);

        for (int i = 0; i < (int) std::min (number ("NumSampleLoops"), (juce::int64) 64); ++i)
        {
            const auto prefix = "Loop" + juce::String (i);
            const auto type = number (prefix + "Type", -1);

            // The file names the last frame that is played.
            const auto end = (double) (juce::uint32) number (prefix + "End") + 1.0 + (double) (juce::uint32) number (prefix + "Fraction") / wholeNote;
            const SampleLoop loop { type == forwardInWav || type == alternatingInWav, (int) number (prefix + "PlayCount"),
                                    (double) (juce::uint32) number (prefix + "Start"), end };

            const auto place = number (prefix + "Identifier");
            const auto isPlaceThere = place >= 0 && place < (juce::int64) sample.loops.size();
            sample.loops.insert (isPlaceThere ? sample.loops.begin() + place : sample.loops.end(), loop);
        }
    }

    void applyAiff (Sample& sample) const
    {
        sample.rootNote = getRootNote (0.0);

        for (const auto* prefix : { "Loop0", "Loop1" })
        {
            const auto start = findCue (number (prefix + juce::String ("StartIdentifier"), 1));
            const auto end = findCue (number (prefix + juce::String ("EndIdentifier"), 1));
            sample.loops.push_back ({ number (prefix + juce::String ("Type")) != noneInAiff, 0, start, end });
        }
    }

    double findCue (juce::int64 identifier) const
    {
        for (int i = 0; i < (int) number ("NumCuePoints"); ++i)
            if (const auto cue = "Cue" + juce::String (i); number (cue + "Identifier", -1) == identifier)
                return (double) (juce::uint32) number (cue + "Offset");

        return 0.0;
    }

    const juce::StringPairArray& values;
    const juce::String format;
};

} // namespace

SampleManager::SampleManager()
{
    formats.registerFormat (new juce::WavAudioFormat(), true);
    formats.registerFormat (new juce::AiffAudioFormat(), false);
}

juce::String SampleManager::getPatternList() const
{
    return formats.getWildcardForAllFormats() + ";*." + SampleContainer::extension;
}

Ostrake::Reference<Sample> SampleManager::loadSample (const juce::File& file, LoadError& error)
{
    return readImage (file, 0, error);
}

Ostrake::Reference<Sample> SampleManager::loadSampleFromSet (const juce::File& set, const Zone& zone, LoadError& error)
{
    return zone.source == Zone::Source::wordsInSet ? readWords (set, zone, error) : readImage (set, zone.byteOffset, error);
}

Ostrake::Reference<Sample> SampleManager::readImage (const juce::File& file, juce::int64 byteOffset, LoadError& error)
{
    auto stream = openSampleFile (file);

    if (stream == nullptr)
    {
        error = LoadError::notFound;
        return {};
    }

    error = LoadError::notReadable;

    if (byteOffset > 0)
        stream = std::make_unique<juce::SubregionStream> (stream.release(), byteOffset, -1, true);

    const auto numBytes = findSoundPart (*stream);

    if (numBytes == 0)
        return {};

    const std::unique_ptr<juce::AudioFormatReader> reader (
        formats.createReaderFor (std::make_unique<juce::SubregionStream> (stream.release(), 0, numBytes, true)));

    if (reader == nullptr || reader->numChannels == 0 || ! (reader->sampleRate > 0.0))
        return {};

    const auto numFrames = getNumFrames (*reader, numBytes);

    if (numFrames == 0)
        return {};

    auto data = findOrReadSampleData (getCacheKey (file, { byteOffset }), [&] { return readAudio (*reader, numFrames); });

    if (data == nullptr)
        return {};

    Ostrake::Reference<Sample> sample (new Sample (file.getFullPathName(), std::move (data)));
    sample->sampleRate = (float) reader->sampleRate;
    MetaData (*reader).applyTo (*sample);
    error = LoadError::none;
    return sample;
}

Ostrake::Reference<Sample> SampleManager::readWords (const juce::File& set, const Zone& zone, LoadError& error)
{
    const auto read = [&]() -> std::unique_ptr<SampleData>
    {
        const auto stream = openSampleFile (set);

        if (stream == nullptr)
            return nullptr;

        const auto offsets = zone.rightByteOffset.has_value() ? std::vector<juce::int64> { zone.byteOffset, *zone.rightByteOffset }
                                                              : std::vector<juce::int64> { zone.byteOffset };
        const auto numFrames = std::min (zone.byteCount, stream->getTotalLength()) / 2;
        auto data = std::make_unique<SampleData> ((int) offsets.size(), numFrames);

        for (size_t i = 0; i < offsets.size(); ++i)
            if (! decodeWords (*stream, offsets[i], data->getWritePointer ((int) i), (size_t) numFrames))
                return nullptr;

        return data;
    };

    auto data = findOrReadSampleData (getCacheKey (set, { zone.byteOffset, zone.byteCount, zone.rightByteOffset.value_or (-1) }), read);
    error = data != nullptr ? LoadError::none : LoadError::notReadable;

    if (data == nullptr)
        return {};

    Ostrake::Reference<Sample> sample (new Sample (set.getFullPathName(), std::move (data)));
    sample->sampleRate = zone.sampleRate;
    return sample;
}

} // namespace fennik
