#pragma once

#include <functional>

constexpr int benchmarkSampleRate = 48000, benchmarkBlockSize = 512;

/** What a second of sound costs, as a ratio to the reference loop. The function processes the block at a position of the second. */
double costOfASecond (const std::function<void (int position)>& processBlock);

/** What a block costs that comes only once, in the same unit. Each round makes it possible anew with prepare(). */
double costOfABlock (const std::function<void()>& prepare, const std::function<void()>& processBlock);
