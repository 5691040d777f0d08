#pragma once

#include "effects/framework/ParameterText.h"

namespace corvane
{

/** "4.00:1" for 4. */
ValueToText getRatioToTextFunction();

/** Takes "4:1" and "4" alike, without their sign. */
TextToValue getTextToRatioFunction();

} // namespace corvane
