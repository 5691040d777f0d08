#pragma once

#include <algorithm>

namespace fennik
{

/** A length of notes to which delays, LFOs and the arpeggiator lock. */
struct TempoDivision
{
    float midiClocks; ///< 24 to a quarter note
    const char* name;
};

inline constexpr TempoDivision delayDivisions[] {
    { 0.5f, "1/128t" }, { 0.5625f, "1/256." }, { 0.75f, "1/128" }, { 1.0f, "1/64t" }, { 1.125f, "1/128." }, { 1.5f, "1/64" },
    { 2.0f, "1/32t" },  { 2.25f, "1/64." },    { 3.0f, "1/32" },   { 4.0f, "1/16t" }, { 4.5f, "1/32." },    { 6.0f, "1/16" },
    { 8.0f, "1/8t" },   { 9.0f, "1/16." },     { 12.0f, "1/8" },   { 16.0f, "1/4t" }, { 18.0f, "1/8." },    { 24.0f, "1/4" },
    { 32.0f, "1/2t" },  { 36.0f, "1/4." },     { 48.0f, "1/2" },   { 64.0f, "1/1t" }, { 72.0f, "1/2." },    { 96.0f, "1" }
};

/** From slow to fast: the straight lengths, then the dotted ones, then the triplets. */
inline constexpr TempoDivision clockRates[] {
    { 1536.0f, "16" },   { 768.0f, "8" },     { 384.0f, "4" },      { 192.0f, "2" },       { 96.0f, "1" },
    { 48.0f, "1/2" },    { 24.0f, "1/4" },    { 12.0f, "1/8" },     { 6.0f, "1/16" },      { 3.0f, "1/32" },
    { 1.5f, "1/64" },    { 0.75f, "1/128" },  { 1152.0f, "12" },    { 576.0f, "6" },       { 288.0f, "3" },
    { 144.0f, "1 1/2" }, { 72.0f, "1/2." },   { 36.0f, "1/4." },    { 18.0f, "1/8." },     { 9.0f, "1/16." },
    { 4.5f, "1/32." },   { 2.25f, "1/64." },  { 1.125f, "1/128." }, { 0.5625f, "1/256." }, { 1024.0f, "10 2/3" },
    { 512.0f, "5 1/3" }, { 256.0f, "2 2/3" }, { 128.0f, "1 1/3" },  { 64.0f, "1/1t" },     { 32.0f, "1/2t" },
    { 16.0f, "1/4t" },   { 8.0f, "1/8t" },    { 4.0f, "1/16t" },    { 2.0f, "1/32t" },     { 1.0f, "1/64t" },
    { 0.5f, "1/128t" }
};

/** The division that a parameter's normalised value chooses. */
template <size_t count>
constexpr const TempoDivision& getTempoDivision (const TempoDivision (&divisions)[count], float normalised) noexcept
{
    return divisions[normalised > 0.0f ? std::min ((int) (std::min (normalised, 1.0f) * (float) count), (int) count - 1) : 0];
}

} // namespace fennik
