#pragma once

#include <cstdint>

namespace fennik
{

/** Addresses one parameter of one instance across the instrument. 0 to 39 are the host's automation slots. */
using GlobalParameterId = std::int32_t;

/** Stands for "none" wherever an id or an index is expected. */
constexpr GlobalParameterId noParameter = 0x7fffffff;

constexpr int numAutomationSlots = 40, numMacros = 32;

/** The kinds of document that have parameters; -1 stands for none. Stored files and ids rely on the numbers. */
namespace DocumentType
{
enum : int
{
    none = -1,
    automation = 0,
    instrument = 3,
    bus = 4,
    sound = 5,
    soundSource = 6,
    soundDest = 7,
    global = 11
};
}

/** Parts that are no instance of their own but stand for the one that is selected. */
constexpr int selectedSoundPart = 4094, selectedBusPart = 255;

/** What a GlobalParameterId consists of. */
struct ParameterLocation
{
    int type = DocumentType::none;
    int part = -1;
    int index = noParameter;

    constexpr bool exists() const noexcept { return type >= 0; }

    constexpr bool operator== (const ParameterLocation& other) const noexcept
    {
        return type == other.type && part == other.part && index == other.index;
    }
};

/** Takes an id apart. An id that means nothing gives a location that doesn't exist. */
constexpr ParameterLocation getParameterLocation (GlobalParameterId id) noexcept
{
    if (id < 0)
        return {};

    if (id < numAutomationSlots)
        return { DocumentType::automation, 0, id };

    const int part = (id >> 16) & 0xfff, index = id & 0xffff;

    switch (id >> 28)
    {
        case 1:
            if (part == 4093)
                return { DocumentType::soundSource, 0, index };

            return { part == 4095 ? DocumentType::soundDest : DocumentType::sound, part, index };

        case 4:
            return { DocumentType::bus, part & 0xff, index };
        case 5:
            return { DocumentType::instrument, 0, id & 0xffffff };
        case 7:
            return (id >> 24) == 0x70 ? ParameterLocation { DocumentType::global, 0, id & 0xffffff } : ParameterLocation {};
        default:
            return {};
    }
}

/** The id of index 0 of an instance. Only sounds and buses have more than one, so that the part counts for no other type. */
constexpr GlobalParameterId getPartBaseId (int type, int part) noexcept
{
    if (part < 0)
        return noParameter;

    switch (type)
    {
        case DocumentType::automation:
            return 0;
        case DocumentType::instrument:
            return 0x50000000;
        case DocumentType::bus:
            return part <= 255 ? 0x40000000 + (part << 16) : noParameter;
        case DocumentType::sound:
            return part <= 4095 ? 0x10000000 + (part << 16) : noParameter;
        case DocumentType::soundSource:
            return 0x1ffd0000;
        case DocumentType::soundDest:
            return 0x1fff0000;
        case DocumentType::global:
            return 0x70000000;
        default:
            return noParameter;
    }
}

constexpr GlobalParameterId getParameterId (int type, int part, int index) noexcept
{
    const auto base = getPartBaseId (type, part);
    return base == noParameter || index < 0 || index > 0xffff ? noParameter : base + index;
}

constexpr GlobalParameterId getParameterId (const ParameterLocation& location) noexcept
{
    return getParameterId (location.type, location.part, location.index);
}

} // namespace fennik
