#pragma once

#include <juce_core/juce_core.h>

namespace corvane
{

/** What an effect says of itself, to the host, in its files and to the update check. */
struct PluginInfo
{
    juce::String name;             ///< also names the settings and preset folders
    juce::String descriptiveName;
    juce::String manufacturerName;
    juce::String version;
    juce::String pluginID;         ///< keys the effect's states and presets
    juce::String collectionName;
    juce::String manualFileName;   ///< lies beside the shared object
    bool isSynth = false;
    bool producesMidi = false;
    int numInputChannels = 2;
    int numOutputChannels = 2;
    int manufacturerCode = 0;
    int pluginCode = 0;
    juce::String updateServiceUrl; ///< who knows the newest version; empty: nobody is asked
    juce::String productPageUrl;   ///< where a newer version is found unless the service says better
};

#ifdef JucePlugin_Name
/** The record of the effect that is being built, from its folder's plugin.json. */
inline PluginInfo getBuiltPluginInfo()
{
    const juce::String name (JucePlugin_Name);

    return { name, JucePlugin_Desc, JucePlugin_Manufacturer, JucePlugin_VersionString, name.removeCharacters ("#"),
             PLUGIN_COLLECTION, name + " Manual.pdf", false, false, PLUGIN_INPUTS, PLUGIN_OUTPUTS,
             JucePlugin_ManufacturerCode, JucePlugin_PluginCode, UPDATE_SERVICE_URL, PRODUCT_PAGE_URL };
}
#endif

} // namespace corvane
