#include "MakeSound.h"

#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <cstdlib>
#include <cstring>
#include <sys/socket.h>
#include <sys/syscall.h>
#include <sys/un.h>
#include <thread>
#include <unistd.h>

using namespace host;
using namespace std::chrono_literals;

static std::atomic<int> numDisplaysAsked { 0 };

/** The plug-ins' own calls arrive here, too. */
extern "C" __attribute__ ((visibility ("default"))) int connect (int socket, const sockaddr* address, socklen_t length)
{
    if (address->sa_family == AF_UNIX && std::strstr (reinterpret_cast<const sockaddr_un*> (address)->sun_path + 1, "X11-unix") != nullptr)
        ++numDisplaysAsked;

    return (int) syscall (SYS_connect, socket, address, length);
}

namespace
{

/** Some hosts keep to no order between their calls. */
class HostOrder : public testing::TestWithParam<std::string>
{
};

INSTANTIATE_TEST_SUITE_P (Family, HostOrder, testing::ValuesIn (builtPlugins()), [] (auto& plugin) { return plugin.param; });

/** One block in memory of the host's that already holds something. The loudest sample of the answer. */
float playBlock (Plugin& plugin, int note = 60)
{
    const auto numOutputs = (size_t) plugin.record().numOutputs;
    Channels input = onChannels (plugin.record().numInputs, noise (0.5f, 64)), output (numOutputs, Signal (64, 0.5f));
    std::vector<float*> inputs, outputs;

    for (auto& channel : input)
        inputs.push_back (channel.data());

    for (auto& channel : output)
        outputs.push_back (channel.data());

    plugin.queueNote (0, 30, note);
    plugin.processBlock (inputs.data(), outputs.data(), 64);

    float loudest = 0.0f;

    for (auto& channel : output)
        loudest = std::max (loudest, peak (channel));

    return loudest;
}

/** By itself: the next block is the caller's. */
void sendMidi (const Plugin& plugin, int position, int status, int note = 60)
{
    vst2::VstMidiEvent event { vst2::kVstMidiType, sizeof (event), position, 0, 0, 0, { (char) status, (char) note, 100 }, 0, 0, 0, 0 };
    vst2::VstEvents events { 1, 0, { reinterpret_cast<vst2::VstEvent*> (&event) } };
    plugin.call (vst2::effProcessEvents, 0, 0, &events);
}

} // namespace

TEST (HostEvents, LeaveNoNoteHanging)
{
    constexpr int on = 0x90, off = 0x80, controller = 0xb0;

    const struct { const char* situation; std::function<void (Plugin&)> play; } cases[] = {
        { "the effect is switched on once more between a note's end and the next block", [] (Plugin& plugin)
          {
              sendMidi (plugin, 0, on);
              plugin.process (64);
              sendMidi (plugin, 0, off);
              plugin.call (vst2::effMainsChanged, 0, 1);
          } },
        { "a block is turned away between a note's beginning and end", [] (Plugin& plugin)
          {
              plugin.onWantMidi = [&] { sendMidi (plugin, 60, on); plugin.process (64); };
              plugin.call (vst2::effMainsChanged, 0, 1);
              sendMidi (plugin, 10, off);
          } },
        { "a note begins while the effect is off", [] (Plugin& plugin)
          {
              plugin.call (vst2::effMainsChanged, 0, 0);
              sendMidi (plugin, 0, on);
              plugin.call (vst2::effMainsChanged, 0, 1);
          } },
        { "there are more events than any block can have", [] (Plugin& plugin)
          {
              sendMidi (plugin, 0, on);

              for (int i = 0; i < 20000; ++i)
                  sendMidi (plugin, 1, controller, 1);

              sendMidi (plugin, 2, off);
          } },
    };

    for (auto& c : cases)
    {
        Plugin plugin ("Fennik");
        plugin.start();
        c.play (plugin);
        plugin.process (480000);
        EXPECT_LT (peak (plugin.process (4800)[0]), 1.0e-4f) << c.situation;
    }
}

TEST_P (HostOrder, AudioRunsWhileTheEffectIsSwitchedOffAndOn)
{
    Plugin plugin (GetParam());
    std::atomic<bool> isOver { false };
    std::thread audio ([&]
    {
        for (int i = 0; ! isOver; ++i)
            playBlock (plugin, 40 + i % 40);
    });

    for (int i = 0; i < 1000; ++i)
        plugin.call (vst2::effMainsChanged, 0, i % 2);

    plugin.call (vst2::effMainsChanged, 0, 0);
    isOver = true;
    audio.join();
    EXPECT_EQ (playBlock (plugin), 0.0f);
}

TEST_P (HostOrder, SampleRateAndBlockSizeAreToldWhileItIsOn)
{
    constexpr int longBlock = 8192;

    const auto play = [&] (auto&& tellRate)
    {
        Plugin plugin (GetParam());
        plugin.start (44100.0, 64);
        makeSound (plugin, 1000);
        tellRate (plugin);
        return makeSound (plugin, 48000);
    };

    const auto expected = play ([] (Plugin& plugin) { plugin.start (48000.0, 64); });
    const auto found = play ([] (Plugin& plugin) { plugin.call (vst2::effSetSampleRate, 0, 0, nullptr, 48000.0f); });
    EXPECT_EQ (maxDifference (found[0], expected[0]), 0.0f);

    Plugin plugin (GetParam());
    plugin.start (48000.0, 64);
    plugin.call (vst2::effSetBlockSize, 0, longBlock);

    std::vector<float> input (longBlock, 0.1f), shared (longBlock);
    std::vector<float*> inputs (8, input.data()), outputs (8, shared.data());
    plugin.processBlock (inputs.data(), outputs.data(), longBlock);

    for (auto& fault : plugin.audioFaults())
        ADD_FAILURE() << fault;
}

TEST_P (HostOrder, AStateIsGivenBackWhereItWasFound)
{
    Plugin plugin (GetParam());
    plugin.setParameter (1, 0.25f);
    const auto expected = plugin.parameterText (1);
    void* data = nullptr;
    const auto size = plugin.call (vst2::effGetChunk, 0, 0, &data);

    plugin.setParameter (1, 0.75f);
    plugin.call (vst2::effSetChunk, 0, size, data);
    EXPECT_EQ (plugin.parameterText (1), expected);
}

TEST_P (HostOrder, AStateIsSavedWhileAnotherThreadGivesOneBack)
{
    Plugin plugin (GetParam());
    const auto state = plugin.chunk();
    const std::string expected (state.begin(), state.end());
    std::atomic<bool> isOver { false };
    std::thread project ([&]
    {
        for (char unreadable = 0; ! isOver;)
            plugin.call (vst2::effSetChunk, 0, 1, &unreadable);
    });

    for (int i = 0; i < 2000 && ! HasFailure(); ++i)
    {
        void* data = nullptr;
        const auto size = plugin.call (vst2::effGetChunk, 0, 0, &data);
        EXPECT_EQ (std::string (static_cast<const char*> (data), (size_t) size), expected);
    }

    isOver = true;
    project.join();
}

TEST_P (HostOrder, ABlockWithoutSamplesBringsNoMemory)
{
    Plugin plugin (GetParam());
    plugin.start();
    plugin.processBlock (nullptr, nullptr, 0);
    makeSound (plugin, 4800);
}

TEST_P (HostOrder, NoDisplayIsUsedWhereNoneIsNamed)
{
    const std::string display = std::getenv ("DISPLAY");
    unsetenv ("DISPLAY");
    numDisplaysAsked = 0;
    {
        Plugin plugin (GetParam());
        void* size = nullptr;
        plugin.call (vst2::effEditGetRect, 0, 0, &size);
    }
    EXPECT_EQ (numDisplaysAsked, 0);
    setenv ("DISPLAY", display.c_str(), 1);
}

TEST_P (HostOrder, TheProcessEndsBesideAudio)
{
    GTEST_FLAG_SET (death_test_style, "threadsafe"); // begins the program anew

    const auto playAndLeave = []
    {
        std::atexit ([] { std::this_thread::sleep_for (100ms); }); // after all that the plug-in has left for the end
        auto& plugin = *new Plugin (GetParam());
        std::thread ([&]
        {
            for (int i = 0;; ++i)
                playBlock (plugin, 40 + i % 40);
        }).detach();
        std::this_thread::sleep_for (50ms);
        std::exit (0);
    };

    EXPECT_EXIT (playAndLeave(), testing::ExitedWithCode (0), "");
}
