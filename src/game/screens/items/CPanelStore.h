#pragma once

// The screen on which the hero buys a store's goods and sells his gems. The game stands still meanwhile.
//
// CStore::OpenStore makes, binds and fills it. A deal above the chapter's threshold has to be confirmed.

#include "game/app/CGamePause.h"
#include "game/hud/DescriptionBox.h"
#include "game/hud/Panel.h"
#include "game/screens/BrowsedList.h"
#include "game/screens/CExplainedPanel.h"
#include "game/world/CObjectId.h"
#include "gui/controls/CGuiLabel.h"

class C2DA;
class CStore;

class CPanelStore : public CExplainedPanel {
public:
    static constexpr Panel Type = Panel::Store;

    enum class eStoreMode { Sell = 0, Buy = 1 };

    explicit CPanelStore(CManagerVorlings* manager);
    ~CPanelStore() override;

    // Also takes from the store the items that would teach a style which the hero knows.
    void SetStore(CStore* store);
    // Of these two, the one that is called last describes its selected item.
    void SetPlayerInventoryItems();
    void SetStoreItems();

private:
    static constexpr int NoDeal = -1;

    // Null when the store or the player is missing.
    CStore* GetStore() const;
    BrowsedList& GetShownList() { return m_nMode == eStoreMode::Buy ? m_lbStoreItems : m_lbPlayerInventory; }

    // --- The screen (CPanelStore.cpp).
    void LoadLayout();
    void BindEvents();
    void SetMode(eStoreMode mode, float fadeSeconds);
    void SetGold();
    void Close();
    void OnB(CGuiControl* control, long value);
    void OnY(CGuiControl* control, long value);
    void OnExitButton(CGuiControl* control, long value);
    void OnListUp(CGuiControl* control, long value) { GetShownList().OnListUp(control, value); }
    void OnListDown(CGuiControl* control, long value) { GetShownList().OnListDown(control, value); }

    // --- Goods and deals (CPanelStore_Trade.cpp).
    void FillList(BrowsedList& list, std::span<const uint16_t> items, GuiHandlerOf<CPanelStore> onSelect);
    void ClearItemInfo();
    void OnStoreItemSelect(CGuiControl* row, long value);
    void OnInvItemSelect(CGuiControl* row, long value);
    bool NeedsConfirmation(int price) const;
    void Ask(uint32_t question, uint16_t item, GuiHandlerOf<CPanelStore> onAgreed);
    void OnSelectStoreButton(CGuiControl* control, long value);
    void OnSelectInvButton(CGuiControl* control, long value);
    void OnPurchaseConfirmation(CGuiControl* control, long value);
    void OnSellConfirmation(CGuiControl* control, long value);
    void PurchaseItem();
    void SellItem();

    CGamePause m_pause;
    bool m_bCreatedHelpBar;
    eStoreMode m_nMode = eStoreMode::Buy;
    CObjectId m_oidStore;
    std::unique_ptr<C2DA> m_pChapterPrices;
    std::vector<uint16_t> m_aBoughtItems; // during this visit; their rows blink
    int m_nPendingItem = NoDeal;          // the store's slot when buying, and the item when selling
    int m_nPendingSellPrice = 0;

    CGuiButton m_btnPurchase;
    CGuiButton m_btnD; // goes back
    CGuiButton m_btnInv;
    CGuiButton m_btnExit;
    BrowsedList m_lbPlayerInventory;
    BrowsedList m_lbStoreItems;
    DescriptionBox m_lbDesc;
    CGuiLabel m_lblTitle;
    CGuiLabel m_lblPlayerInv;
    CGuiLabel m_lblStoreInv;
    CGuiLabel m_lblYourGoldTitle;
    CGuiLabel m_lblPlayerSilverIcon;
    CGuiLabel m_lblPlayerSilver;
    CGuiLabel m_lblItemCostCaption;
    CGuiLabel m_lblItemAvailCaption;
    CGuiLabel m_lblItemInInvCaption;
    CGuiLabel m_lblItemCost;
    CGuiLabel m_lblItemAvail; // how many the seller has
    CGuiLabel m_lblItemInInv; // how many the buyer has
};
