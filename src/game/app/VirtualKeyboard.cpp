#include "game/app/VirtualKeyboard.h"

#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/hud/CManagerVorlings.h"
#include "game/menus/newgame/CGuiKeyBoard.h"

#include <cctype>
#include <string_view>

namespace {

constexpr int BackspaceKey = 14;

struct KeyRow {
    int firstKey;
    std::string_view characters;
};
constexpr KeyRow KeyRows[] = {
    {2, "1234567890"}, {16, "qwertyuiop"}, {30, "asdfghjkl"}, {44, "zxcvbnm"}, {57, " "}};

} // namespace

char CharacterOfKey(int key, bool shift) {
    for (const auto& [firstKey, characters] : KeyRows) {
        if (key >= firstKey && key < firstKey + std::ssize(characters)) {
            const char character = characters[key - firstKey];
            return shift ? static_cast<char>(std::toupper(character)) : character;
        }
    }
    return 0;
}

bool HandleVirtualKeyboardKey(int key, bool shift) {
    const char character = CharacterOfKey(key, shift);
    if (!character && key != BackspaceKey)
        return true;
    if (!g_pAppBase || !App().m_pGuiManager)
        return false;

    TextEntryPage* page = Gui().Find<CGuiKeyBoardSymbols>();
    if (!page)
        page = Gui().m_pKeyboard;
    if (!page)
        return false;
    // A question over the page has the keys.
    if (Gui().GetPanel(Panel::Confirmation))
        return true;
    if (key == BackspaceKey)
        page->OnBackSpace(nullptr, GuiPress);
    else
        page->AddCharacter(std::string(1, character).c_str());
    page->FocusDone();
    return true;
}
