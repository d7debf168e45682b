#pragma once

// Assertions and warnings of the code under test. A failed assertion fails the test, unless the test expects
// it.

#include "platform/Hooks.h"

#include <string>
#include <utility>
#include <vector>

// Takes over one of the two hooks while it lives, and keeps the texts that arrive there.
template <PlatformHooks::Listener PlatformHooks::*hook>
class RecordedDiagnostics {
public:
    RecordedDiagnostics()
        : m_previous(std::exchange(Hooks().*hook, [this](const char*, int, const char* text) {
            texts.emplace_back(text ? text : "");
        })) {}
    ~RecordedDiagnostics() { Hooks().*hook = std::move(m_previous); }
    RecordedDiagnostics(const RecordedDiagnostics&) = delete;
    RecordedDiagnostics& operator=(const RecordedDiagnostics&) = delete;

    mutable std::vector<std::string> texts;

private:
    PlatformHooks::Listener m_previous;
};

using ExpectedAssertions = RecordedDiagnostics<&PlatformHooks::assertionFailed>;
using RecordedWarnings = RecordedDiagnostics<&PlatformHooks::warningGiven>;
