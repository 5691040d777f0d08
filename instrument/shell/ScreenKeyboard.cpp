/*
 * Carries notes both ways between the audio thread and the window without a lock. The user's keys
 * reach play through the listener callbacks and wait in a fifo until processNextBlock adds them to
 * the block. The host's notes become bits in hostKeys, which showHostNotes compares with shownKeys
 * to replay the differences into the keyboard state.
 */
#include "instrument/shell/ScreenKeyboard.h"

namespace fennik
{

void ScreenKeyboard::processNextBlock (juce::MidiBuffer& midi) noexcept
{
    // The host's events are read before the user's are added, or the user's own keys would count
    // as the host's.
    for (const auto event : midi)
        followHost (event);

    waitingNotes.read (waitingNotes.getNumReady()).forEach ([&] (int i) { midi.addEvent (notes[(size_t) i].data(), 3, 0); });
}

void ScreenKeyboard::followHost (const juce::MidiMessageMetadata& event) noexcept
{
    if (event.numBytes != 3)
        return;

    const int status = event.data[0] & 0xf0, channel = event.data[0] & 0x0f, note = event.data[1] & 0x7f;
    // Channels count from 0 here and take two words each: note 70 on channel 2 is bit 6 of word 5.
    std::atomic<HeldKeys>* const keys = &hostKeys[(size_t) (channel * wordsPerChannel)];
    const HeldKeys key = HeldKeys (1) << (note % keysPerWord);

    // A note on with velocity 0 is a note off in MIDI, so it falls to the next branch.
    if (status == 0x90 && event.data[2] > 0)
    {
        keys[note / keysPerWord] |= key;
    }
    else if (status == 0x90 || status == 0x80)
    {
        keys[note / keysPerWord] &= ~key;
    }
    else if (status == 0xb0 && note >= 120) // all sound off, reset, all notes off and what implies it
    {
        for (int word = 0; word < wordsPerChannel; ++word)
            keys[word] = 0;
    }
}

void ScreenKeyboard::showHostNotes()
{
    // The state calls its listeners while it takes these events; the flag keeps play from sending
    // them back to the host's block.
    const juce::ScopedValueSetter<bool> setter (isShowingHostNotes, true);

    for (size_t word = 0; word < hostKeys.size(); ++word)
    {
        // Loaded once, so that what is replayed and what is remembered agree even if the audio
        // thread changes the word meanwhile.
        const HeldKeys held = hostKeys[word], changed = held ^ shownKeys[word];
        if (changed == 0)
            continue;

        const int channel = (int) word / wordsPerChannel + 1, firstNote = ((int) word % wordsPerChannel) * keysPerWord;
        for (int key = 0; key < keysPerWord; ++key)
            if ((changed >> key) & 1)
                state.processNextMidiEvent ((held >> key) & 1 ? juce::MidiMessage::noteOn (channel, firstNote + key, 1.0f)
                                                              : juce::MidiMessage::noteOff (channel, firstNote + key));

        shownKeys[word] = held;
    }
}

void ScreenKeyboard::handleNoteOn (juce::MidiKeyboardState*, int channel, int note, float velocity)
{
    play (juce::MidiMessage::noteOn (channel, note, velocity));
}

void ScreenKeyboard::handleNoteOff (juce::MidiKeyboardState*, int channel, int note, float velocity)
{
    play (juce::MidiMessage::noteOff (channel, note, velocity));
}

void ScreenKeyboard::forgetHostNotes() noexcept
{
    for (auto& keys : hostKeys)
        keys = 0;
}

/** While the host is silent the notes wait. Then the last ones may find no room, but there is some left for the ends of others. */
void ScreenKeyboard::play (const juce::MidiMessage& message)
{
    constexpr int roomForEnds = 128;

    if (! isShowingHostNotes && (message.isNoteOff() || waitingNotes.getFreeSpace() > roomForEnds))
        waitingNotes.write (1).forEach ([&] (int i) { std::copy_n (message.getRawData(), 3, notes[(size_t) i].begin()); });
}

} // namespace fennik
