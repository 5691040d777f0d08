/*
 * Turns a stored sample path into the entries of a preset menu. Each query goes through getBank,
 * which reads a bank the first time its path is asked for and then answers from the map. Entry 0
 * is the whole bank, so preset n stands at index n - 1.
 */
#include "instrument/shell/SamplePresets.h"

#include "instrument/model/LibraryLocation.h"

namespace fennik
{

const SamplePresets::Bank& SamplePresets::getBank (const juce::String& samplePath)
{
    const auto [entry, isNew] = banks.try_emplace (samplePath);
    Bank& bank = entry->second;

    if (isNew && samplePath.isNotEmpty())
    {
        const juce::File file = resolveLibraryPath (samplePath), parent = file.getParentDirectory();
        // When the parent is a file, the last part names a preset within it: "a.sf2/Soft" gives
        // the path "a.sf2". Former names are read only if the current ones lack that preset.
        const bool isPreset = parent.existsAsFile();
        bank.path = isPreset ? samplePath.upToLastOccurrenceOf ("/", false, false) : samplePath;
        bank.presets = manager->getPresetNames (isPreset ? parent : file);

        if (isPreset && ! bank.presets.contains (file.getFileName()))
            bank.formerNames = manager->getPresetNames (parent, &ZoneGroup::formerName);
    }

    return bank;
}

juce::String SamplePresets::getText (const juce::String& samplePath, int number)
{
    const Bank& bank = getBank (samplePath);

    if (number == 0)
        return bank.presets.isEmpty() ? "No presets" : "All presets";

    return bank.presets[number - 1];
}

int SamplePresets::getNumber (const juce::String& samplePath)
{
    const Bank& bank = getBank (samplePath);
    const juce::String name = samplePath.fromLastOccurrenceOf ("/", false, false);
    // A name found in neither list gives -1 + 1 = 0, the whole bank.
    return samplePath == bank.path ? 0 : std::max (bank.presets.indexOf (name), bank.formerNames.indexOf (name)) + 1;
}

juce::String SamplePresets::getPath (const juce::String& samplePath, int number)
{
    const Bank& bank = getBank (samplePath);
    const juce::String preset = bank.presets[number - 1];
    return preset.isEmpty() ? bank.path : bank.path + "/" + preset;
}

void SamplePresets::lookAgain()
{
    // Only entries without presets are dropped, so the next query reads them anew.
    for (auto bank = banks.begin(); bank != banks.end();)
        bank = bank->second.presets.isEmpty() ? banks.erase (bank) : std::next (bank);
}

} // namespace fennik
