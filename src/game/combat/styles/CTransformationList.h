#pragma once

// What a creature returns to when a style ends that lasts only for a while. An effect holds each such style,
// and a transformation has changed the creature's appearance as well.

#include <cstdint>
#include <memory>
#include <vector>

class CTransformation;

class CTemporaryStyle {
public:
    struct Info {
        int returnStyle = -1;
        uint64_t effectId = 0;
        int returnAppearance = -1;
    };

    virtual ~CTemporaryStyle() = default;
    virtual Info GetInfo() const { return {m_nReturnStyle, m_nEffectId}; }
    virtual CTransformation* AsCTransformation() { return nullptr; }

    int m_nStyle = -1;
    int m_nReturnStyle = -1;
    uint64_t m_nEffectId = 0;
    bool m_bEnding = false; // What the style lived on has run out, and the switch back waits for its turn.
};

class CTransformation final : public CTemporaryStyle {
public:
    Info GetInfo() const override { return {m_nReturnStyle, m_nEffectId, m_nReturnAppearance}; }
    CTransformation* AsCTransformation() override { return this; }

    int m_nAppearance = -1; // when the entry was made
    int m_nReturnAppearance = -1;
    int m_nReturnTransformation = 0; // the row of the transformation that leads back
};

class CTransformationList {
public:
    // With `inherit` the entry returns to the same style as the one before it, so that a chain of them ends
    // where it began.
    void AddTransformation(std::unique_ptr<CTemporaryStyle> entry, bool inherit);
    // The newest entry, or null.
    CTemporaryStyle* GetCurrentTransformation() const;
    // Whether that style is about to be left. It can't be kept.
    bool IsEnding(int style) const;
    void ClearCurrentTransformation();
    void ClearAllTransformations() { m_entries.clear(); }

private:
    std::vector<std::unique_ptr<CTemporaryStyle>> m_entries; // oldest first
};
