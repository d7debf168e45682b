#pragma once

// Plays the game's movies, which lie in the folder "movies" beside its data.
//
// The platform shows a movie over the whole window and takes the input meanwhile, so a movie has ended when
// StartMovie returns. One that is missing ends at once. The player can skip a movie that they have seen
// before, and any movie while the application's m_bSkippableMovie is set.

#include "core/resources/CResRef.h"

class CExoMoviePlayer {
public:
    void StartMovie(const CResRef& movie);
    bool IsMoviePlaying() const { return m_bPlaying; }

    // Nobody else runs while a movie plays, so these have nothing to act on.
    void PauseMovie() {}
    void ResumeMovie() {}
    void StopMovie() {}
    void RemoveInputClass() {}

    static bool HasBeenSeen(const CResRef& movie);

private:
    void PlayBink(const CExoString& name, bool skippable);

    bool m_bPlaying = false;
};
