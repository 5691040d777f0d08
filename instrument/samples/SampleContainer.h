#pragma once

#include "ScrambledFileInputStream.h"

namespace fennik
{

/** The files in which samples of our own are kept: any sample or set, scrambled. */
namespace SampleContainer
{
constexpr auto extension = "auriksample";

std::unique_ptr<juce::FileInputStream> open (const juce::File&);
} // namespace SampleContainer

} // namespace fennik
