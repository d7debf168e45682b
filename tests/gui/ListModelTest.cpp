// The layouts of a list, against what has to hold for any rows.

#include "gui/PanelBench.h"
#include "gui/controls/CGuiListBox.h"

#include <random>

namespace {

void Fill(CGuiListBox& list, int areaHeight, int padding, const std::vector<int>& heights, bool unequal) {
    list.ClearItems();
    list.SetExtent({0, 0, 200, 200});
    list.SetPadding(padding);
    list.SetExtent({0, 0, 200, areaHeight});
    std::vector<CGuiControl*> rows;
    for (const int height : heights)
        rows.emplace_back(new CGuiControl)->SetExtent({0, 0, 10, height});
    list.AddControls(rows, {.unequal = unequal});
    EmptyGuiDeleteList();
}

std::vector<int> Tops(const CGuiListBox& list) {
    std::vector<int> tops;
    for (const CGuiControl* row : list.m_Items)
        tops.push_back(row->m_Extent.top);
    return tops;
}

// Empty when all is well.
std::string FaultOf(const CGuiListBox& list, int selected) {
    if (list.m_nSelected != selected)
        return "the selection is " + std::to_string(list.m_nSelected) + " instead of " + std::to_string(selected);
    for (int index = 0; index < list.GetCount(); ++index) {
        const CGuiControl& row = *list.m_Items[index];
        if (index > 0 && row.m_Extent.top != list.m_Items[index - 1]->m_Extent.Bottom() + list.m_nPadding)
            return "rows overlap, or have a gap";
        if (row.m_nFlags.active != (index == selected))
            return "the wrong row is lit";
        if (index == selected && (row.m_Extent.top < 0 || row.m_Extent.Bottom() > list.m_InnerExtent.height))
            return "the selection is out of view";
    }
    return {};
}

TEST(ListLayout, RowsShareTheRoomThatIsLeft) {
    PanelBench bench(64, 48);
    CGuiListBox list;
    Fill(list, 103, 4, {20, 20, 20, 20}, false);
    EXPECT_EQ(Tops(list), (std::vector{4, 29, 54, 79}));
    EXPECT_FALSE(list.m_nListFlags.scrollBarShown);

    Fill(list, 100, 4, {96, 96}, false);
    list.SetSelectedControl(1, Silently);
    EXPECT_EQ(Tops(list), (std::vector{-96, 4})) << "a row that fits only without its padding";

    Fill(list, 100, 0, {30, 60, 30, 90}, true);
    EXPECT_EQ(list.GetTopForVisibleUnequal(3), 2);
    list.SetSelectedControl(3, Silently);
    const CGuiListBox::COrganizationInfo info = list.GetOrganizationInfo();
    Fill(list, 100, 0, {30, 60, 30, 90}, true);
    list.SetOrganizationInfo(info);
    EXPECT_EQ(list.m_nSelected, 3);
    EXPECT_EQ(FaultOf(list, 3), "");
}

TEST(ListLayout, KeepsTheSelectionInViewThroughRandomSteps) {
    PanelBench bench(64, 48);
    std::mt19937 random(1);
    const auto below = [&](int limit) { return static_cast<int>(random() % limit); };
    CGuiListBox list;
    for (int round = 0; round < 1000; ++round) {
        const int area = 20 + below(200), padding = below(8), count = 1 + below(16);
        // One round in ten has rows that can't fit, of which no more is asked than that nothing breaks.
        const bool fits = round % 10 != 0;
        std::vector<int> heights(count);
        for (int& height : heights)
            height = fits ? 1 + below(std::min(area - padding, 70)) : below(300);
        Fill(list, fits ? area : below(area), padding, heights, below(2));
        const bool looping = list.m_nListFlags.looping = below(2);

        int selected = below(count);
        list.SetSelectedControl(selected, Silently);
        for (int step = 0; step < 100; ++step) {
            const int top = list.m_nTop, action = below(7);
            if (action < 2) {
                list.HandleInputEvent(action ? GuiEvent::Down : GuiEvent::Up, GuiPress);
                selected += action ? 1 : -1;
                selected = looping ? (selected + count) % count : std::clamp(selected, 0, count - 1);
            } else if (action < 5) {
                const GuiEvent scrolls[] = {GuiEvent::PageUp, GuiEvent::PageDown, GuiEvent::ValueChanged};
                list.HandleInputEvent(scrolls[action - 2], action == 4 ? below(count + 2) : GuiPress);
                selected = list.m_nListFlags.unequal ? list.m_nSelected : std::min(selected + list.m_nTop - top, count - 1);
            } else if (action == 5) {
                list.SetSelectedControl(selected = below(count), Silently);
            } else {
                list.SetExtent(list.m_Extent);
            }
            ASSERT_EQ(fits ? FaultOf(list, selected) : "", "") << "round " << round << ", step " << step << ", action " << action;
        }
    }
}

} // namespace
