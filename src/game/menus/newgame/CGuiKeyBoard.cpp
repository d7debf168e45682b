/*
 * Lets the player enter a name on two pages that share one base class. Each edit ends in
 * SetDefaultText, which keeps m_sText and the visible label in step. The first page opens the
 * second, hands it the original text, the current text and the done callback, and hides itself.
 * The second either gives its text back through OnSymbolsDone or ends the entry itself. Ending
 * closes both pages first and then calls the done or cancel callback with the text.
 */
#include "game/menus/newgame/CGuiKeyBoard.h"

#include "engine/text/CZypFont.h"
#include "game/Game.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "game/world/CGameObject.h"
#include "game/world/TableRow.h"
#include "platform/app/Displays.h"
#include "platform/app/GameEvents.h"
#include "platform/text/Encodings.h"
#include "platform/text/Utf8.h"
#include "platform/win32/runtime/Runtime.h"

namespace {

constexpr uint32_t EmptyNameText = 84327, DiscardNameQuestion = 123705;
constexpr uint32_t UsualHelp = 130272, LeaveHelp = 130059, DoneHelp = 130126, ClearHelp = 130269,
                   DefaultHelp = 130270, RandomHelp = 130271, BackspaceHelp = 302, SpaceHelp = 65953,
                   SymbolsHelp = 130712;

constexpr int KeysPerRow = 12, MostKeys = 72, KeyRowHeight = 27;

// Turns a page's own handler into the general handler type. Such a pointer may only be called on
// an object that really is a Page, which holds here because InitButton registers it with this.
template <class Page>
GuiHandler Handler(GuiHandlerOf<Page> handler) {
    return static_cast<GuiHandler>(handler);
}

bool IsBlank(const CExoString& text) {
    // An empty text counts as blank too, since the search finds nothing in it either.
    return std::string_view(text.CStr()).find_first_not_of(' ') == std::string_view::npos;
}

// The handlers that call this still read their callback and m_sText afterwards, so they rely on
// the page outliving the call.
void CloseBothPages() {
    Tovan::ShowVirtualKeyboard(false);
    Gui().DeletePanel(Panel::KeyboardSymbols);
    Gui().m_pKeyboard.Close();
}

} // namespace

// --- Both pages.

void TextEntryPage::Callback::operator()(const CExoString& text) const {
    // The function is null until a callback is set. TakeOver passes on no cancel callback, so
    // leaving from the symbols without one calls nothing.
    if (target && function)
        (target.Get()->*function)(text);
}

TextEntryPage::TextEntryPage(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    AddEvent({GuiEvent::Back, GuiEvent::MenuBack}, this, &TextEntryPage::OnExitKeyboard);
    AddEvent(GuiEvent::Delete, this, &TextEntryPage::OnBackSpace);
    manager->SetHelpBarText(UsualHelp);
}

void TextEntryPage::InitSharedControls() {
    InitControl(m_TitleLabel, "TitleLabel");
    InitControl(m_LabelText, "LabelText");
    InitButton(m_ButtonDone, "ButtonDone", Handler(&TextEntryPage::OnDoneButton), FetchText(DoneHelp));
    InitButton(m_ButtonDefault, "ButtonDefault", Handler(&TextEntryPage::OnDefault), FetchText(DefaultHelp));
    // OnClear is virtual, so this pointer reaches the override of the first page.
    InitButton(m_bClear, "bClear", Handler(&TextEntryPage::OnClear), FetchText(ClearHelp));
}

void TextEntryPage::InitButton(CGuiButton& button, const CExoString& tag, GuiHandler handler,
                               const CExoString& help) {
    InitControl(button, tag);
    // All three events share one handler, so a button acts alike for a key, a controller or the
    // pointer.
    for (const GuiEvent id : {GuiEvent::Accept, GuiEvent::AlternateAccept, GuiEvent::Click})
        button.AddEvent(id, this, handler);
    button.AddEvent(GuiEvent::FocusIn, this, &TextEntryPage::OnEnter);
    button.AddEvent(GuiEvent::FocusOut, this, &TextEntryPage::OnExit);
    // Must come before the push_back: the size at this moment is the index that the new text gets.
    // The shared buttons take 0, 1 and 2, and a page's own buttons go on from 3.
    button.m_nUserData = std::ssize(m_helpTexts);
    m_helpTexts.push_back(help);
}

void TextEntryPage::OnEnter(CGuiControl* control, long) {
    Gui().SetHelpBarText(m_helpTexts[control->m_nUserData]);
}

void TextEntryPage::OnExit(CGuiControl*, long) {
    Gui().SetHelpBarText(UsualHelp);
}

void TextEntryPage::SetOriginalText(const CExoString& text) {
    m_sOriginalText = text;
    SetDefaultText(text);
}

void TextEntryPage::SetDefaultText(const CExoString& text) {
    m_sText = text;
    // The underscore marks the place of the next character and is only in the label, never in
    // m_sText. It goes away when no more can be added: "Ann" shows as "Ann_", but a text of 20
    // bytes shows as it is.
    m_LabelText.m_Text.m_Params.SetText(m_sText.GetLength() < TextLimit ? m_sText + "_" : m_sText);
}

void TextEntryPage::AddCharacter(const char* utf8) {
    // The length is tested before adding, so a character is never cut in two. At 19 bytes, one of
    // three bytes still fits in and makes 22.
    if (m_sText.GetLength() < TextLimit)
        SetDefaultText(m_sText + utf8);
}

// Splits the input into wide characters, tests each by itself and turns it back into UTF-8 for
// AddCharacter. One that is refused doesn't stop the rest: "A<b" adds "A" and "b" if the font has
// both.
void TextEntryPage::AddTypedText(const char* utf8) {
    constexpr wchar_t TokenStart = L'<';
    const CZypGUIString* shown = m_LabelText.m_Text.m_pString.get();
    CCacheFontManager& fonts = CZypFont::m_cCacheFontManager;
    // The test uses the font texture of the label's present string, or a null name while the label
    // has no string.
    const int font = fonts.LoadFont(shown ? shown->GetFontTexture() : nullptr);
    std::wstring characters;
    PLX::StrCopy(characters, utf8, PLX::Utf8ToWide);
    for (const wchar_t character : characters) {
        std::string bytes;
        PLX::StrCopy(bytes, &character, 1, PLX::WideToUtf8);
        if (character != TokenStart && fonts.HasGlyph(font, character))
            AddCharacter(bytes.c_str());
    }
}

void TextEntryPage::OnBackSpace(CGuiControl*, long value) {
    if (!IsPress(value) || m_sText.IsEmpty())
        return;
    int last = m_sText.GetLength() - 1;
    // Steps back over the bytes that continue a character, so that a whole one is removed. "Zoé"
    // has 4 bytes; the search starts at 3, stops at 2, where the é begins, and Left(2) leaves
    // "Zo".
    while (last > 0 && ContinuesCharacter(m_sText.CStr()[last]))
        --last;
    SetDefaultText(m_sText.Left(last));
}

void TextEntryPage::OnClear(CGuiControl*, long value) {
    if (IsPress(value))
        SetDefaultText({});
}

void TextEntryPage::OnDefault(CGuiControl*, long) {
    SetDefaultText(m_sOriginalText);
}

void TextEntryPage::OnDoneButton(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    // A name of nothing but spaces is refused with a message, and the page stays open with its
    // text.
    if (IsBlank(m_sText)) {
        CPanelConfirmation::Tell(EmptyNameText);
        return;
    }
    Gui().PlayGuiSound(GuiSound::Accept);
    CloseBothPages();
    m_done(m_sText);
}

void TextEntryPage::OnExitKeyboard(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    Gui().PlayGuiSound(GuiSound::Back);
    // Only a changed text is worth a question. The direct call passes value on because
    // OnCancelAccept tests for a press itself.
    if (m_sText == m_sOriginalText)
        OnCancelAccept(nullptr, value);
    else
        CPanelConfirmation::Ask(DiscardNameQuestion).OnOk(this, &TextEntryPage::OnCancelAccept);
}

void TextEntryPage::OnCancelAccept(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    // This is also the OK handler of the question in OnExitKeyboard, so the box has to be closed
    // here.
    Gui().DeletePanel(Panel::Confirmation);
    CloseBothPages();
    m_cancel(m_sText);
}

// --- The first page.

CGuiKeyBoard::CGuiKeyBoard(CManagerVorlings* manager, uint32_t titleStrRef)
    : TextEntryPage(manager) {
    StartLoadFromLayout("wqk_keyboard");
    InitSharedControls();
    InitButton(m_ButtonRandom, "ButtonRandom", Handler(&CGuiKeyBoard::OnRandom), FetchText(RandomHelp));
    InitButton(m_ButtonSymbols, "ButtonSymbols", Handler(&CGuiKeyBoard::OnSymbols), FetchText(SymbolsHelp));
    InitButton(m_ButtonBack, "ButtonBack", Handler(&CGuiKeyBoard::OnExitKeyboard), FetchText(LeaveHelp));
    StopLoadFromLayout();

    AddEvent(GuiEvent::RightButtonDown, this, &CGuiKeyBoard::OnExitKeyboard);
    AddEvent(GuiEvent::Alternate, this, &CGuiKeyBoard::OnSymbols);
    // The label has to take the pointer here, or the click handler below would never be called.
    m_LabelText.m_nFlags.ignoresMouse = false;
    m_LabelText.AddEvent(GuiEvent::LeftButtonDown, this, &CGuiKeyBoard::OnTextClicked);
    m_TitleLabel.m_Text.m_Params.SetStrRef(titleStrRef);
    SetActiveControl(&m_ButtonDone, Silently);
    Tovan::ShowVirtualKeyboard(true);
}

CExoString CGuiKeyBoard::GetRandomName() const {
    constexpr int MostDraws = 101;
    const int count = RowCount(RulesTable::RandomNames);
    const char* column = m_bFemale ? "Female" : "Male";
    // A row without a name for this gender costs one draw and another is tried. After 101 misses
    // the name is empty; so it is for an empty table, where the test of count also prevents a
    // division by zero.
    for (int draw = 0; count > 0 && draw < MostDraws; ++draw)
        if (const TableRow row(RulesTable::RandomNames, rand_wincompatible() % count); row.Has(column))
            return CExoLocString(static_cast<uint32_t>(row.Int(column)))
                .GetString(m_bFemale ? Gender::Female : Gender::Male);
    return {};
}

void CGuiKeyBoard::OnRandom(CGuiControl*, long value) {
    if (IsPress(value))
        SetDefaultText(GetRandomName());
}

void CGuiKeyBoard::OnClear(CGuiControl* control, long value) {
    // Tested here as well, because OnTextClicked doesn't look at the value and would open the
    // keyboard on a release too.
    if (!IsPress(value))
        return;
    TextEntryPage::OnClear(control, value);
    // Comes after the clearing, so that the platform's keyboard starts with the empty text.
    OnTextClicked(control, value);
}

void CGuiKeyBoard::OnTextClicked(CGuiControl*, long) {
    PLXPlat_ShowVirtualKeyboard(m_sText.CStr(), TextLimit);
}

void CGuiKeyBoard::OnSymbols(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    auto* symbols = Gui().Open<CGuiKeyBoardSymbols>();
    // Without a usable second page this one stays visible, and the player can go on typing.
    if (!symbols || symbols->m_nState.layoutMissing)
        return;
    symbols->TakeOver(m_sOriginalText, m_sText, m_done);
    SetVisible(false);
}

void CGuiKeyBoard::OnSymbolsDone(const CExoString& text) {
    SetVisible(true);
    SetDefaultText(text);
}

// --- The second page.

CGuiKeyBoardSymbols::CGuiKeyBoardSymbols(CManagerVorlings* manager)
    : TextEntryPage(manager) {
    using Page = CGuiKeyBoardSymbols;
    StartLoadFromLayout("wqk_symbols");
    InitSharedControls();
    InitControl(m_LabelLegend, "LabelLegend");
    InitControl(m_LabelAlpha, "LabelAlpha", Unlisted);
    InitButton(m_SpaceButton, "SpaceButton", Handler(&Page::OnSpaceBar), FetchText(SpaceHelp));
    InitButton(m_ButtonCancel, "ButtonCancel", Handler(&Page::OnExitKeyboard), FetchText(LeaveHelp));
    InitButton(m_ButtonAlpha, "ButtonAlpha", Handler(&Page::OnBackButton), "Select alphabet characters");
    InitButton(m_ButtonBackspace, "ButtonBackspace", Handler(&Page::OnBackSpace), FetchText(BackspaceHelp));
    StopLoadFromLayout();
    AddEvent({GuiEvent::Alternate, GuiEvent::RightButtonDown}, this, &Page::OnBackButton);

    // The order matters: labels, moves and the first focus all need the keys to exist. AddKeys
    // makes at least one, so index 0, front and back are valid.
    AddKeys();
    SetSymbolLabels();
    SetMoveTo();
    SetActiveControl(&m_SymbolButtons[0], Silently);
}

void CGuiKeyBoardSymbols::TakeOver(const CExoString& original, const CExoString& text, Callback done) {
    m_sOriginalText = original;
    SetDefaultText(text);
    m_done = done;
}

void CGuiKeyBoardSymbols::AddKeys() {
    const int listed = RowCount(RulesTable::SymbolKeys);
    // A table that is missing or empty gives the full 72 keys, which are six rows of twelve; a
    // longer table is cut to that.
    const int count = listed ? std::min(listed, MostKeys) : MostKeys;
    for (int index = 0; index < count; ++index) {
        CGuiExtent place = m_LabelAlpha.m_Extent;
        // Key 13 is in column 1 of row 1: one key's width and a gap of 1 to the right of the
        // pattern, and 27 below it.
        place.left += index % KeysPerRow * (place.width + 1);
        place.top += index / KeysPerRow * KeyRowHeight;
        // A deque doesn't move its elements when it grows at the end, so the pointers given to
        // AddControl stay valid.
        CGuiButton& key = m_SymbolButtons.emplace_back();
        key.Initialize(place, &m_LabelAlpha);
        key.AddEvent({GuiEvent::Accept, GuiEvent::AlternateAccept, GuiEvent::Click}, this,
                     &CGuiKeyBoardSymbols::OnSymbolButton);
        AddControl(&key);
    }
}

// Without a table the keys count on from 'A'.
void CGuiKeyBoardSymbols::SetSymbolLabels() {
    for (int index = 0; index < std::ssize(m_SymbolButtons); ++index) {
        const auto code =
            static_cast<WCHAR>(TableRow(RulesTable::SymbolKeys, index).Int("Label", 'A' + index));
        // One wide character needs at most three bytes. The call writes no end mark for a given
        // length of 1, so the zeros set here end the string.
        char utf8[6] = {};
        if (WideCharToMultiByte(CP_UTF8, 0, &code, 1, utf8, sizeof utf8 - 1, nullptr, nullptr) > 0)
            m_SymbolButtons[index].m_Text.m_Params.SetText(utf8);
    }
}

void CGuiKeyBoardSymbols::SetMoveTo() {
    using enum GuiDirection;
    const int count = static_cast<int>(m_SymbolButtons.size());
    for (int index = 0; index < count; ++index) {
        CGuiButton& key = m_SymbolButtons[index];
        const int column = index % KeysPerRow, rowStart = index - column;
        // The last row may be short, and Left and Right must wrap within it. With 40 keys it
        // starts at 36 and has 4, so Left from 36 leads to 39 and Right from 39 to 36.
        const int rowLength = std::min(KeysPerRow, count - rowStart);
        key.SetMoveToControl(Up,
                             index >= KeysPerRow ? &m_SymbolButtons[index - KeysPerRow] : &m_ButtonCancel);
        // A key with none below it leads to the space button. With 40 keys that includes key 30 in
        // the row above the last, as 42 is past the end.
        key.SetMoveToControl(Down, index + KeysPerRow < count ? &m_SymbolButtons[index + KeysPerRow]
                                                              : &m_SpaceButton);
        key.SetMoveToControl(Left, &m_SymbolButtons[rowStart + (column + rowLength - 1) % rowLength]);
        key.SetMoveToControl(Right, &m_SymbolButtons[rowStart + (column + 1) % rowLength]);
    }
    m_SpaceButton.SetMoveToControl(Up, &m_SymbolButtons.back());

    const auto chain = [](GuiDirection on, GuiDirection back, std::initializer_list<CGuiButton*> buttons) {
        // Links each neighbouring pair both ways and stops one before the end, so a list needs at
        // least one button.
        for (auto button = buttons.begin(); button + 1 != buttons.end(); ++button) {
            button[0]->SetMoveToControl(on, button[1]);
            button[1]->SetMoveToControl(back, button[0]);
        }
    };
    chain(Down, Up, {&m_SpaceButton, &m_ButtonDefault, &m_bClear, &m_ButtonBackspace, &m_ButtonCancel});
    chain(Right, Left, {&m_ButtonCancel, &m_ButtonDone, &m_ButtonAlpha});
    // The three buttons side by side share their ways up and down. Down leads to the first key,
    // which closes the ring, since Up from the top row leads to Cancel.
    for (CGuiButton* button : {&m_ButtonCancel, &m_ButtonDone, &m_ButtonAlpha}) {
        button->SetMoveToControl(Up, &m_ButtonBackspace);
        button->SetMoveToControl(Down, &m_SymbolButtons.front());
    }
}

void CGuiKeyBoardSymbols::OnSymbolButton(CGuiControl* control, long value) {
    // The label is also what gets typed, so changing a key's label changes its input.
    if (IsPress(value))
        AddCharacter(control->AsButton()->m_Text.m_Params.m_sText.CStr());
}

void CGuiKeyBoardSymbols::OnSpaceBar(CGuiControl*, long value) {
    if (IsPress(value))
        AddCharacter(" ");
}

void CGuiKeyBoardSymbols::OnBackButton(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    Gui().PlayGuiSound(GuiSound::Back);
    // The text must be handed over before this page is deleted. If the first page is gone, this
    // one just closes.
    if (CGuiKeyBoard* letters = Gui().m_pKeyboard)
        letters->OnSymbolsDone(m_sText);
    Gui().DeletePanel(Type);
}
