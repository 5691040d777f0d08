#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace corvane
{

class CorvaneAudioProcessor;

/** Lists an effect's programs as their files lie in folders, the factory's before the user's. An item's ID is its program's
    index plus firstItemID.
*/
juce::PopupMenu createProgramMenu (CorvaneAudioProcessor&, int firstItemID);

} // namespace corvane
