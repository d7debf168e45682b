#pragma once

// A trigger area of the game: a polygon on the ground that can be drawn, highlighted and hit.
//
// A trigger is a static part of a scene's rooms, in world space. Its outline runs counter-clockwise seen from
// above. Whoever made it takes it out of the scene with ZypPartTriggerDelete and then deletes it.

#include "engine/objects/Part.h"

class CZypScene;

class PartTrigger : public Part {
public:
    using Part::Part;

    PartTrigger* AsPartTrigger() override { return this; }

    // Appends the triangles of the polygon that these points of the outline form.
    void Decompose(List<int> indices);

    // The highlight is a volume that reaches this far above and below the outline. `late` selects which of
    // the scene's two highlight passes draws it.
    void SetHighlighted(bool on, float height, bool late);

    int HitCheckGeom(const Vector& start, Vector& end, Vector* hit, CHitInfo* query, float scale) override;

    // Draw shows the outline and the fill. DrawVolume is for the scene's stencil pass.
    void Draw(bool blurPass) override;
    virtual void DrawVolume();

    float m_color[4] = {}; // an alpha of 0 hides the trigger
    Vector m_boxMin{};
    Vector m_boxMax{};
    List<Vector> m_outline;
    List<Vector> m_highlightWalls;
    List<Vector> m_highlightTop;
    List<Vector> m_highlightBottom;
    void* m_userData = nullptr; // hit checks hand it back
    bool m_highlighted = false;
    float m_highlightHeight = 0;
    bool m_lateHighlight = false;
    Vector m_highlightColor{1, 1, 1};
    float m_highlightAlpha = 0.5f;
    bool m_pulse = false;
    float m_pulseRate = 1;
    bool m_additive = false;
    List<Vector> m_triangles; // three points each
};

// Unless `keepHeights` is set, the caller's points are first dropped onto the scene's static geometry. The
// colour has four floats.
PartTrigger* ZypPartTriggerCreate(CZypScene* scene, Vector* points, int count, int keepHeights,
                                  const float* color, void* userData);
void ZypPartTriggerDelete(CZypScene* scene, PartTrigger* trigger);
void ZypPartTriggerSetHighlight(PartTrigger* trigger, bool on, float height, bool late);
void ZypPartTriggerSetHighlightParams(PartTrigger* trigger, const Vector& color, float alpha, bool pulse,
                                      float pulseRate, bool additive);
