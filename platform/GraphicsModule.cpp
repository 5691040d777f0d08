// JUCE's graphics module. By itself it would open every font of the machine, often thousands, before any plug-in writes its
// first text. Here it does so only once a font is needed that the plug-in doesn't bring along.

#include <cstdlib>
#include <stdlib.h>

static bool needsSystemFonts = false;

/** JUCE looks for the fonts' folders in an environment variable before it asks the system. */
static const char* getFontPath (const char* variable)
{
    return needsSystemFonts ? std::getenv (variable) : "/dev/null";
}

static void loadSystemFonts();

// The constructor that sets this member runs when the first such font is looked for
#define defaultSans(name) defaultSans ((loadSystemFonts(), name))
#define getenv getFontPath
#include <juce_graphics/juce_graphics.cpp>

static void loadSystemFonts()
{
    // The next who asks for the list gets a new one
    needsSystemFonts = true;
    juce::FTTypefaceList::deleteInstance();
}
