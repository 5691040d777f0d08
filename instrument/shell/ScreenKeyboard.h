#pragma once

#include <juce_audio_basics/juce_audio_basics.h>

namespace fennik
{

/** Joins the keyboard in the window with the host's notes: the user's keys sound, and the host's are shown. Neither thread waits
    for the other. */
class ScreenKeyboard : private juce::MidiKeyboardState::Listener
{
public:
    ScreenKeyboard() { state.addListener (this); }
    ~ScreenKeyboard() override { state.removeListener (this); }

    juce::MidiKeyboardState& getState() noexcept { return state; }

    /** Audio thread: follows the host's notes and adds the user's at the start of the block. */
    void processNextBlock (juce::MidiBuffer&) noexcept;

    /** When their ends will not come. */
    void forgetHostNotes() noexcept;

    /** Message thread. */
    void showHostNotes();

private:
    static constexpr int numChannels = 16, keysPerWord = 64, wordsPerChannel = 128 / keysPerWord;
    using HeldKeys = juce::uint64;

    void handleNoteOn (juce::MidiKeyboardState*, int channel, int note, float velocity) override;
    void handleNoteOff (juce::MidiKeyboardState*, int channel, int note, float velocity) override;
    void play (const juce::MidiMessage&);
    void followHost (const juce::MidiMessageMetadata&) noexcept;

    juce::MidiKeyboardState state;
    bool isShowingHostNotes = false;

    juce::AbstractFifo waitingNotes { 512 };
    std::array<std::array<juce::uint8, 3>, 512> notes {};

    std::array<std::atomic<HeldKeys>, numChannels * wordsPerChannel> hostKeys {};
    std::array<HeldKeys, numChannels * wordsPerChannel> shownKeys {};
};

} // namespace fennik
