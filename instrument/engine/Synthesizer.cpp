/*
 * Renders a block by cutting it into stretches between events, and lends voices to the sounds. For
 * a stretch, the voices of each sound are split into groups that threads render into buffers of
 * their own; the groups are then added to the mixes of their sounds, which go to the output at the
 * end of the block. A voice wanders from the supply to the free list, on to the active list when a
 * note needs it, and back to the free list when it has finished. Between notes, free voices
 * rehearse the settings of a sound they may soon play.
 */
#include "instrument/engine/Synthesizer.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <utility>

namespace fennik
{

namespace
{

// Something to point at when there are no sounds, so that the loops need no check for null.
const Synthesizer::Sounds noSounds;

constexpr float fadeSeconds = 0.01f;

/** A free voice rehearses so often, in samples. */
constexpr std::size_t samplesBetweenRehearsals = 256, rehearsalsBetweenRequests = 8;

constexpr int keysOfLargestChord = 10;

} // namespace

Synthesizer::Synthesizer() : sounds (&noSounds)
{
    pool.offer (std::make_unique<MixerThreadPool> (0));
    setNumOutputChannels (2);
}

Synthesizer::~Synthesizer() = default;

void Synthesizer::addVoice (std::unique_ptr<Voice> voice)
{
    voices.push_back (std::move (voice));
    // No list can hold more than all voices, and a group has at least one. With this room, moving
    // voices about while rendering allocates nothing.
    activeVoices.reserve (voices.size());
    freeVoices.reserve (voices.size());
    groups.reserve (voices.size());
}

void Synthesizer::setSounds (const Sounds* newSounds) noexcept
{
    sounds = newSounds != nullptr ? newSounds : &noSounds;
    updateSolo();

    // The entries may point to sounds of the old list. As unplayed voices without a sound they are
    // given out anew by rehearse().
    for (auto& free : freeVoices)
        free = { free.voice, nullptr, false };

    numRehearsals = 0;
}

void Synthesizer::prepare (std::size_t newBlockSize, float newSampleRate)
{
    endAllVoices();
    AudioObject::prepare (newBlockSize, newSampleRate);
    // Room for the worst case, in which each voice is a group by itself: 64 voices with 4 channels
    // and blocks of 512 take 131072 samples.
    groupSamples.calloc (voices.size() * Sound::numChannels * blockSize);
    farewell.setSize (2, (int) (fadeSeconds * sampleRate));
    // At its end, the farewell has nothing to play.
    farewellPosition = farewell.getNumSamples();

    supply.prepare (voices, sampleRate);
    freeVoices.clear();

    for (int i = 0; i < numFirstVoices; ++i)
        if (auto* voice = supply.takeOrMake())
            welcome (*voice);

    for (auto& sound : *sounds)
        sound->prepare (blockSize, sampleRate);
}

void Synthesizer::reset()
{
    endAllVoices();

    for (auto& sound : *sounds)
        sound->reset();
}

void Synthesizer::setFrequencyScale (float noteAInHz)
{
    // Kept for voices that are still in the supply; welcome() passes it on to them.
    tuning = noteAInHz;

    for (auto* voice : activeVoices)
        voice->setTuning (tuning);

    for (auto& free : freeVoices)
        free.voice->setTuning (tuning);
}

//==============================================================================
bool Synthesizer::renderBlock (float* const* out, std::size_t numSamples, MIDIBuffer& events)
{
    pool.take();

    while (auto* voice = supply.take())
        welcome (*voice);

    for (auto& sound : *sounds)
        sound->startBlock();

    MIDIMessage event;
    events.rewind();

    // With an event at 100 and sounds that can stay for 64 samples, this renders 64, then 36, then
    // handles the event at 100 and looks for the next one.
    for (std::size_t position = 0;;)
    {
        auto next = findNextEvent (events, position, numSamples, event);

        if (next.position > position)
        {
            const auto longest = beginStretch();
            next = findNextEvent (events, position, numSamples, event); // What has moved may bring it nearer.
            const auto length = std::min (next.position - position, longest);

            if (length > 0)
                renderStretch (position, length);

            position += length;

            // The stretch was cut short by a sound, so the event isn't due yet. When it is, or
            // when it has moved to this very position, control falls through to it.
            if (position < next.position)
                continue;
        }

        // Only reached without a host event waiting: those timed past the block are played at its
        // end, before this.
        if (next.isEndOfBlock)
            break;

        if (next.sound != nullptr)
        {
            // The host's event stays current, as moveToNext() isn't called, and is found again in
            // the next round.
            next.sound->playOwnEvent();
            continue;
        }

        std::array<std::uint8_t, 4> bytes;
        for (std::size_t i = 0; i < bytes.size(); ++i)
            bytes[i] = (std::uint8_t) event.getByte ((int) i);

        handleMidiMessage (0, bytes.data());
        events.moveToNext();
    }

    rehearse (numSamples);

    const auto isFading = addFarewell (out, numSamples);
    // Both results are worked out before they are combined below: a fading farewell must not keep
    // the sounds from emptying their mixes.
    const auto haveSounded = finishSounds (out, numSamples);
    blockStart = clock;
    return haveSounded || isFading;
}

void Synthesizer::renderStretch (std::size_t position, std::size_t numSamples)
{
    renderVoices (position, numSamples);
    // Moves after the voices have rendered, so during a stretch the clock shows its beginning.
    clock += (std::int64_t) numSamples;

    for (auto& sound : *sounds)
        sound->advanceClock (numSamples);
}

std::size_t Synthesizer::beginStretch()
{
    // Without sounds there is no limit, and the next event or the end of the block decides.
    auto longest = std::numeric_limits<std::size_t>::max();

    for (auto& sound : *sounds)
        longest = std::min (longest, sound->beginStretch());

    return longest;
}

bool Synthesizer::addFarewell (float* const* out, std::size_t numSamples)
{
    // A farewell of 480 samples in blocks of 256 gives 256, then 224, then 0, which reports
    // silence.
    const auto fading = std::min (farewell.getNumSamples() - farewellPosition, (int) numSamples);

    for (int channel = 0; channel < 2 && fading > 0; ++channel)
        juce::FloatVectorOperations::add (out[channel], farewell.getReadPointer (channel, farewellPosition), fading);

    farewellPosition += fading;
    return fading > 0;
}

bool Synthesizer::finishSounds (float* const* out, std::size_t numSamples)
{
    bool haveSounded = false;

    // The call stands on the right of |= and so is made for each sound, whatever the ones before
    // have answered.
    for (auto& sound : *sounds)
        haveSounded |= sound->finishBlock (out, numSamples);

    return haveSounded;
}

/** Of two events at the same time the host's comes first. What the host sends too late or too early is played all the same. */
Synthesizer::NextEvent Synthesizer::findNextEvent (const MIDIBuffer& events, std::size_t position, std::size_t numSamples, MIDIMessage& event)
{
    NextEvent next { numSamples, nullptr, true };

    // A late event moves to the current position and an early one to the end of the block, so
    // position never runs backwards.
    if (events.getCurrentEvent (event))
        next = { (std::size_t) std::clamp (event.time, (double) position, (double) numSamples), nullptr, false };

    // The sound answers in samples from now, hence the added position. A time of 100.7 becomes
    // sample 100. The strict comparison lets the host, or a sound earlier in the list, go first at
    // equal times, and leaves an event at the very end to the next block.
    for (auto& sound : *sounds)
        if (const auto time = (double) position + sound->getTimeOfOwnEvent(); time < (double) next.position)
            next = { (std::size_t) time, sound.get(), false };

    return next;
}

//==============================================================================
void Synthesizer::renderVoices (std::size_t position, std::size_t numSamples)
{
    groups.clear();

    for (auto& sound : *sounds)
    {
        const auto& playing = sound->getVoices();

        // 20 voices make groups of 8, 8 and 4.
        for (std::size_t first = 0; first < playing.size(); first += Sound::maxVoicesTogether)
        {
            // Points into the sound's own list of voices, which therefore must not change until
            // all groups have rendered.
            VoiceGroup group { sound.get(), &playing[first], std::min (Sound::maxVoicesTogether, (int) (playing.size() - first)), {}, 0.0 };

            // The size of the list is the index this group is about to get. Group 2, channel 1
            // with blocks of 512 starts at (2 * 4 + 1) * 512 = 4608.
            for (std::size_t channel = 0; channel < group.channels.size(); ++channel)
                group.channels[channel] = groupSamples + (groups.size() * Sound::numChannels + channel) * blockSize;

            groups.push_back (group);
        }
    }

    // Also keeps learnCost() from dividing by zero voices.
    if (groups.empty())
        return;

    const auto getTime = [] { return std::chrono::duration<double> (std::chrono::steady_clock::now().time_since_epoch()).count(); };

    // A task writes to its own group and buffers and nothing else that is shared, so no lock is
    // needed.
    pool.get()->run ((int) groups.size(), getNumHelpersNeeded(), [&] (int index)
    {
        auto& group = groups[(std::size_t) index];
        const auto start = getTime();

        // The sounds add to what they are given, and the buffers still hold the stretch before.
        for (auto* channel : group.channels)
            std::fill_n (channel, numSamples, 0.0f);

        group.sound->renderVoices (group.voices, group.numVoices, group.channels.data(), numSamples);
        group.seconds = getTime() - start;
    });

    // Done here by one thread and in a fixed order, as groups of the same sound share a mix.
    for (const auto& group : groups)
        group.sound->addToMix (group.channels.data(), position, numSamples);

    learnCost (numSamples);
    // Comes last: learnCost() has to count the voices that did render, and the groups point into
    // lists that shrink now.
    removeFinishedVoices();
}

/** A helper that other programs keep from its work makes the whole block late. So there are none as long as one thread has time
    enough, and then only as many as it takes to be done in half of the time. */
int Synthesizer::getNumHelpersNeeded() const noexcept
{
    // The share of one thread's time that all voices take. At 0.5 nobody helps; at 0.7 there is
    // one helper, at 1.5 there are three, which with the calling thread leaves 0.375 for each.
    const auto load = secondsPerSample * (double) activeVoices.size() * sampleRate;
    return load > 2.0 / 3.0 ? (int) (2.0 * load) : 0;
}

/** Follows slowly, and believes in no sudden rise: it is rather a thread that had to wait. */
void Synthesizer::learnCost (std::size_t numSamples) noexcept
{
    // The work of all groups added up, not the time that passed, so the number of helpers doesn't
    // lower it.
    double seconds = 0.0;

    for (const auto& group : groups)
        seconds += group.seconds;

    const auto latest = seconds / (double) (activeVoices.size() * numSamples);

    // The first measurement is taken as it is; from 0, the limit of twice the old value would let
    // nothing through.
    if (secondsPerSample == 0.0)
        secondsPerSample = latest;

    // A stretch of 256 samples counts for a sixteenth. If it seems ten times as costly as before,
    // it is taken as twice, and the estimate rises by a sixteenth.
    secondsPerSample += std::min (1.0, (double) numSamples / 4096.0) * (std::min (latest, 2.0 * secondsPerSample) - secondsPerSample);
}

/** In the order in which they ended: the next note may glide from the last of them, and goes on with what its voice has left. */
void Synthesizer::removeFinishedVoices()
{
    const auto endsEarlier = [] (const Voice* a, const Voice* b)
    { return a->isFinished() && (! b->isFinished() || a->getEndPosition() < b->getEndPosition()); };

    for (;;)
    {
        // Finished voices sort before the others, so an unfinished one here means that none is
        // left to remove.
        const auto next = std::min_element (activeVoices.begin(), activeVoices.end(), endsEarlier);

        if (next == activeVoices.end() || ! (*next)->isFinished())
            return;

        free (**next);
        activeVoices.erase (next);
    }
}

void Synthesizer::free (Voice& voice)
{
    // Asked for before the voice ends, and remembered so that findFreeVoice() can give the voice
    // back to the same sound.
    const auto* sound = voice.getSound();
    voice.end();
    freeVoices.push_back ({ &voice, sound, true });
}

void Synthesizer::endAllVoices()
{
    // free() leaves the active list alone, so it can be walked here and cleared afterwards.
    for (auto* voice : activeVoices)
        free (*voice);

    activeVoices.clear();

    for (auto& sound : *sounds)
        sound->forgetNotes();
}

// Renders the voices a little ahead into a buffer, fades that out and ends them at once. The next
// blocks play the buffer through addFarewell(), so whatever follows can start without waiting for
// the old notes.
void Synthesizer::fadeAway()
{
    farewell.clear();

    for (int position = 0; position < farewell.getNumSamples(); position += (int) blockSize)
    {
        // The buffers of groups and mixes hold no more than one block, so a longer farewell is
        // made in pieces.
        const auto numSamples = std::min ((std::size_t) (farewell.getNumSamples() - position), blockSize);
        float* const out[] { farewell.getWritePointer (0, position), farewell.getWritePointer (1, position) };
        renderVoices (0, numSamples);
        finishSounds (out, numSamples);
    }

    farewell.applyGainRamp (0, farewell.getNumSamples(), 1.0f, 0.0f);
    farewellPosition = 0;
    endAllVoices();
}

//==============================================================================
Voice& Synthesizer::allocateVoice (const Sound& sound)
{
    // Stolen voices don't count: they are on their way out and live on the spare ones.
    const auto numPlaying = std::count_if (activeVoices.begin(), activeVoices.end(), [] (auto* voice) { return ! voice->isStolen(); });

    if (numPlaying >= polyphony)
        findQuietestVoice (false)->steal();

    auto chosen = findFreeVoice (sound);

    if (chosen == freeVoices.rend())
    {
        if (auto* voice = supply.takeOrMake())
        {
            // Inserting makes chosen invalid. The new voice stands in front, which is the last
            // place seen from the back.
            welcome (*voice);
            chosen = std::prev (freeVoices.rend());
        }
        else
        {
            // Nothing new to be had, so a voice of another sound must do. If none is free either,
            // a stolen one is cut to make one.
            if (freeVoices.empty())
                cutStolenVoice();

            chosen = freeVoices.rbegin();
        }
    }

    auto* voice = chosen->voice;
    // base() of a reverse iterator is one past its element, hence the step back. The voice was
    // noted before, as erasing invalidates chosen.
    freeVoices.erase (std::prev (chosen.base()));
    activeVoices.push_back (voice);
    return *voice;
}

/** Oscillators go on where their last note has left them. So a sound gets its own voices back, the latest first, and then new ones, which
    are all alike: it makes no difference when they were supplied, and who has prepared them. Answers with the end when there are only
    those of other sounds. */
std::vector<Synthesizer::FreeVoice>::reverse_iterator Synthesizer::findFreeVoice (const Sound& sound)
{
    const auto findLast = [this] (auto&& suits) { return std::find_if (freeVoices.rbegin(), freeVoices.rend(), suits); };

    if (const auto own = findLast ([&] (auto& free) { return free.sound == &sound; }); own != freeVoices.rend())
        return own;

    // This may be one that has rehearsed for another sound but never played.
    return findLast ([] (auto& free) { return ! free.hasPlayed; });
}

void Synthesizer::cutStolenVoice()
{
    auto* victim = findQuietestVoice (true);
    // Taken out first, since free() only adds to the free list.
    activeVoices.erase (std::find (activeVoices.begin(), activeVoices.end(), victim));
    free (*victim);
}

/** New voices stand in front. */
void Synthesizer::welcome (Voice& voice)
{
    voice.setTuning (tuning);
    freeVoices.insert (freeVoices.begin(), { &voice, nullptr, false });
}

/** A voice's first note of a sound takes several times as long as the next ones, as the voice has all settings to learn. So the free
    ones learn them beforehand, in turn, and keep up with what changes. */
void Synthesizer::rehearse (std::size_t numSamples)
{
    // findSoundInNeed() needs at least one sound to choose from.
    if (sounds->empty())
        return;

    // A block of 1024 samples makes four steps, one of 100 still makes one. The counter runs on
    // over blocks, so the turn goes on where it stopped.
    for (std::size_t position = 0; position < numSamples; position += samplesBetweenRehearsals, ++numRehearsals)
    {
        if (numRehearsals % rehearsalsBetweenRequests == 0)
            askForVoices();

        if (freeVoices.empty())
            continue;

        // Goes round from the back, where allocateVoice() looks first: with 5 free voices, step 7
        // takes index 2.
        auto& next = freeVoices[freeVoices.size() - 1 - numRehearsals % freeVoices.size()];

        // From now on the voice counts for this sound, which makes the next one more likely to go
        // elsewhere.
        if (next.sound == nullptr)
            next.sound = findSoundInNeed();

        // Who has nothing to learn is left alone: the memory of a voice that rests is slow to reach.
        if (const auto settings = next.sound->getSettingsVersion(); std::exchange (next.knownSettings, settings) != settings)
            next.voice->rehearse (*next.sound);
    }
}

int Synthesizer::countFreeVoices (const Sound* sound) const
{
    return (int) std::count_if (freeVoices.begin(), freeVoices.end(), [sound] (auto& free) { return free.sound == sound; });
}

/** The one that could play the fewest keys with the free voices that are meant for it. */
const Sound* Synthesizer::findSoundInNeed() const
{
    // 12 free voices at a unison of 4 are enough for 3 keys, 5 without unison for 5, so the first
    // sound is in greater need.
    const auto countKeys = [this] (auto& sound) { return (float) countFreeVoices (sound.get()) / (float) sound->getUnisonCount(); };

    return std::min_element (sounds->begin(), sounds->end(), [&] (auto& a, auto& b) { return countKeys (a) < countKeys (b); })->get();
}

/** The next chord may be one for any sound, whose voices the others don't lend it. */
void Synthesizer::askForVoices()
{
    // How many more voices could play at all, whatever the chords ask for.
    const auto mostPossible = polyphony + numSpareVoices - (int) activeVoices.size();
    // Free voices without a sound will be given to one, so they are taken off in advance. The sum
    // may end at 0 or below when there are enough.
    auto numMissing = -countFreeVoices (nullptr);

    // With room for 52, a sound with a unison of 8 wants 52 rather than 80. If it has 12, it lacks
    // 40. The lower limit of 0 keeps one sound's surplus from hiding another's lack.
    for (auto& sound : *sounds)
        numMissing += std::max (0, std::min (keysOfLargestChord * sound->getUnisonCount(), mostPossible) - countFreeVoices (sound.get()));

    supply.askFor (numMissing);
}

Voice* Synthesizer::findQuietestVoice (bool stolen) const
{
    Voice* quietest = nullptr;

    for (auto* voice : activeVoices)
        if (voice->isStolen() == stolen && (quietest == nullptr || voice->getLevel() < quietest->getLevel()))
            quietest = voice;

    return quietest;
}

void Synthesizer::setPolyphony (int number)
{
    // The spare voices stay out of reach so that stolen ones can finish while new notes start.
    // There must be more voices than spare ones, or the range is crossed.
    polyphony = std::clamp (number, 1, getNumVoices() - numSpareVoices);
    int numPlaying = 0;

    // Voices join the list as they are allocated, so the earliest ones stay and those beyond the
    // limit are stolen.
    for (auto* voice : activeVoices)
        if (! voice->isStolen() && ++numPlaying > polyphony)
            voice->steal();
}

//==============================================================================
void Synthesizer::noteOn (std::int64_t source, int channel, int note, int retrigger, int tag, float pitchOffset, float velocity)
{
    // Windows are set in whole steps: a velocity of 0.5 is 63.5 and counts as 64. The sound that
    // plays still gets the exact value.
    const auto velocityByte = (int) std::lround (velocity * 127.0f);

    for (auto& sound : *sounds)
        sound->keyPressed (note);

    for (auto& sound : *sounds)
        if (sound->acceptsNote (note, velocityByte) && ! sound->takeNoteOn (channel, note, pitchOffset, velocityByte))
            sound->noteOn (source, channel, note, retrigger, tag, pitchOffset, velocity);
}

void Synthesizer::noteOff (std::int64_t source, int channel, int note, int tag, float releaseVelocity)
{
    for (auto& sound : *sounds)
        sound->keyReleased (note);

    // Unlike a note-on, this doesn't ask acceptsNote(): a sound that was muted or got another
    // window since must still let go of its notes.
    for (auto& sound : *sounds)
        if (! sound->takeNoteOff (note))
            sound->noteOff (source, channel, note, tag, releaseVelocity);
}

void Synthesizer::controllerChange (std::int64_t source, int channel, int controller, int value)
{
    // The channel mode messages All Sound Off and All Notes Off end here and don't reach the
    // sounds as controllers.
    if (controller == 120)
        return allSoundOff (channel);

    if (controller == 123)
        return allNotesOff (channel);

    for (auto& sound : *sounds)
        sound->controllerChange (source, channel, controller, value);
}

void Synthesizer::polyPressure (std::int64_t source, int channel, int note, int value)
{
    // Both numbers index the table directly, so everyChannel can't be used here.
    pressures[(std::size_t) channel][(std::size_t) note] = (std::uint8_t) value;

    for (auto& sound : *sounds)
        sound->polyPressure (source, channel, note, value);
}

void Synthesizer::pitchBend (std::int64_t source, int channel, int value)
{
    for (auto& sound : *sounds)
        sound->pitchBend (source, channel, value);
}

void Synthesizer::channelPressure (std::int64_t source, int channel, int value)
{
    for (auto& sound : *sounds)
        sound->channelPressure (source, channel, value);
}

void Synthesizer::allNotesOff (int channel)
{
    for (auto& sound : *sounds)
        sound->releaseAllNotes (channel);
}

void Synthesizer::allSoundOff (int channel)
{
    for (auto* voice : activeVoices)
        if (channel == Sound::everyChannel || voice->getNote().channel == channel)
            voice->steal();

    // Stealing alone would leave the keys in the lists of held notes, and a monophonic sound could
    // return to one.
    for (auto& sound : *sounds)
        sound->releaseAllNotes (channel);
}

//==============================================================================
void Synthesizer::setTempo (double beatsPerMinute)
{
    for (auto& sound : *sounds)
        sound->setTempo (beatsPerMinute);
}

void Synthesizer::updateSolo()
{
    // Has to be known before the loop, as a sound's gate also depends on whether another one is
    // solo.
    anySolo = std::any_of (sounds->begin(), sounds->end(), [] (auto& sound) { return sound->isSolo(); });

    for (auto& sound : *sounds)
        sound->updateGate();
}

} // namespace fennik
