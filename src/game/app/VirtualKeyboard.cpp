/*
 * Passes typed text and backspace to whichever on-screen keyboard page is open, and calls
 * FocusDone after either. A confirmation panel blocks both.
 */
#include "game/app/VirtualKeyboard.h"

#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/hud/CManagerVorlings.h"
#include "game/menus/newgame/CGuiKeyBoard.h"

namespace {

constexpr int BackspaceKey = 14;

TextEntryPage* OpenPage() {
    if (!g_pAppBase || !App().m_pGuiManager)
        return nullptr;
    // The symbols page goes before the keyboard page when both exist.
    if (TextEntryPage* symbols = Gui().Find<CGuiKeyBoardSymbols>())
        return symbols;
    return Gui().m_pKeyboard;
}

// A question over the page has the keys.
bool IsQuestionOpen() {
    return Gui().GetPanel(Panel::Confirmation);
}

} // namespace

void HandleTypedText(const char* text) {
    TextEntryPage* page = OpenPage();
    if (!page || IsQuestionOpen())
        return;
    page->AddTypedText(text);
    page->FocusDone();
}

bool HandleVirtualKeyboardKey(int key) {
    TextEntryPage* page = OpenPage();
    if (page && key == BackspaceKey && !IsQuestionOpen()) {
        page->OnBackSpace(nullptr, GuiPress);
        page->FocusDone();
    }
    // Also true for ignored keys and under a question: it tells only that a page exists.
    return page;
}
