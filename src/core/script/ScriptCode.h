#pragma once

// The byte code of a script, translated once for all its runs.

#include "core/script/ScriptStep.h"

#include <span>
#include <vector>

class ScriptCode {
public:
    explicit ScriptCode(std::span<const char> bytes);

    // Offset 0 is the first instruction.
    std::span<const char> GetBytes() const { return m_bytes; }

    // The step that begins at a place of the byte code, or null.
    const ScriptStep* Find(int place) const {
        const bool inside = static_cast<size_t>(place) < m_numbers.size();
        return inside && m_numbers[place] != NoStep ? &m_steps[m_numbers[place]] : nullptr;
    }

    int GetPlace(const ScriptStep* step) const { return m_places[step - m_steps.data()]; }

private:
    static constexpr int32_t NoStep = -1;

    void AddStep(const ScriptStep& step, int place);
    void ConnectJump(ScriptStep& step) const;

    std::vector<char> m_bytes;
    std::vector<ScriptStep> m_steps;
    std::vector<int32_t> m_places;  // of the steps in the byte code
    std::vector<int32_t> m_numbers; // of the steps, by their places
};
