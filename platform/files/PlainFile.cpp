#include "PlainFile.h"

#include <filesystem>

namespace corvane
{

bool isPlainFile (const juce::File& file)
{
    std::error_code failure;
    return std::filesystem::is_regular_file (file.getFullPathName().toStdString(), failure);
}

} // namespace corvane
