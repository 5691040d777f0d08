#pragma once

/** The bytes of a resource file that the build put into the plug-in. */
struct EmbeddedFile
{
    const char* data;
    int size;
};
