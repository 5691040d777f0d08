/*
 * Passes one scale and its own full bounds on to each scope it owns, so that their curves line up
 * when drawn over one another.
 */
#include "ScopeContainer.h"

namespace corvane
{

ScopeContainer::ScopeContainer (std::vector<std::unique_ptr<Spectroscope>> scopesToShow)
    : scopes (std::move (scopesToShow))
{
    setInterceptsMouseClicks (false, false);

    for (auto& scope : scopes)
        addAndMakeVisible (*scope);
}

void ScopeContainer::setScale (const SpectrumScale& scale)
{
    for (auto& scope : scopes)
        scope->setScale (scale);
}

void ScopeContainer::resized()
{
    for (auto& scope : scopes)
        scope->setBounds (getLocalBounds());
}

} // namespace corvane
