// The game's side of the application object.

#include "platform/Hooks.h"
#include "platform/app/Application.h"
#include "platform/app/Displays.h"
#include "platform/app/GameEvents.h"
#include "platform/app/Preferences.h"
#include "platform/host/Identity.h"
#include "platform/services/Analytics.h"
#include "platform/services/CloudSaves.h"
#include "platform/services/PushRegistration.h"

#include <string_view>

namespace Tovan {

Tovan_AppIOS& Tovan_AppIOS::Inst() {
    static Tovan_AppIOS app;
    // A static, so that AfterConstruct runs once, after the constructor. Until it returns,
    // smCreated is false and PLX_OnUIThread calls directly.
    static const bool created = smCreated = app.AfterConstruct();
    static_cast<void>(created);
    return app;
}

void Tovan_AppBase::BeforeRun(std::vector<std::string>& extraArgs) {
    PLX_AppIOS::BeforeRun(extraArgs);
    // The base class has already put the full-screen key at the front, so AppEvent sees each event
    // before it.
    AddEventHandler(AppEvent, this, true);
    Hooks().substituteShader = MorvTranslationOverrideProc;
}

void Tovan_AppBase::OnFocusChange(bool focused) {
    PLX_AppIOS::OnFocusChange(focused);
    Hooks().pauseSound(!focused);
    g_FocusLost = !focused;
    if (!focused) {
        g_PauseButtonPressedFrames = 2;
        PLX::PLX_AllowScreenSaver(true);
    }
}

void Tovan_AppBase::OnSuspensionChange(bool suspended) {
    PLX_AppIOS::OnSuspensionChange(suspended);
    // Only the way into the background is passed on; the resume at start-up calls no hook.
    if (suspended)
        Hooks().enteredBackground();
}

void Tovan_AppIOS::BeforeRun(std::vector<std::string>& extraArgs) {
    Tovan_AppMac::BeforeRun(extraArgs);
    const std::string analyticsId = PLX::PLX_GetPrefString(Host::PreferenceAnalyticsId, "");
    PLX_AnalyticsInit(analyticsId.c_str(), nullptr, nullptr);
    PLX_CloudInit("saves/cloud save", false);
    PLX_PushRegisterForRemoteNotifications();
}

// The text with the first occurrence of a statement replaced, kept in the given buffer; null without one.
static const char* ReplaceFirst(std::string& buffer, const char* glsl, std::string_view find,
                                std::string_view put) {
    buffer = glsl;
    // The statement must match to the letter. If the translator words it differently, the result
    // is null and the generated text stays.
    const size_t position = buffer.find(find);
    if (position == std::string::npos)
        return nullptr;
    buffer.replace(position, find.size(), put);
    return buffer.c_str();
}

const char* MorvTranslationOverrideProc(const char*, const char* shaderName, bool, const char* glsl) {
    // The returned text lives in these buffers, so it holds only until the next shader of the same
    // group is asked for.
    static std::string ocean;
    static std::string precise;
    const std::string_view name = shaderName;
    const auto isOneOf = [&](std::initializer_list<const char*> parts) {
        // Parts of names are enough: "Accumulat" fits both "Accumulate" and "Accumulation".
        for (const char* part : parts)
            if (name.find(part) != std::string_view::npos)
                return true;
        return false;
    };
    // Takes the third component of r1 in place of a product with constant 22.
    if (isOneOf({"OceanPlaneVP", "OceanPlane2PassVP"}))
        return ReplaceFirst(ocean, glsl, "r7.y = dot(vec3(r1), vec3(vs_c[22]));", "r7.y = r1.z;");
    // Raises the default precision of floats for the whole shader, as lowp may reach no further
    // than from -2 to 2.
    if (isOneOf({"BumpyShinyOcean", "Accumulat", "TintedDecal"}))
        return ReplaceFirst(precise, glsl, "precision lowp float", "precision highp float");
    return nullptr;
}

} // namespace Tovan
