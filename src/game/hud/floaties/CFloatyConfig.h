#pragma once

// What a floaty is to be: a text, a picture or a health bar that floats over an object.

#include "core/base/CExoString.h"
#include "core/math/Vector.h"
#include "core/resources/CResRef.h"
#include "game/world/CObjectId.h"

class CFloatyConfigBase {
public:
    enum class Kind { Text = 1, Image = 2, ProgressBar = 3 };

    // Floaties that use the fan spread left and right of their object, one after the other.
    void UseFanX(bool use);

    const Kind m_eKind;
    CObjectId m_oidObject;
    CExoString m_sHookPart = "camerahook"; // of a creature's model
    float m_fDuration = 0;                 // seconds; negative for a floaty that stays until it is killed
    float m_fStartHeight = 0;              // over the object
    float m_fEndHeight = 0;
    float m_fFanX = 0;     // GUI units to the right
    bool m_bTimed = false; // A text fades out as it rises.
    // An object has only one floaty of an id. 0 takes the next free one.
    uint32_t m_nUniqueID = 0;
    uint32_t m_nAssignedID = 0;

protected:
    explicit CFloatyConfigBase(Kind kind)
        : m_eKind(kind) {}

private:
    static inline size_t m_eFanX = 0;
};

class CFloatyText : public CFloatyConfigBase {
public:
    CFloatyText()
        : CFloatyConfigBase(Kind::Text) {}

    // Tokens stay as they are.
    void SetText(uint32_t strRef);

    CExoString m_sText;
    CExoString m_sImage; // an icon beside the text, or empty
    Vector m_vColor{1, 1, 1};
};

class CFloatyImage : public CFloatyConfigBase {
public:
    CFloatyImage()
        : CFloatyConfigBase(Kind::Image) {}

    CResRef m_Image;
    int m_nWidth = 0; // GUI units
    int m_nHeight = 0;
};

class CFloatyProgressBar : public CFloatyConfigBase {
public:
    CFloatyProgressBar()
        : CFloatyConfigBase(Kind::ProgressBar) {}
};
