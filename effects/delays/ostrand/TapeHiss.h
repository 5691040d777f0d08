#pragma once

#include <array>
#include <cmath>
#include <cstdint>
#include <random>

namespace corvane
{

/** Gaussian noise with a standard deviation of 1, independent on both channels and in every instance. */
class TapeHiss
{
public:
    struct Frame
    {
        float left, right;
    };

    Frame next() noexcept
    {
        random = random * 6364136223846793005u + 1442695040888963407u;
        const auto mixed = random ^ (random >> 29); // the low bits alone repeat soon
        return { quantiles.at ((std::uint32_t) (mixed >> 40)), quantiles.at ((std::uint32_t) (mixed >> 16) & 0xffffff) };
    }

private:
    /** Turns evenly spread numbers into normally distributed ones. */
    class Quantiles
    {
    public:
        Quantiles()
        {
            // Walks along the bell curve and notes where each equal share of its area ends.
            constexpr double step = 0.0005, end = 4.0, normaliser = 0.39894228;
            double area = 0.0;
            int index = 0;

            for (double x = -end; x < end; x += step)
                for (area += step * normaliser * std::exp (-0.5 * x * x); index < size && area * size > index; ++index)
                    values[(size_t) index] = (float) x;

            while (index <= size)
                values[(size_t) index++] = (float) end;
        }

        float at (std::uint32_t bits24) const noexcept
        {
            const auto index = (size_t) (bits24 >> 12);
            const auto fraction = (float) (bits24 & 0xfff) * (1.0f / 4096.0f);
            return values[index] + fraction * (values[index + 1] - values[index]);
        }

    private:
        static constexpr int size = 4096;
        std::array<float, size + 1> values;
    };

    inline static const Quantiles quantiles;
    std::uint64_t random = std::random_device()();
};

} // namespace corvane
