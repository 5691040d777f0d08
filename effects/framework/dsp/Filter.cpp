/*
 * Keeps the parameter values of a design and matches them by kind between designs; the setters all
 * end in setParams, which passes only changes on to applyParams.
 */
#include "effects/framework/dsp/Filter.h"

namespace Dsp
{

void Filter::setParams (const ParamValues& values) noexcept
{
    if (values == params)
        return;

    // Stored first because applyParams may read them back through getParams, as
    // SmoothedFilterDesign does in clearState.
    params = values;
    applyParams (params);
}

ParamValues Filter::defaultParams() const noexcept
{
    ParamValues values {};

    for (int i = 0; i < paramCount(); ++i)
        values[(size_t) i] = paramDescriptor (i).defaultValue;

    return values;
}

int Filter::findParam (ParamKind wanted) const noexcept
{
    for (int i = paramCount(); --i >= 0;)
        if (paramDescriptor (i).kind == wanted)
            return i;

    return -1;
}

void Filter::setParamByKind (ParamKind wanted, double nativeValue) noexcept
{
    if (const auto index = findParam (wanted); index >= 0)
    {
        // Works on a copy, since setParams would see no difference if params itself were changed.
        auto values = params;
        values[(size_t) index] = nativeValue;
        setParams (values);
    }
}

void Filter::copyParamsFrom (const Filter& other) noexcept
{
    auto values = defaultParams();

    for (int i = 0; i < paramCount(); ++i)
    {
        const auto descriptor = paramDescriptor (i);

        if (const auto index = other.findParam (descriptor.kind); index >= 0)
            values[(size_t) i] = descriptor.clamp (other.params[(size_t) index]);
    }

    setParams (values);
}

} // namespace Dsp
