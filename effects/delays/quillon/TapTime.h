#pragma once

#include "QuillonProcessor.h"
#include "effects/editor/BoundParameter.h"

namespace corvane
{

/** Moves a tap in time, on the grid or freely. Changes belong to one gesture until it ends, here or with the object. */
class TapTime
{
public:
    TapTime (MultiTapAudioProcessor&, int tap);

    /** Goes as near to this time as the grid allows. */
    void set (double seconds);

    /** Prepares the tap for a change between grid and free time, so that it stays where it is. */
    void copyToOtherMode();

    void endGesture();

private:
    void set (double seconds, bool onGrid);

    const MultiTapAudioProcessor& processor;
    const int tap;
    BoundParameter milliseconds, step;
};

} // namespace corvane
