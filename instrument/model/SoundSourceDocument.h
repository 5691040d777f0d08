#pragma once

#include "instrument/model/MasterDocument.h"

namespace fennik
{

/** Lists, for each parameter of the selected sound, the assignments that modulate it. Never stored. */
class SoundSourceDocument : public MasterDocument
{
public:
    SoundSourceDocument() : MasterDocument (DocumentType::soundSource) { setIncludedInState (false); }

    Ptr createChildDocument (BaseDocument*, int, int) override { return {}; }
};

} // namespace fennik
