/*
 * Fills a panel from its layout resource. StartLoadFromLayout opens the layout and reads the
 * panel's own fields, InitControl loads one control at a time from it, and StopLoadFromLayout
 * frees it and links the controls for navigation.
 */
#include "gui/CGuiPanel.h"

#include "core/base/Log.h"
#include "gui/Hooks.h"
#include "gui/LayoutFields.h"
#include "gui/controls/CGuiNavigable.h"
#include "gui/drawables/CGuiBorder.h"

#include <algorithm>

namespace {

// The ID is an index, so a damaged one must not make the list huge.
constexpr int LargestControlId = 4095;

} // namespace

void CGuiPanel::StartLoadFromLayout(const CResRef& name) {
    if (m_nState.loading)
        return CExoDebug::Warning(__LINE__, __FILE__,
                                  "CGuiPanel::StartLoadFromLayout - already started load");

    auto layout = std::make_unique<CResGFF>(RESTYPE_GUI, "GUI ", name);
    CResStruct top;
    // On failure loading stays false, so a later StopLoadFromLayout does nothing.
    if (!layout->IsLoaded() || !layout->GetTopLevelStruct(&top)) {
        CExoDebug::Warning(__LINE__, __FILE__, "CGuiPanel::StartLoadFromLayout - can not demand resource");
        LogLine("The layout %s is missing or damaged.\n", name.GetResRefStr());
        m_nState.layoutMissing = true;
        return;
    }

    const LayoutFields fields(layout.get(), top);
    m_sName = CExoString("CGuiPanel.") + name.GetResRefStr();
    m_Extent.Load(layout.get(), top);
    m_Color = fields.Color("COLOR", CGuiDrawable::NO_COLOURING);
    // The plain background image is used only if the layout has no border that loads.
    if (!m_pBackground->Load(layout.get(), top, "BORDER"))
        SetBackground(fields.Name("BACKGROUND"));
    m_pBackground->SetExtent({0, 0, m_Extent.width, m_Extent.height});
    m_fAlpha = std::clamp(fields.Float("ALPHA", 1), 0.0f, 1.0f);
    layout->GetList(&m_ControlsList, &top, "CONTROLS");

    // An empty area counts as a missing layout, but loading goes on, so the controls are still set
    // up.
    m_nState.layoutMissing = m_Extent.IsEmpty();
    if (m_nState.layoutMissing)
        LogLine("The layout %s has no area.\n", name.GetResRefStr());
    m_pLayout = std::move(layout);
    m_nState.loading = true;
}

void CGuiPanel::InitControl(CGuiControl& control, const CExoString& tag, Listing listing) {
    const bool found = control.Load(this, m_pLayout.get(), m_ControlsList, tag);
    g_guiHooks.controlAsked(m_sName, tag, found);
    control.m_sName = tag;
    if (listing == Unlisted || control.m_nId < 0 || control.m_nId > LargestControlId)
        return;
    // The ID is the index, so the list grows with gaps: ID 5 in an empty list gives six places,
    // five of them null. Of two controls with the same ID, the later one takes the place.
    while (m_Controls.GetCount() <= control.m_nId)
        m_Controls.Add(nullptr);
    m_Controls[control.m_nId] = &control;
}

void CGuiPanel::StopLoadFromLayout() {
    if (!m_nState.loading)
        return;
    m_pLayout.reset();
    m_nState.loading = false;
    // Has to wait until now, because each control is given the whole list to connect to.
    ConnectControlMoves();
}

void CGuiPanel::ConnectControlMoves() {
    for (CGuiControl* control : m_Controls)
        if (CGuiNavigable* navigable = control ? control->AsNavigable() : nullptr)
            navigable->ConnectMoves(m_Controls);
}

void CGuiPanel::SetBackground(const CResRef& image) {
    m_pBackground->m_Params.SetFillImage(image);
}
