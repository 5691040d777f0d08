#pragma once

#include <memory>

namespace Ostrake
{

/** The spectrum of 2^order real samples, and back.

    A spectrum is half as many complex numbers (real part, imaginary part), scaled so that a cosine of amplitude 1 in bin k
    has length 1 there; bin 0 holds twice the mean. What comes back has the level that went in.
*/
class FFT
{
public:
    static std::unique_ptr<FFT> create (int order);

    virtual ~FFT() = default;

    /** In place, the buffer has room for twice the samples, and the spectrum has one bin more: the highest frequency's. */
    virtual void forwardInPlace (float* data) const = 0;
    virtual void inverseInPlace (float* data) const = 0;

    /** The highest frequency's bin is left out. */
    virtual void forward (const float* samples, float* spectrum) const = 0;
    virtual void inverse (const float* spectrum, float* samples) const = 0;
};

} // namespace Ostrake
