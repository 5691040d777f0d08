/*
 * Checks how the base class turns MIDI bytes into events, how its block calls come down to a
 * per-sample unit, what prepare derives from block size and rate, and that a shared object is
 * deleted once. Two small subclasses serve as probes: one writes events as text, the other returns
 * a running sum that goes wrong if a sample is lost, repeated or out of order. Both keep what they
 * receive, so each case starts with a fresh one.
 */
#include "instrument/dsp/AudioObject.h"

#include <gtest/gtest.h>

#include <atomic>
#include <functional>
#include <numeric>
#include <sstream>
#include <thread>

using namespace fennik;

namespace
{

/** Writes down the events that it gets. */
struct Listener : AudioObject
{
    void noteOn (std::int64_t source, int channel, int note, int retrigger, int tag, float pitchOffset, float velocity) override
    { events << "on " << source << ' ' << channel << ' ' << note << ' ' << retrigger << ' ' << tag << ' ' << pitchOffset << ' ' << velocity; }
    void noteOff (std::int64_t source, int channel, int note, int tag, float velocity) override
    { events << "off " << source << ' ' << channel << ' ' << note << ' ' << tag << ' ' << velocity; }
    void pitchBend (std::int64_t source, int channel, int value) override { events << "bend " << source << ' ' << channel << ' ' << value; }
    void channelPressure (std::int64_t source, int channel, int value) override { events << "pressure " << source << ' ' << channel << ' ' << value; }
    void polyPressure (std::int64_t source, int channel, int note, int value) override
    { events << "poly " << source << ' ' << channel << ' ' << note << ' ' << value; }
    void controllerChange (std::int64_t source, int channel, int controller, int value) override
    { events << "controller " << source << ' ' << channel << ' ' << controller << ' ' << value; }

    // The stream prints six significant digits, so a velocity of 64 / 127 reads 0.503937. Nothing
    // separates the events, so a second one for the same message would fail the comparison.
    std::ostringstream events;
};

/** Adds up what it gets, so that the order of the samples counts. */
struct Sum : AudioObject
{
    float processSample (float x) override { return sum += x; }
    float sum = 0.0f;
};

} // namespace

TEST (AudioObject, DecodesMidiMessages)
{
    const struct
    {
        // The fourth byte is a pitch offset around 64 in steps of 0.02: 0 gives -64 * 0.02 =
        // -1.28, and 127 gives 63 * 0.02 = 1.26.
        std::uint8_t message[4];
        const char* event;
    } cases[] {
        { { 0x93, 60, 127, 64 }, "on 7 3 60 -1 -1 0 1" },
        { { 0x90, 60, 127, 0 }, "on 7 0 60 -1 -1 -1.28 1" },
        { { 0x90, 60, 127, 127 }, "on 7 0 60 -1 -1 1.26 1" },
        { { 0x90, 60, 0, 64 }, "off 7 0 60 -1 0.503937" },
        { { 0x85, 60, 127, 64 }, "off 7 5 60 -1 1" },
        { { 0xa0, 60, 5, 64 }, "poly 7 0 60 5" },
        { { 0xb0, 74, 127, 64 }, "controller 7 0 74 127" },
        { { 0xd0, 99, 0, 64 }, "pressure 7 0 99" },
        { { 0xe0, 0x00, 0x40, 64 }, "bend 7 0 8192" },
        { { 0xe0, 0x7f, 0x7f, 64 }, "bend 7 0 16383" },
        { { 0xc0, 5, 0, 64 }, "" },
        { { 0xf8, 0, 0, 64 }, "" },
    };

    // Each case is copied because the table is const and the decoder may write into the message.
    for (auto c : cases)
    {
        Listener listener;
        listener.handleMidiMessage (7, c.message);
        EXPECT_EQ (listener.events.str(), c.event);
    }

    // A note-on with velocity 0 counts as a note-off, and the decoder puts the release velocity 64
    // into the caller's own buffer.
    std::uint8_t silentNote[] { 0x90, 60, 0, 64 };
    AudioObject().handleMidiMessage (0, silentNote);
    EXPECT_EQ (silentNote[2], 64);
}

TEST (AudioObject, ReachesAPerSampleUnitThroughEveryCall)
{
    float in[16], expected[16], out[16];
    std::iota (in, in + 16, 1.0f);
    std::partial_sum (in, in + 16, expected);
    const float* const ins[] { in };
    float* const outs[] { out };

    const std::function<void (Sum&)> calls[] {
        [&] (Sum& s) { s.render (ins, outs, 16); },         [&] (Sum& s) { s.process (ins, outs, 16); },
        [&] (Sum& s) { s.processChannel (in, out, 16); },   [&] (Sum& s) { s.processChannel16 (in, out); },
    };

    for (auto& call : calls)
    {
        // Clearing the output keeps the result of one call from passing for that of the next.
        std::fill_n (out, 16, 0.0f);
        Sum sum;
        call (sum);
        EXPECT_TRUE (std::equal (out, out + 16, expected)) << &call - calls;
    }
}

TEST (AudioObject, KnowsTheLengthOfItsBlocks)
{
    struct Rates : AudioObject
    {
        Rates() { prepare (16, 44100.0f); }
        using AudioObject::blockDuration, AudioObject::blockRate, AudioObject::inverseBlockSize;
    } rates;

    EXPECT_FLOAT_EQ (rates.blockDuration, 0.00036281178f);
    EXPECT_EQ (rates.blockRate, 2756.25f);
    EXPECT_EQ (rates.inverseBlockSize, 0.0625f);
}

TEST (ReferenceCountedObject, IsDeletedOnceByTheLastOfManyThreads)
{
    // Static, because the destructor of a local struct cannot use an automatic variable of the
    // function around it.
    static std::atomic<int> numDeleted;

    struct Shared : Ostrake::ReferenceCountedObject
    {
        ~Shared() override { ++numDeleted; }
    };

    for (int round = 0; round < 200; ++round)
    {
        numDeleted = 0;
        Ostrake::Reference<Shared> first (new Shared);
        auto second = Ostrake::share (first.get());
        EXPECT_EQ (first->getReferenceCount(), 2);

        // The closure owns the second reference, so either thread may turn out to release the last
        // one.
        std::thread other ([held = std::move (second)]() mutable { held.reset(); });
        first.reset();
        // The count is final only after the join, since the other thread may be the one that
        // deletes.
        other.join();
        ASSERT_EQ (numDeleted, 1);
    }
}
