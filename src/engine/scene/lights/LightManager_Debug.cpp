/*
 * Posts a table of the lights in m_illuminationLights, in the order and for the selection that
 * SortAndPrioritizeLights left last.
 */
#include "engine/scene/LightManager.h"

#include "core/base/CExoString.h"
#include "engine/models/MdlNodeKinds.h"
#include "engine/objects/PartLight.h"
#include "engine/text/ConsoleText.h"

namespace {

constexpr int Column = 2, HeaderRow = 8;
constexpr float SecondsShown = 0.25f;
constexpr float EyeHeight = 1.75f;

// All further lights repeat the last tag.
constexpr std::array Tags{"R", "G", "B", "Y"};

} // namespace

void LightManager::DebugPrintLightInfo(int, Vector position) const {
    if (m_illuminationLights.count == 0) {
        ZypPostString("<No active dynamic lights>", Column, HeaderRow, SecondsShown);
        return;
    }
    ZypPostString("        Name   Prior  Rad     Dist(x,y)     Height", Column, HeaderRow, SecondsShown);
    for (int i = 0; i < m_illuminationLights.count; ++i) {
        const PartLight& light = *m_illuminationLights[i];
        const Vector offset = light.m_worldPosition - position;
        CExoString line;
        // A light 3 above the position shows a height of 1.25, since EyeHeight is taken off. The
        // two distances are shown without their sign.
        line.Format("%s:%s  %d  %6.2f (%6.2f, %6.2f) %6.2f", Tags[std::min<size_t>(i, Tags.size() - 1)],
                    light.Name(), light.LightNode()->lightpriority, light.m_radius, std::abs(offset.x),
                    std::abs(offset.y), offset.z - EyeHeight);
        // The header takes row 8, so light 0 goes to row 9.
        ZypPostString(line.CStr(), Column, HeaderRow + 1 + i, SecondsShown);
    }
}
