// The pop-out menu.
#include "html/view/bars/radial/RadialMenu.h"
#include "support/PageClient.h"

namespace {

class AnimationMenu : public PageClient {
  protected:
    void showMenu(const std::string& attributes) {
        showPage(
            "<body><div href=\"hear('below')\" style='height:480'/></body><fixset><animationmenu id='menu' " +
            attributes +
            "><item text='a' href='hear(0)'/><item href='hear(1)'/><item/></animationmenu></fixset>");
    }
    /// "x,y" of each item's middle, seen from the button's.
    static std::string places(const std::string& id = "menu") {
        std::string all;
        for (const auto& item : dynamic_cast<RadialMenu&>(*view(id).sysView).menusArray()) {
            const CGPoint at = item->center();
            all += (all.empty() ? "" : " ") + std::to_string(std::lround(at.x)) + "," +
                   std::to_string(std::lround(at.y));
        }
        return all;
    }
};

TEST_F(AnimationMenu, SendsItsItemsOutByItsLayout) {
    const struct {
        std::string attributes, places;
    } cases[] = {
        {"layout='circle'", "-120,0 0,-120 120,0"},
        {"layout='circle' style='startangle:90;endangle:270;distance:50'", "0,-50 50,0 0,50"},
        {"layout='circle' style='startangle:-90;endangle:90'", "0,120 -120,0 0,-120"},
        {"", "82,0 156,0 230,0"},
        {"direction='up'", "0,-82 0,-156 0,-230"},
        {"layout='linev'", "-120,-65 0,-65 120,-65"},
        {"layout='linev' direction='left'", "-65,-120 -65,0 -65,120"},
    };
    std::string menus;
    for (const auto& one : cases) {
        menus += "<animationmenu id='" + one.places + "' " + one.attributes +
                 "><item/><item/><item/></animationmenu>";
    }
    showPage("<body/><fixset>" + menus + "</fixset>");
    for (const auto& one : cases) {
        dynamic_cast<RadialMenu&>(*view(one.places).sysView).setExpanding(true);
        wait();
        EXPECT_EQ(places(one.places), one.places) << one.attributes;
    }
}

TEST_F(AnimationMenu, TakesTouchesOnlyWhileItIsOpen) {
    showMenu("layout='circle' showtype='mix' style='left:132;bottom:12'");
    const struct {
        int x, y;
        const char *places, *titles, *heard;
    } steps[] = {
        {160, 420, "-120,0 0,-120 120,0", "a", ""}, {160, 300, "0,0 0,0 0,0", "", "1"},
        {160, 420, "-120,0 0,-120 120,0", "a", ""}, {40, 450, "0,0 0,0 0,0", "", "0"},
        {160, 420, "-120,0 0,-120 120,0", "a", ""}, {20, 20, "0,0 0,0 0,0", "", ""},
        {20, 20, "0,0 0,0 0,0", "", "below"},
    };
    for (const auto& step : steps) {
        quickTap(step.x, step.y);
        wait();
        EXPECT_EQ(places(), step.places);
        EXPECT_EQ(paintedTexts(), step.titles);
        EXPECT_EQ(heard(), step.heard);
    }
    quickTap(160, 420);
    quickTap(160, 420);
    wait();
    EXPECT_EQ(places(), "-120,0 0,-120 120,0") << "what is on its way takes no tap";
}

TEST_F(AnimationMenu, ScriptsReplaceItsItems) {
    showMenu("layout='circle'");
    script("function again() { hear('new'); $('menu').innerHTML = '<item/>' }");
    expectValues(
        {{"($('menu').innerHTML = '<item href=\"again()\"/>', $('menu').innerHTML = '', $('menu').innerHTML)",
          "<item href=\"again()\"/>"}});
    quickTap(160, 230);
    wait();
    quickTap(40, 230);
    wait();
    EXPECT_EQ(heard(), "new") << "a single item stands at the start angle";
}

}  // namespace
