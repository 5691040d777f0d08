/*
 * Renders MIDI notes as a sine and, when the "Fault" parameter asks for it, misbehaves at the
 * start of each audio call. For two of the faults the audio thread hands a job to a worker thread
 * through one atomic and spins until the worker has set it back to nothing.
 */
#include <juce_audio_processors/juce_audio_processors.h>

#include <fstream>
#include <thread>

/** Plays one note at a time as a sine, and can do in its audio call what no plug-in may, or none of ours does. */
class Synth : public juce::AudioProcessor
{
public:
    Synth() : AudioProcessor (BusesProperties().withOutput ("Output", juce::AudioChannelSet::stereo()))
    {
        addParameter (fault = new juce::AudioParameterChoice ({ "fault", 1 }, "Fault", { "None", "Allocates", "Waits for a worker that allocates",
                                                                                         "Waits for a worker that reads a file",
                                                                                         "Has news for the host" }, 0));
    }

    ~Synth() override
    {
        // Before the join, as the worker runs until it reads quit.
        job = quit;
        worker.join();
    }

    void processBlock (juce::AudioBuffer<float>& buffer, juce::MidiBuffer& midi) override
    {
        misbehave (fault->getIndex());
        auto event = midi.begin();

        for (int i = 0; i < buffer.getNumSamples(); ++i)
        {
            // Events come in order of time, so one iterator passes through them once and each
            // takes effect at its own sample.
            for (; event != midi.end() && (*event).samplePosition == i; ++event)
                if (const auto message = (*event).getMessage(); message.isNoteOnOrOff())
                {
                    level = message.getFloatVelocity() * (message.isNoteOn() ? 1.0f : 0.0f);
                    // Radians per sample: key 69 at 48000 Hz gives 2 pi * 440 / 48000, about
                    // 0.0576.
                    step = juce::MathConstants<double>::twoPi * message.getMidiNoteInHertz (message.getNoteNumber()) / getSampleRate();
                    phase = 0.0;
                }

            for (int channel = 0; channel < 2; ++channel)
                buffer.setSample (channel, i, level * (float) std::sin (phase));

            phase += step;
        }
    }

    bool isBusesLayoutSupported (const BusesLayout& layout) const override { return layout.getMainOutputChannelSet() == juce::AudioChannelSet::stereo(); }
    const juce::String getName() const override { return "TestSynth"; }
    bool acceptsMidi() const override { return true; }
    bool producesMidi() const override { return false; }
    void prepareToPlay (double, int) override {}
    void releaseResources() override {}
    double getTailLengthSeconds() const override { return 0.0; }
    bool hasEditor() const override { return false; }
    juce::AudioProcessorEditor* createEditor() override { return nullptr; }
    int getNumPrograms() override { return 1; }
    int getCurrentProgram() override { return 0; }
    void setCurrentProgram (int) override {}
    const juce::String getProgramName (int) override { return "Sine"; }
    void changeProgramName (int, const juce::String&) override { updateHostDisplay (ChangeDetails().withProgramChanged (true)); }
    void getStateInformation (juce::MemoryBlock&) override {}
    void setStateInformation (const void*, int) override {}

private:
    // The order must match the choices of the parameter, whose index misbehave takes as a job:
    // choice 2, "Waits for a worker that allocates", is allocateAside.
    enum Job { nothing, allocate, allocateAside, readAside, tellHost, quit };

    void misbehave (int wanted)
    {
        if (wanted == allocate)
            memory = std::make_unique<int> (wanted);

        if (wanted == tellHost) // which the message thread does
            updateHostDisplay (ChangeDetails().withProgramChanged (true));

        if (wanted != allocateAside && wanted != readAside)
            return;

        // Yielding is not among the calls that RealtimeWatch notes, so what it finds here comes
        // from the worker.
        for (job = wanted; job != nothing;)
            std::this_thread::yield();
    }

    void work()
    {
        for (int current = job; current != quit; current = job)
        {
            if (current == allocateAside)
                memory = std::make_unique<int> (current);
            else if (current == readAside)
                std::ifstream ("/dev/null").get();

            // Only the job just done is cleared. A plain store could wipe out a quit that came
            // meanwhile, and the destructor's join would wait forever.
            job.compare_exchange_strong (current, nothing);
            std::this_thread::yield();
        }
    }

    juce::AudioParameterChoice* fault;
    // Both threads write it, but not at once: the audio thread waits while the worker does its
    // job.
    std::unique_ptr<int> memory;
    std::atomic<int> job { nothing };
    // Declared after memory and job, since the thread starts at once and uses both.
    std::thread worker { [this] { work(); } };

    float level = 0.0f;
    double phase = 0.0, step = 0.0;
};

juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter();
juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter() { return new Synth; }
