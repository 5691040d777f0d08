/*
 * Hooks the error codes from 1 to 255 of one display connection, so that Xlib calls no error
 * handler for them.
 */
#include "DisplayErrors.h"

#include <X11/Xlibint.h>

namespace corvane
{

static Bool ignore (Display*, XErrorEvent*, xError*) { return False; }

bool ignoreErrors (Display* display)
{
    constexpr int largestCode = 255;
    bool isNew = false;

    for (int code = 1; code <= largestCode; ++code)
        isNew = XESetWireToError (display, code, ignore) != ignore;

    return isNew;
}

} // namespace corvane
