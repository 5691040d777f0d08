#pragma once

#include "instrument/model/BaseDocument.h"

namespace fennik
{

/** One of the instrument's effect buses. */
class BusDocument : public BaseDocument
{
public:
    BusDocument (BaseDocument* parent, int part) : BaseDocument (parent, DocumentType::bus, part) {}
};

} // namespace fennik
