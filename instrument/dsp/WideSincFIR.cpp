#include "WideSincFIR.h"

#include <algorithm>
#include <cmath>

namespace fennik
{

WideSincFIR::WideSincFIR (float speed)
{
    constexpr float pi = 3.1415927f;

    // What would fold back into hearing is damped. Towards 2, the outer weights vanish: what remains is the kernel that plays from
    // there on, so that a glide doesn't tell where one takes over from the other.
    const float cutoff = std::max (0.5f, 1.0f / speed - 0.1f);
    const float outerLevel = 1.0f - std::pow (speed - 1.0f, 4.0f);

    for (int row = 0; row <= numRows; ++row)
    {
        auto& weights = rows[row].weights;
        float sum = 0.0f;

        for (int i = 0; i < numWeights; ++i)
        {
            const float distance = (float) row / (float) numRows + (float) (numWeights / 2 - 1 - i);
            const float x = pi * distance * cutoff;
            const float sinc = x == 0.0f ? 1.0f : std::sin (x) / x;
            const float window = 0.54f + 0.46f * std::cos (pi / 8.0f * distance);
            const bool isOuter = i < numWeights / 4 || i >= numWeights * 3 / 4;
            sum += weights[i] = window * sinc * (isOuter ? outerLevel : 1.0f);
        }

        for (auto& weight : weights)
            weight /= sum;
    }

    for (int row = 0; row < numRows; ++row)
        for (int i = 0; i < numWeights; ++i)
            rows[row].stepsToNext[i] = rows[row + 1].weights[i] - rows[row].weights[i];
}

} // namespace fennik
