// Loads a plug-in by hand: shows what a host sees of it, sends audio and notes through it, works its window.

#include "AudioFile.h"
#include "Editor.h"
#include "Plugin.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <functional>
#include <iomanip>
#include <iostream>
#include <iterator>
#include <map>
#include <sstream>
#include <stdexcept>
#include <unistd.h>

using namespace host;

namespace
{

// Works as a small command-line host. main() walks the arguments in order and hands each option
// with its value to a Session, which owns one plug-in and at most one window. Some options act at
// once, while --rate, --block, --input, --notes and --scale only store what a later --output,
// --measure, --shot or --script uses, so the same options in another order give another result.
// Errors travel as exceptions to main(), which prints them and returns 1.
constexpr const char* help = R"(vsthost <plug-in> [option value]...

The plug-in is the path of a shared object, or a name such as Zindle in $PLUGIN_FOLDER (if unset: in this build).
Without options: its facts, parameters and programs. Options are carried out in their order.

  --set "Drive=+6 dB"      types a text into a parameter; the name may be an index: "1=+6 dB"
  --value "Drive=0.5"      sets the host's value, 0 to 1
  --program 3              chooses a program by its index
  --load state, --save state   restores the state from a file, writes it to one
  --list                   shows facts, parameters and programs (again)

  --rate 48000             sample rate of what follows; a WAV file brings its own
  --block 64,1000          sizes of the blocks, taken in turn (512)
  --tempo 120              starts the song at this tempo
  --input drums.wav        or: "sine 1000 0.5 2" (Hz, peak, seconds), "noise 0.5 2", "impulse 1 2", "silence 2"
  --notes "60 100 0 1"     plays notes: key, velocity, start and length in seconds; commas between several. An instrument
                           without --input plays until two seconds after the last one
  --output out.wav         processes the input and writes 32 bit floats; .raw: the bare samples
  --measure 10             processes seconds of noise and says what share of one core that takes

  --scale 1.5              scale of the window, told to the plug-in when it opens
  --shot window.png        opens the window and takes a picture of it
  --script "click 20 30; shot a.png"   actions in the window, or the name of a file with one in each line:
      move x y | click x y | rightclick x y | dblclick x y | drag x1 y1 x2 y2 | wheel x y steps
      press x y | release | type text | key ctrl+z | hold shift | unhold shift
      wait ms | shot file.png | screen file.png (with menus outside of the window) | calls (what the host was told)
Without $DISPLAY, windows open on an invisible display of their own.
)";

class Session
{
public:
    explicit Session (const std::string& name) : plugin (name) { plugin.followsWorkers = true; }

    void list() const
    {
        const auto& record = plugin.record();
        std::cout << plugin.effectName() << " by " << plugin.vendorName() << ", code " << plugin.uniqueCode() << ", version " << record.version
                  << ", " << record.numInputs << " inputs, " << record.numOutputs << " outputs, latency " << record.initialDelay
                  << ", tail " << plugin.tailSamples() << "\n\nParameters\n";

        // Text columns are left-aligned. std::right at the end of the row has to restore the
        // alignment, because it stays in std::cout and the next index would otherwise be padded on
        // the wrong side.
        for (int i = 0; i < record.numParams; ++i)
            std::cout << std::setw (4) << i << "  " << std::left << std::setw (28) << plugin.parameterName (i) << std::setw (24)
                      << plugin.parameterText (i) << std::right << plugin.parameter (i) << "\n";

        std::cout << "\nPrograms\n";

        for (int i = 0; i < record.numPrograms; ++i)
            std::cout << (i == plugin.program() ? "*" : " ") << std::setw (3) << i << "  " << plugin.programName (i) << "\n";
    }

    void run (const std::string& option, const std::string& value)
    {
        // The table is built anew for each option. Its lambdas refer to value, which outlives
        // them, and only the one that is found runs. "--rate 44100 --output a.wav" renders at
        // 44100, while the reverse order renders first, at the rate set before.
        const std::map<std::string, std::function<void()>> options {
            { "--set", [&] { plugin.typeParameter (indexIn (value), after (value)); } },
            { "--value", [&] { plugin.setParameter (indexIn (value), std::stof (after (value))); } },
            { "--program", [&] { plugin.setProgram (std::stoi (value)); } },
            { "--load", [&] { load (value); } },
            { "--save", [&] { save (value); } },
            { "--rate", [&] { rate = std::stod (value); } },
            { "--block", [&] { blocks = numbers (value); } },
            { "--tempo", [&] { plugin.transport.tempo = std::stod (value); plugin.transport.isPlaying = true; } },
            { "--input", [&] { input = value; } },
            { "--notes", [&] { notes = readNotes (value); } },
            { "--output", [&] { render (value); } },
            { "--measure", [&] { measure (std::stod (value)); } },
            { "--scale", [&] { scale = std::stof (value); } },
            { "--shot", [&] { window().screenshot().writePng (value); } },
            { "--script", [&] { script (value); } },
        };

        const auto found = options.find (option);

        if (found == options.end())
            throw std::runtime_error ("unknown option " + option + "; --help lists them");

        found->second();
    }

private:
    // Splits at the first '=', so "Drive=+6 dB" gives "+6 dB" and later signs stay in the text.
    // Without a sign, npos + 1 wraps to 0 and the whole setting comes back.
    static std::string after (const std::string& setting) { return setting.substr (setting.find ('=') + 1); }

    // A name made only of digits counts as an index: "1=+6 dB" gives 1, and an index from
    // numParams upwards throws. Anything else, an empty name too, is left to the plug-in's search
    // by name.
    int indexIn (const std::string& setting) const
    {
        const auto name = setting.substr (0, setting.find ('='));
        const auto isIndex = ! name.empty() && name.find_first_not_of ("0123456789") == std::string::npos;

        if (isIndex && std::stoi (name) >= plugin.record().numParams)
            throw std::runtime_error ("there is no parameter " + name);

        return isIndex ? std::stoi (name) : plugin.parameterIndex (name);
    }

    // Commas and blanks separate alike: "64,1000" and "64 1000" both give 64 and 1000. Reading
    // stops at the first word that is no integer, so plain text gives an empty list. act() relies
    // on that, as it sends the rest of every action through here.
    static std::vector<int> numbers (std::string list)
    {
        std::replace (list.begin(), list.end(), ',', ' ');
        std::istringstream words (list);
        return { std::istream_iterator<int> (words), {} };
    }

    void load (const std::string& path)
    {
        std::ifstream file (path, std::ios::binary);

        if (! file)
            throw std::runtime_error ("can't read " + path);

        plugin.setChunk ({ std::istreambuf_iterator<char> (file), {} });
    }

    void save (const std::string& path) const
    {
        const auto state = plugin.chunk();
        std::ofstream (path, std::ios::binary).write (state.data(), (std::streamsize) state.size());
    }

    struct Note
    {
        int key, velocity;
        double start, length;
    };

    // Reads one note from each part between commas, so "60 100 0 1, 64 100 0.5 1" gives two. An
    // empty list gives none. Velocity 0 is refused because a MIDI note-on with it means a
    // note-off.
    static std::vector<Note> readNotes (const std::string& list)
    {
        std::vector<Note> result;
        std::istringstream parts (list);

        for (std::string part; std::getline (parts, part, ',');)
        {
            std::istringstream numbers (part);
            Note note {};

            if (! (numbers >> note.key >> note.velocity >> note.start >> note.length) || note.key < 0 || note.key > 127
                || note.velocity < 1 || note.velocity > 127 || note.start < 0.0 || note.length <= 0.0)
                throw std::runtime_error ("this is no note: " + part);

            result.push_back (note);
        }

        return result;
    }

    // Turns seconds into samples with the rate the plug-in reports, so it has to come after
    // start(): at 48000 Hz a start of 0.5 becomes sample 24000. The notes stay in the list, and
    // each later --output or --measure queues them again.
    void queueNotes()
    {
        for (auto& note : notes)
            plugin.queueNote ((int) (note.start * plugin.sampleRate()), (int) (note.length * plugin.sampleRate()), note.key, note.velocity);
    }

    // Returns a text in the form of --input, which makeInput() parses like one from the user. With
    // the note "60 100 0 1" the last end is 1.0, so an instrument gets "silence 3.000000"; without
    // notes it gets two seconds.
    std::string defaultInput() const
    {
        if (! plugin.isInstrument())
            return "noise 0.5 2";

        double end = 0.0;

        for (auto& note : notes)
            end = std::max (end, note.start + note.length);

        return "silence " + std::to_string (end + 2.0);
    }

    // The first word selects a generator and the numbers after it are its arguments. If it is none
    // of the four, the whole text, blanks included, is a path. A file called "noise" therefore
    // needs a path such as ./noise.
    Audio makeInput() const
    {
        const auto source = input.empty() ? defaultInput() : input;
        std::istringstream words (source);
        std::string kind;
        std::vector<double> numbers;
        words >> kind;
        std::copy (std::istream_iterator<double> (words), {}, std::back_inserter (numbers));

        // "sine 1000 0.5 2" at 48000 Hz makes samples (2) = 96000. at() throws if a number is
        // missing, which ends the run with an error instead of reading past the list.
        const auto samples = [&] (size_t index) { return (int) (numbers.at (index) * rate); };

        if (kind == "sine")
            return { stereo (sine (numbers.at (0), (float) numbers.at (1), samples (2), rate)), rate };

        if (kind == "noise")
            return { { noise ((float) numbers.at (0), samples (1), 1), noise ((float) numbers.at (0), samples (1), 2) }, rate };

        if (kind == "impulse")
            return { stereo (impulse (samples (1), 0, (float) numbers.at (0))), rate };

        if (kind == "silence")
            return { stereo (silence (samples (0))), rate };

        return readAudio (source);
    }

    // Announces the largest block that may come, 1000 for "64,1000", whatever its place in the
    // list. The sizes that render() and measure() use all come from this list and so stay within
    // it.
    void start (double sampleRate) { plugin.start (sampleRate, *std::max_element (blocks.begin(), blocks.end())); }

    void render (const std::string& path)
    {
        auto audio = makeInput();

        // A mono file feeds both sides of a plug-in with several inputs; otherwise its second
        // input would get no channel from the file.
        if (audio.channels.size() == 1 && plugin.record().numInputs > 1)
            audio.channels.push_back (audio.channels[0]);

        // The length has to be taken before the resize below. A plug-in without inputs is left
        // with no channels at all, but still has to run for this many samples.
        const auto length = (int) audio.channels.at (0).size();
        audio.channels.resize (std::min (audio.channels.size(), (size_t) plugin.record().numInputs));
        start (audio.sampleRate);
        queueNotes();
        // The outputs replace the inputs in the same Audio, so the file is written with the rate
        // that was processed, which is that of an input file if there was one.
        audio.channels = plugin.process (length, audio.channels, blocks);
        writeAudio (path, audio);

        showFaults();

        for (auto& channel : audio.channels)
            std::cout << "peak " << toDb (peak (channel)) << " dB, rms " << toDb (rms (channel)) << " dB\n";
    }

    void measure (double seconds)
    {
        // Only the first size of --block is used here. The same block of noise is sent again and
        // again, so neither making the input nor allocating buffers falls into the measured time.
        const auto size = blocks.front();
        Channels in = onChannels (plugin.record().numInputs, noise (0.5f, size)), out = onChannels (plugin.record().numOutputs, silence (size));
        std::vector<float*> inputs, outputs;

        // The pointers stay valid only as long as the channels in in and out are not resized.
        for (auto& channel : in)
            inputs.push_back (channel.data());

        for (auto& channel : out)
            outputs.push_back (channel.data());

        start (rate);
        queueNotes();
        const auto begin = std::clock();

        // Runs whole blocks until the time is covered: 10 seconds at 48000 Hz in blocks of 512
        // take 938 of them, slightly more than asked for.
        for (double done = 0; done < seconds * rate; done += size)
            plugin.processBlock (inputs.data(), outputs.data(), size);

        // std::clock() counts processor time of the whole process, not time on the wall, so the
        // work of other threads is included. A quarter of a second spent on 10 seconds of sound
        // prints 2.5 %.
        const auto duration = (double) (std::clock() - begin) / CLOCKS_PER_SEC;
        showFaults();
        std::cout << 100.0 * duration / seconds << " % of one core\n";
    }

    void showFaults() const
    {
        for (auto& fault : plugin.audioFaults())
            std::cout << "may come late: " << fault << "\n";
    }

    // Opens the window at its first use and keeps it for later options, so clicks from one
    // --script still count in the next. The scale is read only at that moment; a later --scale
    // does not change an open window.
    Editor& window()
    {
        if (editor == nullptr)
            editor = std::make_unique<Editor> (plugin, scale);

        return *editor;
    }

    void script (std::string actions)
    {
        // If the text names a file that can be opened, its content takes the place of the text.
        // Semicolons become line ends in both cases, so a typed text can't contain one.
        if (std::ifstream file (actions); file)
            actions.assign (std::istreambuf_iterator<char> (file), {});

        std::replace (actions.begin(), actions.end(), ';', '\n');
        std::istringstream lines (actions);

        for (std::string line; std::getline (lines, line);)
            if (line.find_first_not_of (" \t") != std::string::npos)
                act (line);
    }

    void act (const std::string& line)
    {
        std::istringstream words (line);
        std::string action, rest;
        // std::ws drops the blanks after the action, so a text or file name begins with its first
        // character. What follows, inner blanks included, stays in rest as it is.
        words >> action >> std::ws;
        std::getline (words, rest);

        const auto at = [places = numbers (rest)] (size_t index) { return places.at (index); };
        // Opens the window for every action, even for "calls" or "wait", which means that the
        // calls shown include those made while it opened.
        auto& w = window();

        const std::map<std::string, std::function<void()>> actions {
            { "move", [&] { w.moveTo (at (0), at (1)); } },
            { "click", [&] { w.click (at (0), at (1)); } },
            { "rightclick", [&] { w.click (at (0), at (1), Editor::right); } },
            { "dblclick", [&] { w.doubleClick (at (0), at (1)); } },
            { "drag", [&] { w.drag (at (0), at (1), at (2), at (3)); } },
            { "wheel", [&] { w.wheel (at (0), at (1), at (2)); } },
            { "press", [&] { w.moveTo (at (0), at (1)); w.press(); } },
            { "release", [&] { w.release(); } },
            { "type", [&] { w.type (rest); } },
            { "key", [&] { w.key (rest); } },
            { "hold", [&] { w.holdKey (rest); } },
            { "unhold", [&] { w.releaseKey (rest); } },
            { "wait", [&] { w.idle (at (0)); } },
            { "shot", [&] { w.screenshot().writePng (rest); } },
            { "screen", [&] { w.wholeScreen().writePng (rest); } },
            { "calls", [&] { showCalls(); } },
        };

        const auto found = actions.find (action);

        if (found == actions.end())
            throw std::runtime_error ("unknown action: " + line);

        try
        {
            found->second();
        }
        catch (const std::out_of_range&)
        {
            // "click 20" has no second number, so at (1) throws. The message is replaced by one
            // that shows the line, as the standard one would not tell which action of a script it
            // was.
            throw std::runtime_error ("numbers are missing: " + line);
        }
    }

    void showCalls()
    {
        // names.at() throws for an opcode that is not in this table, so every opcode that
        // hostCalls() can return needs an entry here.
        const std::map<int, const char*> names { { vst2::audioMasterAutomate, "set" },       { vst2::audioMasterBeginEdit, "begin" },
                                                 { vst2::audioMasterEndEdit, "end" },        { vst2::audioMasterIOChanged, "io changed" },
                                                 { vst2::audioMasterUpdateDisplay, "update display" }, { vst2::audioMasterSizeWindow, "size" } };

        for (auto& call : plugin.hostCalls())
            std::cout << names.at (call.opcode) << " " << call.index << " " << call.value << "\n";

        // Clearing makes each "calls" show only what has come since the one before.
        plugin.clearHostCalls();
    }

    // The order of these two matters: members are destroyed in reverse, so the window goes before
    // the plug-in that it was made from.
    Plugin plugin;
    std::unique_ptr<Editor> editor;
    std::string input;
    std::vector<Note> notes;
    std::vector<int> blocks { 512 };
    double rate = 48000.0;
    float scale = 1.0f;
};

/** Runs this program again on a display of its own when it is going to open a window and there is none. */
void findDisplay (char** arguments)
{
    bool opensWindow = false;

    for (auto** argument = arguments; *argument != nullptr; ++argument)
        opensWindow |= std::strcmp (*argument, "--shot") == 0 || std::strcmp (*argument, "--script") == 0;

    // The program that is started again passes here too. With DISPLAY set it returns at this
    // point, which is what ends the cycle.
    if (std::getenv ("DISPLAY") != nullptr || ! opensWindow)
        return;

    // The link in /proc leads to the running executable itself, whatever arguments[0] says and
    // wherever the program was started from.
    std::string script = WITH_DISPLAY, program = std::filesystem::read_symlink ("/proc/self/exe");
    std::vector<char*> all { script.data(), program.data() };

    for (auto** argument = arguments + 1; *argument != nullptr; ++argument)
        all.push_back (*argument);

    // execv() finds the end of the arguments by this null pointer. The strings above have to live
    // until the call, since the list only points into them.
    all.push_back (nullptr);
    // Comes back only on failure; main() then goes on without a display. On success the script
    // takes over this process with the program and its arguments.
    execv (script.c_str(), all.data());
}

} // namespace

int main (int count, char** arguments)
{
    if (count < 2 || std::strcmp (arguments[1], "--help") == 0)
    {
        std::cout << help;
        return count < 2 ? 2 : 0;
    }

    // Has to come before the plug-in is loaded, because starting again throws away everything this
    // process has done.
    findDisplay (arguments);

    try
    {
        Session session (arguments[1]);

        if (count == 2)
            session.list();

        for (int i = 2; i < count; ++i)
        {
            if (std::strcmp (arguments[i], "--list") == 0)
                session.list();
            else if (i + 1 < count)
            {
                // The next argument is taken as the value whatever it looks like. Options before
                // one that fails have already been carried out, and files they wrote remain.
                session.run (arguments[i], arguments[i + 1]);
                ++i;
            }
            else
                throw std::runtime_error (std::string (arguments[i]) + " needs a value; --help says which");
        }
    }
    catch (const std::exception& error)
    {
        std::cerr << "vsthost: " << error.what() << "\n";
        return 1;
    }
}
