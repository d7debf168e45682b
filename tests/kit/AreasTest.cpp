/*
 * Bakes small areas from texts held in memory and checks what comes out. One test reads the baked
 * area and follows a creature from there to its template; the other gives the baker one mistake at
 * a time and looks for its complaint. Both build their sources with the same helper, which
 * supplies the few files that an area can refer to.
 */
#include "kit/formats/Gff.h"
#include "tests/kit/BakerBench.h"

#include <gmock/gmock.h>

namespace {

SourceTexts With(const std::string& area, const std::string& objects = "") {
    return {{"yard.area", area},
            {"yard.lyt", ""},
            {"door.machine", "state shut"},
            {"all.objects", objects},
            {"items.table", "columns Kind\n3 key plot_items"}};
}

TEST(Areas, AnObjectAddsItsTraitsToThoseOfItsTemplate) {
    // The first creature adds nothing, so it uses the guard template as it is. The captain has
    // traits of its own and needs a template of its own, whose name is read from the area below.
    const auto baked = BakeTexts(With("creature plain from guard at 0 0 0\n"
                                      "creature Captain from guard at 1 2 3 facing 90\n"
                                      "    health 80\n"
                                      "    item key 2\n",
                                      "creature guard\n    health 20\n    faction hostile\n"));
    const auto area = kit::ReadGff(baked.at("yard.are"));
    const auto& creatures = area.value().top.Find("Creatures")->children;
    ASSERT_EQ(creatures.size(), 2u);
    EXPECT_EQ(creatures[0].Find("Template")->text, "guard");
    EXPECT_EQ(creatures[1].Find("Tag")->text, "captain");
    EXPECT_NEAR(creatures[1].Find("OrientationX")->floats[0], -1, 1e-6) << "90 degrees is west";

    const auto captain = kit::ReadGff(baked.at(creatures[1].Find("Template")->text + ".cre")).value().top;
    // The captain's 80 replaces the guard's 20, while the faction, which it doesn't mention, comes
    // from the guard.
    EXPECT_EQ(captain.Find("HealthBase")->number, 80);
    EXPECT_EQ(captain.Find("AI")->children[0].Find("Faction")->number, 8);
    // "key" is found in row 3 of the items table, which becomes the ItemID, and the 2 after it is
    // the count.
    EXPECT_EQ(captain.Find("Items")->children[0], kit::GffStruct(0).Word("ItemID", 3).Byte("Count", 2));
}

TEST(Areas, MistakesAreRefusedWithTheirLine) {
    struct Case {
        const char *area, *objects, *complaint;
    };
    for (const auto& [area, objects, complaint] : {
             Case{"waypoint start", "", "yard.area:1: \"at X Y Z\" is missing"},
             {"waypoint start at 0 0 0\n    locked", "", "yard.area:2: \"locked\" means nothing here"},
             {"creature a from ghost at 0 0 0", "", "yard.area:1: there is no creature \"ghost\""},
             {"layout attic", "", "yard.area:1: there is no place \"attic\""},
             {"creature a at 0 0 0\n    voice choir", "", "yard.area:2: there is no soundset \"choir\""},
             {"placeable a at 0 0 0\n    machine door\n    state opne", "",
              "yard.area:1: there is no state \"door opne\""},
             {"placeable a at 0 0 0\n    key crowbar", "", "yard.area:2: the table items has no row"},
             {"placeable a at 0 0 0\n    key 999", "", "yard.area:2: the table items has no row \"999\""},
             {"trigger a at 0 0 0\n    outline 0 0 1 1", "", "yard.area:2: an outline needs three corners"},
             {"trigger a at 0 0 0\n    leads yard nowhere", "", "yard.area:2:"},
             {"", "creature a from b\ncreature b from a", "starts from itself"},
         })
        EXPECT_THAT(ComplaintAbout(With(area, objects)), testing::HasSubstr(complaint));
}

} // namespace
