#pragma once

// A living floaty. Each frame it finds its place over its object and moves its panel there.

#include "game/hud/floaties/CFloatyConfig.h"
#include "gui/CGuiExtent.h"

#include <memory>

class CGameObject;
class CPanelFloaty;
class CPanelOneProgressBar;

class CFloatyObject {
public:
    virtual ~CFloatyObject();

    bool IsAlive() const { return m_nDeathTime != Dead; }
    // The time is that of the world, in microseconds.
    virtual void Update(CGameObject& object, uint64_t now) = 0;
    void SetVisible(bool visible);
    CGuiExtent GetExtent() const;
    virtual void SetExtent(const CGuiExtent& extent) {}

    uint32_t m_nID = 0;

protected:
    static constexpr uint64_t Dead = 0;
    static constexpr uint64_t Never = UINT64_MAX;

    CFloatyObject(const CFloatyConfigBase& config, std::unique_ptr<CPanelFloaty> panel);

    // The place of the hook in a creature's model. A creature without a model hides the floaty.
    void FollowHook(CGameObject& object, Vector& point);

    uint64_t m_nDeathTime = Never;
    CExoString m_sHookPart;
    std::unique_ptr<CPanelFloaty> m_pPanel;
    bool m_visible = true;
};

// A text or a picture, which rises and then ends.
class CFloatyLabel : public CFloatyObject {
public:
    explicit CFloatyLabel(const CFloatyText& config);
    explicit CFloatyLabel(const CFloatyImage& config);

    void Update(CGameObject& object, uint64_t now) override;
    void SetExtent(const CGuiExtent& extent) override;

private:
    void SetLifeAndRise(const CFloatyConfigBase& config);
    Vector FindAnchor(CGameObject& object);

    float m_fHeight = 0; // at the end
    float m_fRisePerMicrosecond = 0;
    float m_fFanX = 0;
};

// The health of a creature or a placeable. It stays until it is killed.
class CFloatyProgressBarObject : public CFloatyObject {
public:
    explicit CFloatyProgressBarObject(const CFloatyProgressBar& config);

    void Update(CGameObject& object, uint64_t now) override;

private:
    CPanelOneProgressBar& Bars();
    void ShowValues(CGameObject& object, float seconds);

    float m_fHeightOffset;
};
