/*
 * Judges addresses by their text alone, without taking them apart or connecting to anything.
 */
#include "WebAddress.h"

namespace corvane
{

bool isPlainHttpsAddress (const juce::String& address)
{
    return address.startsWith ("https://") && address.length() > 8 && address.length() < 2000
           && address.containsOnly ("abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789-._~:/?#[]@!&()*+,;=%");
}

bool isTrustworthyService (const juce::String& address)
{
    return address.startsWith ("https://") || address.startsWith ("http://127.0.0.1:");
}

} // namespace corvane
