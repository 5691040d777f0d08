#include "WebAddress.h"

namespace corvane
{

bool isPlainHttpsAddress (const juce::String& address)
{
    return address.startsWith ("https://") && address.length() > 8 && address.length() < 2000
           && address.containsOnly ("abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789-._~:/?#[]@!&()*+,;=%");
}

} // namespace corvane
