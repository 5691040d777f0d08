#pragma once

#include <algorithm>
#include <cstring>
#include <emmintrin.h>

namespace Dsp
{

/** The same moment of the left and the right channel. */
using Frame = double __attribute__ ((vector_size (16)));

inline Frame limit (Frame frame, double size) noexcept
{
    return _mm_max_pd (_mm_set1_pd (-size), _mm_min_pd (_mm_set1_pd (size), frame));
}

/** Two frames in single precision (left, right, left, right) that are calculated side by side. */
using FramePair = float __attribute__ ((vector_size (16)));

inline FramePair loadFrames (const float* first, const float* second) noexcept
{
    double halves[2]; // a frame fits into one
    std::memcpy (halves, first, sizeof (double));
    std::memcpy (halves + 1, second, sizeof (double));
    return (FramePair) _mm_setr_pd (halves[0], halves[1]);
}

inline void storeFrames (FramePair pair, float* first, float* second) noexcept
{
    std::memcpy (first, &pair, sizeof (double));
    std::memcpy (second, reinterpret_cast<const char*> (&pair) + sizeof (double), sizeof (double));
}

/** Calls `step (Frame*, int count)` for one short run after the other and writes back what it leaves there. `right` may be
    null. A sample that is not finite counts as 0.
*/
template <typename Step>
void forEachRun (float* left, float* right, int numSamples, Step&& step) noexcept
{
    constexpr int longestRun = 256;
    Frame frames[longestRun];

    const auto finite = [] (__m128 x)
    {
        return _mm_and_ps (x, _mm_cmpeq_ps (_mm_sub_ps (x, x), _mm_setzero_ps()));
    };

    for (int start = 0; start < numSamples; start += longestRun)
    {
        const int count = std::min (longestRun, numSamples - start), inFours = count & ~3;
        auto* const l = left + start;
        auto* const r = right != nullptr ? right + start : l;

        for (int i = 0; i < inFours; i += 4)
        {
            const auto l4 = finite (_mm_loadu_ps (l + i)), r4 = finite (_mm_loadu_ps (r + i));
            const auto first = _mm_unpacklo_ps (l4, r4), second = _mm_unpackhi_ps (l4, r4);
            frames[i] = _mm_cvtps_pd (first);
            frames[i + 1] = _mm_cvtps_pd (_mm_movehl_ps (first, first));
            frames[i + 2] = _mm_cvtps_pd (second);
            frames[i + 3] = _mm_cvtps_pd (_mm_movehl_ps (second, second));
        }

        for (int i = inFours; i < count; ++i)
            frames[i] = _mm_cvtps_pd (finite (_mm_setr_ps (l[i], r[i], 0.0f, 0.0f)));

        step (frames, count);

        for (int i = 0; i < inFours; i += 4)
        {
            const auto first = _mm_movelh_ps (_mm_cvtpd_ps (frames[i]), _mm_cvtpd_ps (frames[i + 1]));
            const auto second = _mm_movelh_ps (_mm_cvtpd_ps (frames[i + 2]), _mm_cvtpd_ps (frames[i + 3]));
            _mm_storeu_ps (r + i, _mm_shuffle_ps (first, second, _MM_SHUFFLE (3, 1, 3, 1)));
            _mm_storeu_ps (l + i, _mm_shuffle_ps (first, second, _MM_SHUFFLE (2, 0, 2, 0)));
        }

        for (int i = inFours; i < count; ++i)
        {
            const auto both = _mm_cvtpd_ps (frames[i]);
            r[i] = _mm_cvtss_f32 (_mm_shuffle_ps (both, both, 1));
            l[i] = _mm_cvtss_f32 (both);
        }
    }
}

} // namespace Dsp
