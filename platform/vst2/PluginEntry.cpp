// JUCE's VST 2 client, with an entry point of our own around it: JUCE fills in the effect record's program count once,
// but presets that are saved later must reach the host too.

#define VSTPluginMain createEffect
#include <juce_audio_plugin_client/juce_audio_plugin_client_VST2.cpp>
#undef VSTPluginMain

#include "effects/framework/HostConnection.h"

extern "C" __attribute__ ((visibility ("default"))) Vst2::AEffect* VSTPluginMain (Vst2::audioMasterCallback host)
{
    auto* effect = createEffect (host);

    if (effect != nullptr)
        effect->dispatcher (effect, Vst2::effVendorSpecific, corvane::hostConnectionIndex, corvane::hostConnectionValue,
                            &effect->numPrograms, 0.0f);

    return effect;
}
