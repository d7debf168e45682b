/*
 * Runs the store's screen, which is either in buying or in selling mode and shows one list of
 * goods at a time. SetMode turns the screen over: captions, help texts, background, the action of
 * the deal button and the visible list all follow from the mode. The constructor loads the layout
 * and binds the events first, because SetMode writes to the bound controls. The store is known by
 * its id and looked up on use, so the screen can still close when the store is gone.
 */
#include "game/screens/items/CPanelStore.h"

#include "core/base/FormatText.h"
#include "core/formats/C2DA.h"
#include "game/Game.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/CPanelCurrentSelectedObject.h"
#include "game/hud/GuiHelpers.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/things/CStore.h"

namespace {

constexpr uint32_t BackText = 43017;
constexpr uint32_t ExitHelp = 130267;
constexpr float SwitchSeconds = 0.25f;

// Everything that differs in looks between the two modes, so that SetMode can pick one set and
// apply it without further cases.
struct ModeLook {
    uint32_t dealButton, switchButton;
    uint32_t costCaption, buyersCountCaption;
    uint32_t dealHelp, backHelp, switchHelp;
    const char* background;
};

constexpr ModeLook Buying{105913, 105914, 45192, 53450, 130262, 130264, 130266, "ui_stobackpk"};
// The deal button here has the same text as the switch button in buying mode: the button that
// leads to selling is named like the one that then sells.
constexpr ModeLook Selling{105914, 130216, 108759, 108751, 130261, 130263, 130265, "ui_storebk"};

// The list is switched at once, while its caption fades from the list's present border alpha to 1
// or 0. The new fade replaces the one before, so quick changes of mode don't pile up.
void ShowSide(CGuiListBox& list, CGuiLabel& caption, bool shown, float seconds) {
    const float alpha = shown ? 1 : 0;
    caption.m_EventScheduler.AddEventFade(list.m_Border.m_Params.m_fAlpha, alpha, FadeStep, seconds, 0,
                                          GuiEventType::Replace);
    list.m_nFlags.visible = shown;
    SetAlphaAtOnce(list.m_EventScheduler, alpha);
}

} // namespace

CPanelStore::CPanelStore(CManagerVorlings* manager)
    : CExplainedPanel(manager)
    , m_bCreatedHelpBar(!manager->GetHelpBar())
    , m_pChapterPrices(std::make_unique<C2DA>("chapterprice")) {
    // A table that can't be loaded is dropped, so a null pointer is the one sign that there are no
    // chapter prices. Code that reads them has to check for it.
    if (!m_pChapterPrices->Load2DArray())
        m_pChapterPrices.reset();
    // Whether a help bar existed was noted in the initializer list, before this call. Asked
    // afterwards, the answer could no longer tell whose bar it is, and the destructor relies on
    // it.
    manager->NewPanel(Panel::HelpBar);
    ShowHelpBar();
    LoadLayout();
    BindEvents();
    SetGold();
    // No fade for the first mode, since there is no other side to change from.
    SetMode(eStoreMode::Buy, 0);
}

CPanelStore::~CPanelStore() {
    CManagerVorlings& gui = *m_pManager->AsVorlingsManager();
    if (gui.m_pSelectedObject)
        gui.m_pSelectedObject->Pulse();
    // A help bar that was there before the store stays open.
    if (m_bCreatedHelpBar)
        gui.DeletePanel(Panel::HelpBar);
}

void CPanelStore::LoadLayout() {
    StartLoadFromLayout("wqk_store");
    InitControl(m_lblTitle, "LabelTitle");
    InitControl(m_lblPlayerInv, "LabelPlayerInv");
    InitControl(m_lblStoreInv, "LabelStoreInv");
    InitControl(m_lblYourGoldTitle, "YourGoldTitle");
    InitControl(m_lblPlayerSilverIcon, "PlayerSilverIcon");
    InitControl(m_lblPlayerSilver, "PlayerSilver");
    InitControl(m_btnPurchase, "ButtonPurchase");
    // The help texts given here are those for buying. SetMode sets them again for the mode it
    // enters.
    InitButton(m_btnD, "ButtonD", Buying.backHelp, &CPanelStore::OnB);
    InitButton(m_btnInv, "ButtonInv", Buying.switchHelp, &CPanelStore::OnY);
    InitButton(m_btnExit, "ButtonExit", ExitHelp, &CPanelStore::OnExitButton);
    InitControl(m_lbPlayerInventory, "ListBoxPlayerInventory");
    InitControl(m_lbStoreItems, "ListBoxStoreItems");
    InitControl(m_lbDesc, "ListBoxDesc");
    InitControl(m_lblItemCostCaption, "LabelItemCost");
    InitControl(m_lblItemAvailCaption, "LabelItemAvail");
    InitControl(m_lblItemInInvCaption, "LabelItemInInv");
    InitControl(m_lblItemCost, "ItemCost");
    InitControl(m_lblItemAvail, "ItemAvail");
    InitControl(m_lblItemInInv, "ItemInInv");
    StopLoadFromLayout();
    m_btnD.m_Text.m_Params.SetStrRef(BackText);
}

void CPanelStore::BindEvents() {
    AddEvent(GuiEvent::Up, this, &CPanelStore::OnListUp);
    AddEvent(GuiEvent::Down, this, &CPanelStore::OnListDown);
    AddEvent({GuiEvent::Back, GuiEvent::RightButtonDown}, this, &CPanelStore::OnB);
    m_lbDesc.BindScrolling(*this, DescriptionBox::PageKeys::ListsFirst);
    // Each list keeps its own action for good: accepting in the store's list buys, and in the
    // player's list sells. The deal button is the one that changes with the mode.
    m_lbStoreItems.AddEvent(GuiEvent::Accept, this, &CPanelStore::OnSelectStoreButton);
    m_lbPlayerInventory.AddEvent(GuiEvent::Accept, this, &CPanelStore::OnSelectInvButton);
}

// Gives null without a player, when the object no longer exists, and when the id belongs to
// something that isn't a store.
CStore* CPanelStore::GetStore() const {
    CGameObject* object = Player() ? FindObject(m_oidStore) : nullptr;
    return object ? object->AsCStore() : nullptr;
}

void CPanelStore::SetMode(eStoreMode mode, float fadeSeconds) {
    constexpr float DescriptionFadeStep = 0.1f;
    m_nMode = mode;
    const bool buying = mode == eStoreMode::Buy;
    const ModeLook& look = buying ? Buying : Selling;
    SetBackground(look.background);
    m_btnPurchase.m_Text.m_Params.SetStrRef(look.dealButton);
    m_btnInv.m_Text.m_Params.SetStrRef(look.switchButton);
    m_lblItemCostCaption.m_Text.m_Params.SetStrRef(look.costCaption);
    m_lblItemInInvCaption.m_Text.m_Params.SetStrRef(look.buyersCountCaption);
    Explain(m_btnPurchase, look.dealHelp);
    Explain(m_btnD, look.backHelp);
    Explain(m_btnInv, look.switchHelp);
    // The deal button has to act on the list that is in view, so it is bound anew at each change
    // of mode.
    m_btnPurchase.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this,
                           buying ? &CPanelStore::OnSelectStoreButton : &CPanelStore::OnSelectInvButton);
    SetActiveControl(&m_btnPurchase, Silently);
    Gui().SetHelpBarText(look.dealHelp);

    // A row of these lists is told of its selection even when it was selected before.
    ClearItemInfo();
    GetShownList().SetSelectedControl(0, Silently);

    ShowSide(m_lbStoreItems, m_lblStoreInv, buying, fadeSeconds);
    ShowSide(m_lbPlayerInventory, m_lblPlayerInv, !buying, fadeSeconds);
    // The description drops to 0 at once and then fades back in to 1. That fade is appended,
    // unlike those of the captions, which replace what was queued.
    SetAlphaAtOnce(m_lbDesc.m_EventScheduler, 0);
    m_lbDesc.m_EventScheduler.AddEventFade(0, 1, DescriptionFadeStep, fadeSeconds, fadeSeconds,
                                           GuiEventType::Append);
}

void CPanelStore::SetGold() {
    // The label keeps this text until the next call, so the amount has to be set again after a
    // deal. Without a player it shows 0.
    m_lblPlayerSilver.m_Text.m_Params.SetText(FormatText("%u", Player() ? Player()->GetMoney() : 0));
}

// The store closes the screen itself when it can be found. Otherwise the screen is closed without
// it, so the player isn't left in it.
void CPanelStore::Close() {
    if (CStore* store = GetStore())
        store->CloseStore();
    else
        CStore::CloseScreen();
}

void CPanelStore::OnB(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    // Selling is a step further in than buying, so leaving from there takes two presses: the first
    // returns to buying, the second closes.
    if (m_nMode == eStoreMode::Sell)
        SetMode(eStoreMode::Buy, SwitchSeconds);
    else
        Close();
}

void CPanelStore::OnY(CGuiControl*, long value) {
    if (IsPress(value))
        SetMode(m_nMode == eStoreMode::Buy ? eStoreMode::Sell : eStoreMode::Buy, SwitchSeconds);
}

// The followers' store is opened from the in-game menu.
void CPanelStore::OnExitButton(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    // Unlike OnB this leaves from either mode at once, and takes the in-game menu away too.
    Close();
    Gui().DeletePanel(Panel::InGameLoop);
}
