#pragma once

// The traces of a script that runs: makes them for the places that it reaches often, and runs them.
//
// Only numbers and objects are handled here. Texts, structures and commands, errors in the stack, and the
// last instructions before the limit are left to the interpreter: a run ends in front of them.

#include "core/script/ScriptRun.h"
#include "core/script/ScriptTrace.h"

#include <memory>
#include <span>
#include <vector>

class ScriptTraces {
public:
    ScriptTraces(std::span<const char> code, ScriptRun& run)
        : m_code(code)
        , m_run(run) {}

    // The script has jumped back: from now on it is worth watching.
    void Watch() {
        if (m_places.empty())
            m_places.resize(m_code.size());
    }

    // Counts the visits of a place, and tells whether a trace starts there.
    bool IsReady(int place) {
        if (static_cast<size_t>(place) >= m_places.size())
            return false;
        int16_t& visits = m_places[place];
        return visits >= FirstTrace || (visits != Never && ++visits == FirstTrace && Make(place));
    }

    // From a place that is ready, until the script has ended or the interpreter must go on. 0 or an error.
    int Run(int& place);

private:
    // A place has the number of its visits, and then that of its trace.
    static constexpr int16_t Never = -1, FirstTrace = 8;
    static constexpr size_t MaximumTraces = 1000;

    bool Make(int place);
    bool HasRoom(const ScriptTrace& trace);
    bool Fits(const ScriptTrace& trace);
    ScriptTrace* Find(int place);
    void Connect(TraceStep& exit, const ScriptTrace& next) const;
    bool HasTypes(const std::vector<TraceGuard>& guards, int origin) const;

    std::span<const char> m_code;
    ScriptRun& m_run;
    std::vector<int16_t> m_places;
    std::vector<std::unique_ptr<ScriptTrace>> m_traces;
};
