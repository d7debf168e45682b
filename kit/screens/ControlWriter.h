#pragma once

// Turns the settings of a panel or control into the fields of a layout, and notes what they refer to.

#include "kit/compilers/Texts.h"
#include "kit/formats/Gff.h"
#include "kit/screens/Theme.h"

namespace kit {

// In units of a screen of 640 x 480.
struct ScreenArea {
    int32_t left, top, width, height;
    // With these it keeps the shape that it has at 16:9, around this point.
    std::optional<int32_t> middleX{}, middleY{};
};

class ControlWriter {
public:
    ControlWriter(Job& job, const Theme& theme)
        : m_job(job)
        , m_theme(theme) {}

    // These two refuse every setting that they don't know.
    GffStruct Panel(Settings settings, const ScreenArea& area);
    GffStruct Control(Settings settings, const ScreenArea& area);

private:
    void AddColour(GffStruct& fields, Settings& settings, const std::string& name,
                   const std::string& otherwise);
    void AddPicture(GffStruct& fields, std::string_view label, const SourceLine& line);
    void AddBorder(GffStruct& fields, std::string_view label, Settings settings);
    void AddImage(GffStruct& fields, std::string_view label, const std::optional<SourceLine>& line);
    void AddText(GffStruct& fields, Settings& settings);
    void AddList(GffStruct& fields, Settings& settings, const ScreenArea& area);
    GffStruct ScrollBar(Settings settings, const ScreenArea& area);

    Job& m_job;
    const Theme& m_theme;
    std::optional<TextNumbers> m_texts; // read when the first text is named
};

} // namespace kit
