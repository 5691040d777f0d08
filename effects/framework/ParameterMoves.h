#pragma once

#include "EffectParameter.h"
#include "ProgramIDs.h"

namespace corvane
{

/** What the user has turned in one step, however many values a drag went through.

    A parameter that the host has moved since then stays where the host wants it, whether the step is undone or done again.
*/
class ParameterMoves : public juce::UndoableAction
{
public:
    struct Move
    {
        EffectParameter* parameter;
        float before, after; ///< normalised
    };

    ParameterMoves (juce::AudioProcessorValueTreeState& s, std::vector<Move> m) : state (s), moves (std::move (m)) {}

    bool perform() override
    {
        for (const auto& [parameter, before, after] : moves)
            moveFrom (*parameter, before, after);

        return true;
    }

    bool undo() override
    {
        for (const auto& [parameter, before, after] : moves)
            moveFrom (*parameter, after, before);

        return true;
    }

    int getSizeInUnits() override { return (int) (sizeof (*this) + moves.size() * sizeof (Move)); }

    juce::UndoableAction* createCoalescedAction (juce::UndoableAction* next) override
    {
        const auto* later = dynamic_cast<const ParameterMoves*> (next);

        if (later == nullptr)
            return nullptr;

        auto all = moves;

        for (const auto& move : later->moves)
        {
            const auto known = std::find_if (all.begin(), all.end(), [&] (auto& m) { return m.parameter == move.parameter; });

            if (known != all.end())
                known->after = move.after;
            else
                all.push_back (move);
        }

        return new ParameterMoves (state, std::move (all));
    }

private:
    void moveFrom (EffectParameter& parameter, float from, float to) const
    {
        constexpr auto rounding = 1.0e-6f; // by hosts that send back what they are told
        const auto value = parameter.getValue();

        if (value == to || std::abs (value - parameter.getSettled (from)) > rounding)
            return;

        parameter.setValueNotifyingHost (to);

        // At once: whatever changes in a parameter's part of the state, the state then sets the parameter to the value there
        state.state.getChildWithProperty (ids::id, parameter.paramID)
            .setProperty (ids::value, state.getRawParameterValue (parameter.paramID)->load(), nullptr);
    }

    juce::AudioProcessorValueTreeState& state;
    const std::vector<Move> moves;
};

} // namespace corvane
