#pragma once

// While one of these lives, the frame loop doesn't render the 3D scene: a panel covers all of it.

class CPreventGameFromDrawing {
public:
    CPreventGameFromDrawing() { ++m_nReferences; }
    virtual ~CPreventGameFromDrawing() { --m_nReferences; }
    CPreventGameFromDrawing(const CPreventGameFromDrawing&) = delete;
    CPreventGameFromDrawing& operator=(const CPreventGameFromDrawing&) = delete;

    static inline int m_nReferences = 0;
};
