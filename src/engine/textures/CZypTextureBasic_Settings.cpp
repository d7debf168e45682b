// Reading the settings of a texture.

#include "engine/textures/CZypTextureBasic.h"

#include "engine/resources/Parse.h"
#include "engine/resources/ZypResources.h"
#include "engine/textures/controllers/TextureController.h"
#include "platform/win32/runtime/Runtime.h"

namespace {

constexpr size_t LongestLine = 255;

// The text with a line feed behind each line, and without indentation and empty lines. What a line has too
// much becomes the next one.
std::string SplitIntoLines(std::string_view text) {
    const auto skip = [](std::string_view& rest, const char* characters) {
        // When nothing but the skipped characters is left, the search gives npos, and the minimum
        // turns that into the whole rest.
        rest.remove_prefix(std::min(rest.find_first_not_of(characters), rest.size()));
    };
    std::string lines;
    for (text = text.substr(0, text.find('\0')); !text.empty(); skip(text, "\r\n")) {
        // A line of 300 characters becomes one of 255 and one of 45.
        std::string_view line = text.substr(0, LongestLine);
        line = line.substr(0, line.find_first_of("\r\n"));
        // The full length is removed before the indentation is cut from the line, so the text
        // advances past both.
        text.remove_prefix(line.size());
        skip(line, " \t");
        lines.append(line) += '\n';
    }
    return lines;
}

} // namespace

void CZypTextureBasic::Init(const char* name) {
    if (IsTxiLoaded())
        ParseText(m_txi);
    else
        ReadTxi(name);
    // This comes after the parsing, so the text can't switch mipmaps on again.
    if (disablemipmapsonincomingtextures)
        m_settings.mipMap = false;
}

void CZypTextureBasic::ReadTxi(const char* name) {
    const ScopedResource resource(ZypResGet(name, ".txi"));
    if (!resource) {
        m_fontInfo.reset();
        m_txiState = TXILoadedState::Missing;
        OutputDebugStringA(("**** TEXTURE MISSING TEXTURE: " + std::string(name) + " ****\n").c_str());
        return;
    }
    // The font info has to exist before the parsing, because ParseField passes lines to it only
    // then. It is dropped below if no upper left coordinates turned up.
    if (!m_fontInfo)
        m_fontInfo = std::make_unique<CZypFontInfo>();
    if (const auto text = resource->Unread(); !text.empty()) {
        SetTxiData(reinterpret_cast<const unsigned char*>(text.data()), static_cast<int>(text.size()));
        ParseText(m_txi);
    }
    if (m_fontInfo->upperleftcoords.count == 0)
        m_fontInfo.reset();
    m_txiState = TXILoadedState::Read;
}

void CZypTextureBasic::SetTxiData(const unsigned char* text, int length) {
    // A null or empty text leaves the former one in place.
    if (text && length > 0)
        Set(m_txi, std::string(text, text + length));
}

// The text becomes the current resource, in which the readers of lists find their rows.
void CZypTextureBasic::ParseText(std::string_view text) {
    // Declared before the resource, the text is destroyed after it.
    const std::string lines = SplitIntoLines(text);
    const ScopedResource resource(ZypResOpenText(lines));
    while (const char* line = ZypResGetNextLine())
        ParseField(std::string(line).data());
}

void CZypTextureBasic::ParseField(char* line) {
    // The controller is created as soon as its line is met and sees that line and those after it,
    // but none before it. If Create gives nothing, a former controller is dropped as well.
    if (std::string procedure; ParseKeyword(line, "proceduretype", procedure) && !procedure.empty()) {
        m_controller = TextureController::Create(procedure, *this);
        if (m_controller && !m_controller->UsesPicture())
            m_loadFromResources = false;
    }
    m_settings.ParseField(line);
    if (m_fontInfo)
        m_fontInfo->ParseField(line);
    if (m_controller)
        m_controller->ParseField(line);
}
