/*
 * Lets the screens about the hero take turns with one model view. GrabModelView finds or opens it
 * and joins its stack of parents, which leads back to SetExtent, where the view is fitted to a
 * hidden label. Draw paints the screen first and the view over it, and closing releases the view
 * to the parent beneath.
 */
#include "game/screens/hero/HeroScreen.h"

#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/combat/styles/CTransformationList.h"
#include "game/hud/CManagerVorlings.h"
#include "game/player/CPlayerCreature.h"
#include "game/screens/hero/CPanelModelView.h"
#include "game/world/TableRow.h"

namespace {

CExoString ModelNameOf(CPlayerCreature& player) {
    constexpr int ModelColumn = 1;
    CTemporaryStyle* style = player.m_cTransformationList->GetCurrentTransformation();
    const CTransformation* form = style ? style->AsCTransformation() : nullptr;
    // A current transformation isn't enough: the status must say that he has taken the form or is
    // taking it. Otherwise his present body names the model.
    if (form && (player.GetStatus(Status::Transformed) || player.GetStatus(Status::Transforming)))
        return TableRow(RulesTable::Appearance, form->m_nAppearance).Text(ModelColumn);
    const Gob* body = player.GetBodyModel();
    return body && body->GetModelName() ? body->GetModelName() : "";
}

} // namespace

void HeroScreen::GrabModelView() {
    m_modelPlace.m_nFlags.visible = false;
    auto* view = Gui().Find<CPanelModelView>();
    if (!view) {
        view = Gui().Open<CPanelModelView>();
        view->m_bUseAlignmentRoom = true;
        if (Player())
            view->SetModel(ModelNameOf(*Player()));
    }
    // The view stays invisible except within Draw, so that it appears only where this screen draws
    // it.
    view->SetVisible(false);
    view->AddParentPanel(this);
}

CPanelModelView* HeroScreen::OwnModelView() {
    auto* view = Gui().Find<CPanelModelView>();
    return view && view->GetCurrentParent() == this ? view : nullptr;
}

void HeroScreen::SetExtent(const CGuiExtent& extent) {
    CGuiPanel::SetExtent(extent);
    if (CPanelModelView* view = OwnModelView()) {
        view->SetExtent(m_modelPlace.m_Extent);
        view->SetBorder(m_modelPlace.m_Border.m_Params.m_FillImage.GetResRefStr());
        PlaceModelView(*view);
    }
}

void HeroScreen::Draw(float dt) {
    CGuiPanel::Draw(dt);
    if (CPanelModelView* view = OwnModelView()) {
        view->SetVisible(true);
        view->Draw(dt);
        view->SetVisible(false);
    }
}

void HeroScreen::SetToBeDeleted(RemovalTime time) {
    CExplainedPanel::SetToBeDeleted(time);
    // Released as soon as the closing is asked for, so the screen beneath needn't wait for this
    // one's destruction.
    CPanelModelView::Release(*this);
}
