// A crowded session: every plug-in at work while the user does everything a host allows, in random order.
// SOAK_SECONDS=3600 makes it a long one with twenty instances of each; SOAK_SEED chooses another order.

#include "MakeSound.h"
#include "tests/host/Editor.h"

#include <gtest/gtest.h>

#include <array>
#include <atomic>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <limits>
#include <malloc.h>
#include <map>
#include <random>
#include <thread>
#include <utility>

using namespace host;

namespace
{

using Clock = std::chrono::steady_clock;

int setting (const char* name, int otherwise)
{
    const auto* value = std::getenv (name);
    return value != nullptr ? std::atoi (value) : otherwise;
}

class Dice
{
public:
    explicit Dice (unsigned seed) : generator (seed) {}

    int below (int end) { return end > 0 ? (int) (generator() % (unsigned) end) : 0; }
    float fraction() { return (float) below (1001) / 1000.0f; }
    bool oneIn (int chances) { return below (chances) == 0; }

private:
    std::minstd_rand generator;
};

/** One place in the rack. The audio thread holds the lock while it plays; only loading, removing and restarting wait for it.
    Likewise the thread that saves, which only removing waits for.
*/
struct Slot
{
    std::string name;
    std::mutex lock, saving;
    std::unique_ptr<Plugin> plugin;
    std::unique_ptr<Editor> editor;
};

/** Mostly music, at times nothing, far too much, or no numbers at all. */
Signal anySignal (Dice& dice, int length)
{
    constexpr auto infinity = std::numeric_limits<float>::infinity();
    const std::array<float, 4> odd { 1.0e30f, infinity, -infinity, infinity - infinity };

    auto signal = noise (dice.oneIn (10) ? 0.0f : 0.5f, length, (unsigned) dice.below (1000));

    if (dice.oneIn (50))
        signal[(size_t) dice.below (length)] = odd[(size_t) dice.below ((int) odd.size())];

    return signal;
}

int anyBlockSize (Dice& dice) { return dice.oneIn (2) ? 64 << dice.below (8) : 1 + dice.below (8192); }

void restart (Slot& slot, Dice& dice)
{
    constexpr std::array<double, 6> rates { 22050.0, 44100.0, 48000.0, 88200.0, 96000.0, 192000.0 };

    const std::lock_guard<std::mutex> lock (slot.lock);
    slot.plugin->start (rates[(size_t) dice.below ((int) rates.size())], anyBlockSize (dice));
}

/** A chord, and what else a musician's hands and feet do. Whatever goes down comes up again. */
void queueMusic (Plugin& plugin, Dice& dice)
{
    const auto start = dice.below (500), length = dice.below (40000);
    const auto send = [&] (int position, int status, int first, int second)
    { plugin.queueMidi (position, { (unsigned char) status, (unsigned char) first, (unsigned char) second }); };

    for (int i = dice.below (5); --i >= 0;)
        plugin.queueNote (start + dice.below (2000), dice.below (40000), dice.below (128), 1 + dice.below (127));

    switch (dice.below (8))
    {
        case 0:
        case 1: // hold, sostenuto and soft pedal
        {
            const auto pedal = std::array<int, 4> { 64, 64, 66, 67 }[(size_t) dice.below (4)];
            send (start, 0xb0, pedal, 127);
            send (start + length, 0xb0, pedal, 0);
            break;
        }

        case 2:
            for (int i = 0; i < 20; ++i)
                send (start + i * 100, 0xe0, dice.below (128), dice.below (128));

            send (start + length, 0xe0, 0, 64);
            break;

        case 3: send (start, 0xb0, std::array<int, 4> { 1, 2, 7, 11 }[(size_t) dice.below (4)], dice.below (128)); break;
        case 4: send (start, 0xb0, 70 + dice.below (58), dice.below (128)); break; // neither pedals nor wheels
        case 5: send (start, 0xd0, dice.below (128), 0); break;
        case 6: send (start, 0xa0, dice.below (128), dice.below (128)); break;
        default: break;
    }
}

/** States that hosts could have saved with the instruments that come with the plug-in. */
std::vector<std::vector<char>> factoryInstruments()
{
    std::vector<std::vector<char>> instruments;

    for (auto& entry : std::filesystem::directory_iterator (INSTRUMENT_FOLDER))
        if (entry.path().extension() == ".fennikinstrument")
        {
            std::ifstream file (entry.path(), std::ios::binary);
            instruments.emplace_back (std::istreambuf_iterator<char> (file), std::istreambuf_iterator<char>());
        }

    return instruments;
}

const std::vector<char>& anyFactoryInstrument (Dice& dice)
{
    static const auto instruments = factoryInstruments();
    return instruments.at ((size_t) dice.below ((int) instruments.size()));
}

/** What is left long after the last key and pedal came up. */
float peakInTheEnd (Plugin& plugin)
{
    const auto second = (int) plugin.sampleRate();
    plugin.process (22 * second);
    return peak (plugin.process (second)[0]);
}

/** However it was treated, an instrument falls silent and plays the next song as one that was just loaded. */
void expectToPlayOn (Slot& slot, Dice& dice)
{
    const auto& song = anyFactoryInstrument (dice);

    const auto playNote = [&] (Plugin& plugin)
    {
        plugin.setChunk (song);
        EXPECT_LT (peakInTheEnd (plugin), 1.0e-3f) << slot.name << " goes on";

        plugin.queueNote (0, 24000, 60);
        return peak (plugin.process (48000)[0]);
    };

    auto& plugin = *slot.plugin;
    plugin.transport = {};
    plugin.setBypass (false);
    plugin.start();
    plugin.process (48000); // What is left of the old song may turn the volume down.

    Plugin untouched (slot.name);
    EXPECT_GT (playNote (plugin), 0.25f * playNote (untouched)) << slot.name << " is mute";
}

void play (Slot& slot, Dice& dice)
{
    const std::lock_guard<std::mutex> lock (slot.lock);

    if (slot.plugin == nullptr)
        return;

    auto& plugin = *slot.plugin;
    const auto& record = plugin.record();

    for (int i = dice.below (4); --i >= 0;)
        plugin.setParameter (dice.below (record.numParams), dice.fraction());

    // Some hosts send every track's notes to its effects, too.
    if (dice.oneIn (plugin.isInstrument() ? 2 : 5))
        queueMusic (plugin, dice);

    plugin.transport.isPlaying = ! dice.oneIn (10);
    plugin.transport.isKnown = ! dice.oneIn (10);
    plugin.transport.tempo = 20.0 + dice.below (300);

    const auto length = 1 + dice.below (4096);
    const auto output = plugin.process (length, onChannels (record.numInputs, anySignal (dice, length)),
                                        { anyBlockSize (dice), 1 + dice.below (100) });
    const auto loudest = plugin.isInstrument() ? 100.0f : 1.1f; // many voices add up

    for (auto& channel : output)
        if (! isFinite (channel) || peak (channel) > loudest)
        {
            ADD_FAILURE() << slot.name << " sends " << peak (channel) << (isFinite (channel) ? "" : " and samples that are no numbers");
            return;
        }
}

/** The host's own copy of the project, made every now and then on a thread of its own. */
void saveUnasked (Slot& slot)
{
    const std::lock_guard<std::mutex> lock (slot.saving);

    if (slot.plugin != nullptr)
    {
        EXPECT_FALSE (slot.plugin->chunk().empty()) << slot.name;
    }
}

/** Instruments come, go and break off while windows list them. */
void changeLibrary (Dice& dice)
{
    namespace fs = std::filesystem;
    const auto* share = std::getenv ("CORVANE_SHARE");

    if (share == nullptr)
        return;

    const auto library = fs::path (share) / "Corvane/Fennik/Instruments";
    std::error_code fault;
    fs::create_directories (library, fault);

    for (auto& entry : fs::directory_iterator (INSTRUMENT_FOLDER))
        if (dice.oneIn (10))
        {
            const auto copy = library / entry.path().filename();

            switch (dice.below (3))
            {
                case 0: fs::copy_file (entry.path(), copy, fs::copy_options::overwrite_existing, fault); break;
                case 1: fs::resize_file (copy, (std::uintmax_t) dice.below (5000), fault); break;
                default: fs::remove (copy, fault); break;
            }
        }
}

/** What a user does in the host's window. */
void useHost (Slot& slot, Dice& dice, std::map<std::string, std::vector<std::vector<char>>>& saved)
{
    if (slot.plugin == nullptr)
    {
        auto plugin = std::make_unique<Plugin> (slot.name);
        const std::scoped_lock lock (slot.lock, slot.saving);
        slot.plugin = std::move (plugin);
        return;
    }

    auto& plugin = *slot.plugin;
    auto& states = saved[slot.name];

    switch (dice.below (12))
    {
        case 0:
        {
            slot.editor.reset();
            const std::scoped_lock lock (slot.lock, slot.saving);
            slot.plugin.reset();
            return;
        }

        case 1: restart (slot, dice); break;
        case 2: plugin.setProgram (dice.below (plugin.numPrograms())); break;
        case 3: plugin.setBypass (dice.oneIn (2)); break;

        case 4:
            if (slot.editor != nullptr)
                slot.editor.reset();
            else if (dice.oneIn (10)) // opening takes as long as a hundred other actions
                slot.editor = std::make_unique<Editor> (plugin);
            break;

        case 5: plugin.typeParameter (dice.below (plugin.record().numParams), dice.oneIn (5) ? "nan" : std::to_string (dice.below (100))); break;

        case 6:
            if (plugin.isInstrument())
            {
                plugin.setChunk (anyFactoryInstrument (dice));
                break;
            }

            [[fallthrough]];

        case 7:
            if (! states.empty())
                plugin.setChunk (states[(size_t) dice.below ((int) states.size())]);
            break;

        case 8:
        case 9:
            states.push_back (plugin.chunk());
            EXPECT_FALSE (states.back().empty()) << slot.name;

            if (states.size() > 20)
                states.erase (states.begin());
            break;

        default: plugin.setParameter (dice.below (plugin.record().numParams), dice.fraction()); break;
    }

    plugin.clearHostCalls();
}

/** What is allocated after so many rounds of loading, playing, looking and removing. */
size_t memoryAfter (int rounds, const std::string& name)
{
    const auto use = [&]
    {
        for (int i = 0; i < rounds; ++i)
        {
            Plugin plugin (name);
            makeSound (plugin, 1000);
            plugin.setChunk (plugin.chunk());
            Editor editor (plugin);
        }
    };

    std::thread (use).join(); // a thread that ends gives back the free pieces it kept for itself
    return mallinfo2().uordblks + mallinfo2().hblkhd;
}

} // namespace

TEST (Family, HoldsUpInACrowdedSession)
{
    const auto seconds = setting ("SOAK_SECONDS", 5), seed = setting ("SOAK_SEED", 1);
    SCOPED_TRACE ("SOAK_SEED=" + std::to_string (seed));

    std::vector<std::unique_ptr<Slot>> rack;

    for (auto& name : builtPlugins())
        for (int i = 0; i < (seconds < 60 ? 2 : 20); ++i)
        {
            rack.push_back (std::make_unique<Slot>());
            rack.back()->name = name;
        }

    std::atomic<bool> isOver { false };
    std::thread audio ([&]
    {
        for (Dice dice ((unsigned) seed + 1); ! isOver;)
            play (*rack[(size_t) dice.below ((int) rack.size())], dice);
    });

    std::thread autosave ([&]
    {
        for (Dice dice ((unsigned) seed + 2); ! isOver; std::this_thread::sleep_for (std::chrono::milliseconds (dice.below (50))))
            saveUnasked (*rack[(size_t) dice.below ((int) rack.size())]);
    });

    std::map<std::string, std::vector<std::vector<char>>> saved;
    Dice dice ((unsigned) seed);
    const auto end = Clock::now() + std::chrono::seconds (seconds);

    for (auto nextIdle = Clock::now(); Clock::now() < end && ! HasFailure();)
    {
        try
        {
            useHost (*rack[(size_t) dice.below ((int) rack.size())], dice, saved);
        }
        catch (const std::exception& fault)
        {
            ADD_FAILURE() << fault.what();
        }

        if (Clock::now() < nextIdle)
            continue;

        for (auto& slot : rack)
            if (slot->editor != nullptr)
                slot->editor->idle (0);

        if (dice.oneIn (50))
            changeLibrary (dice);

        nextIdle = Clock::now() + std::chrono::milliseconds (20);
    }

    isOver = true;
    audio.join();
    autosave.join();

    for (auto& slot : rack)
        if (slot->plugin != nullptr && slot->plugin->isInstrument())
            expectToPlayOn (*slot, dice);

    while (! rack.empty())
    {
        auto& slot = rack[(size_t) dice.below ((int) rack.size())];
        std::swap (slot, rack.back());
        rack.back()->editor.reset();
        rack.pop_back();
    }
}

TEST (Family, LeavesNoNoteHanging)
{
    constexpr auto second = 48000;
    const auto rounds = setting ("SOAK_SECONDS", 5), seed = setting ("SOAK_SEED", 1);
    Dice dice ((unsigned) seed);

    for (auto& name : builtPlugins())
    {
        Plugin plugin (name);
        auto states = factoryInstruments();

        for (int round = 0; round < rounds && plugin.isInstrument(); ++round)
        {
            // Instruments change, and projects are saved, while keys and pedals are down.
            for (int i = 0; i < 8; ++i)
            {
                queueMusic (plugin, dice);
                plugin.process (1 + dice.below (second), {}, { anyBlockSize (dice) });

                if (dice.oneIn (2))
                    plugin.setChunk (states[(size_t) dice.below ((int) states.size())]);
                else if (dice.oneIn (4))
                    states.push_back (plugin.chunk());
            }

            ASSERT_LT (peakInTheEnd (plugin), 1.0e-3f) << name << ", SOAK_SEED=" << seed << ", round " << round;
        }
    }
}

TEST (Family, GivesBackItsMemory)
{
    for (auto& name : builtPlugins())
    {
        auto before = memoryAfter (2, name), after = memoryAfter (1, name);

        // What is lost is lost each time. The C library, for example, keeps something of each thread that it has ever had at once.
        for (int i = 0; i < 4 && after > before + 200; ++i)
            before = std::exchange (after, memoryAfter (1, name));

        EXPECT_LE (after, before + 200) << name;
    }
}
