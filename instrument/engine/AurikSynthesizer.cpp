#include "instrument/engine/AurikSynthesizer.h"

namespace fennik
{

AurikSynthesizer::AurikSynthesizer (EngineListener& l) : listener (l) {}
AurikSynthesizer::~AurikSynthesizer() = default;

void AurikSynthesizer::prepare (std::size_t, float) {}
void AurikSynthesizer::reset() {}

void AurikSynthesizer::renderNextBlock (const float* const*, float* const*, std::size_t, MIDIBuffer&, MIDIBuffer&) {}

bool AurikSynthesizer::hasPendingInstrument() const noexcept { return false; }
void AurikSynthesizer::swapInPendingInstrument() {}
void AurikSynthesizer::setGlobalParameter (GlobalParameterId, float) {}
void AurikSynthesizer::setStringParameter (GlobalParameterId, const std::string&) {}

void AurikSynthesizer::reportChangedValue (GlobalParameterId id, float normalised) { changedValues.push ({ id, normalised }); }

void AurikSynthesizer::takeChangedValues (ParameterFifo& queue)
{
    for (ParameterFifoEntry entry; changedValues.take (entry);)
        queue.push (entry);
}

void AurikSynthesizer::beginAutomationGesture (GlobalParameterId) {}
void AurikSynthesizer::endAutomationGesture (GlobalParameterId) {}
void AurikSynthesizer::documentChanged (BaseDocument&) {}
void AurikSynthesizer::valueChanged (BaseDocument&, int, int, int, float) {}

} // namespace fennik
