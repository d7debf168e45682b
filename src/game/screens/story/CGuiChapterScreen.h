#pragma once

// The cards that open a chapter or tell a part of the story, one after the other. The game stands still until
// the player is done with the last. CManagerVorlings::ShowChapterScreen makes and keeps the screen.

#include "game/app/CGamePause.h"
#include "game/hud/DescriptionBox.h"
#include "game/screens/CExplainedPanel.h"
#include "gui/controls/CGuiLabel.h"

#include <deque>

struct ChapterCard {
    uint32_t title = GuiTextValues::NoStrRef;
    uint32_t text = GuiTextValues::NoStrRef;
    // A card that can't be skipped goes after its seconds. Without any, it can be skipped after all.
    float seconds = 0;
    bool skippable = true;
    // Without one the screen keeps what it has.
    CResRef image;
    // Without them the text has the layout's own.
    std::optional<Vector> titleColor;
    std::optional<Vector> textColor;
    bool centred = false;
};

class CGuiChapterScreen : public CExplainedPanel {
public:
    CGuiChapterScreen(CManagerVorlings* manager, const CResRef& layout);

    void Display(const ChapterCard& card);
    void Enqueue(const ChapterCard& card) { m_queue.push_back(card); }

    void Update(float dt) override;

private:
    void ShowNextCard();
    void OnSkip(CGuiControl* control, long value);
    void OnMouseMove(CGuiControl* control, long value);

    CGamePause m_pause;
    CGuiButton m_doneButton;
    DescriptionBox m_list;
    CGuiLabel m_text;
    CGuiLabel m_title;
    Vector m_layoutTitleColor, m_layoutTextColor, m_layoutButtonColor;
    bool m_bSkippable = true;
    uint64_t m_shownAt = 0; // on the real timer
    float m_seconds = 0;
    std::deque<ChapterCard> m_queue;
};
