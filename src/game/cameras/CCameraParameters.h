#pragma once

// How the camera frames the player in one room. The room owns its parameters, which come from the area's art
// settings.

#include "game/cameras/CBezierTrack.h"

#include <memory>

class CCameraParameters {
public:
    void Reset() { *this = {}; }
    void SetBezierTrack(std::unique_ptr<CBezierTrack> track) { m_pBezierTrack = std::move(track); }

    std::unique_ptr<CBezierTrack> m_pBezierTrack; // null in a room without a track camera
    float m_fCamFOV = 60;                         // in degrees
    float m_fCamDistance = 4;
    float m_fCamHeight = 2;
    float m_fCamTargetOffset = 0;
    float m_fCamTransTime = 0;
    float m_fCamHeightMax = 3;
    std::array<int, 2> m_anCamTransitions{};
    int m_bCamGroundFollow = 1;
    int m_bCamAllowFirstPerson = 1;
};
