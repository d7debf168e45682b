#pragma once

// The named poses and the motions of a figure. kit/figures/README.md describes their statements.

#include "kit/figures/Motion.h"

namespace kit::figures {

class Repertoire {
public:
    explicit Repertoire(const Skeleton& skeleton)
        : m_skeleton(skeleton) {}

    // The builder then adds to the repertoire, which must live as long as it does.
    void AddStatements(shapes::Builder& builder);

    // Poses and motions of the supermodel can be named, but stay its own.
    void Inherit(const Repertoire& supermodel);

    const std::vector<Motion>& Own() const { return m_own; }

private:
    Motion& Current(const shapes::Call& call);
    Pose ReadPoses(shapes::Call& call, size_t firstWord) const;
    void ReadMotion(shapes::Call& call, Motion::Kind kind);
    void ReadKey(shapes::Call& call);
    void ReadWave(shapes::Call& call);
    void ReadGait(shapes::Call& call);
    void ReadTrack(shapes::Call& call);
    void ReadEvent(shapes::Call& call);

    const Skeleton& m_skeleton;
    std::map<std::string, Pose> m_poses;
    std::map<std::string, Motion> m_known;
    std::vector<Motion> m_own;
    std::optional<Motion> m_current;
};

} // namespace kit::figures
