#pragma once

#include "BiQuadFilter.h"
#include "MultiLFO.h"
#include "instrument/common/StoredNumbers.h"
#include "instrument/common/ValueMeanings.h"

#include <algorithm>
#include <cmath>

namespace fennik
{

// What the values of parameters mean to the devices that they move. Displays of the same parameters need to know it, too.

/** The part of the sample rate that the cutoff's note has. */
inline float toCutoff (float x, float samplePeriod) noexcept
{
    return 440.0f * samplePeriod * std::exp2 ((toCutoffNote (x) - 69.0f) / 12.0f);
}

/** What an item of a list of choices stands for. */
template <typename Choice, std::size_t number>
constexpr Choice choose (const Choice (&choices)[number], float item) noexcept
{
    return choices[(std::size_t) std::clamp (item, 0.0f, (float) (number - 1))];
}

inline constexpr MultiLFO::Shape lfoShapes[] {
    MultiLFO::Shape::sine,         MultiLFO::Shape::triangle,       MultiLFO::Shape::pulse,         MultiLFO::Shape::positivePulse,
    MultiLFO::Shape::sawDown,      MultiLFO::Shape::fourStepsUp,    MultiLFO::Shape::eightStepsUp,  MultiLFO::Shape::sampleAndHold,
    MultiLFO::Shape::noise,        MultiLFO::Shape::sawUp,          MultiLFO::Shape::fourStepsDown, MultiLFO::Shape::eightStepsDown
};

inline constexpr BiQuadFilter::Type eqLowTypes[] { BiQuadFilter::Type::lowShelf, BiQuadFilter::Type::peak, BiQuadFilter::Type::highPass };
inline constexpr BiQuadFilter::Type eqHighTypes[] { BiQuadFilter::Type::highShelf, BiQuadFilter::Type::peak, BiQuadFilter::Type::lowPass };

static_assert (std::size (lfoShapes) == numLfoShapes && std::size (eqLowTypes) == numEqTypes && std::size (eqHighTypes) == numEqTypes);

} // namespace fennik
