#pragma once

namespace fennik
{

/** A left and a right sample that are calculated together. */
using Stereo = float __attribute__ ((vector_size (8)));

} // namespace fennik
