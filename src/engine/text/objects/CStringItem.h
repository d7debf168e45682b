#pragma once

// The lines, the colours and the caret of a text object.

#include "engine/objects/CZypObject.h"

#include <array>
#include <string>

class CZypFont;

class CStringItem {
public:
    virtual ~CStringItem() = default;
    // Draws the visible characters from that pixel of the screen on.
    virtual void Render(CZypFont* font, int x = 0, int y = 0);

    const std::string& Text() const { return m_text; }
    int Length() const { return static_cast<int>(m_text.size()); }
    bool EndsWithNewline() const { return m_text.ends_with('\n'); }

    // Places and counts are held within the text.
    void SetString(std::string_view text, size_t length = std::string::npos) {
        m_text = std::string(text.substr(0, length));
    }
    void AppendString(std::string_view text) { m_text += text; }
    void PrependString(std::string_view text) { m_text.insert(0, text); }
    void InsertString(std::string_view text, int at);
    void DeleteChars(int at, int count);

    uint32_t m_tag = 0;          // Lines that are split off from this one get it too.
    int32_t m_visibleLength = 0; // The characters that fit the box.
    int16_t m_state = 0;         // This is the caller's own.
    int16_t m_colorIndex = 0;
    float m_visibleWidth = 0;
    float m_height = 0;
    float m_descent = 0;
    SafePointer<CZypObject> m_model; // It is drawn and hit with the line.

private:
    std::string m_text;
};

struct CStringColor {
    std::array<float, 4> rgba{1, 1, 1, 1};
};

struct CCaret {
    static constexpr int32_t NotPlaced = -1;

    const char* glyph = "[";
    int32_t line = 0;
    int32_t column = 0;
    float x = 0;
};
