#pragma once

// The movie that plays when nobody has touched the main menu for a while.

#include "core/base/CExoString.h"

class CAttractMode {
public:
    // Returns when the movie has ended or was skipped.
    bool BeginAttractMode();
    const CExoString& GetLoadMovie() const { return m_sMovie; }

private:
    CExoString m_sMovie = "attract";
};
