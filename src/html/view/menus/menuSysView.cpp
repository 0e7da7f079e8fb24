#include "html/view/menus/menuSysView.h"

#include "html/view/core/Option.h"
#include "html/view/menus/ContextMenuView.h"
#include "html/view/menus/menuThreeStateView.h"
#include "markup/Element.h"
#include "os/base/ArrayList.h"
#include "os/utils/Colours.h"
#include "os/utils/FontSizes.h"
#include "os/utils/Sizes.h"
#include "platform/views/CALayer.h"

using Utils::getPixelByDp;

namespace {

constexpr int MostColumns = 5;
// In dp.
constexpr int CellHeight = 50;
constexpr int RowHeight = 40;
constexpr int BesideCaption = 40;  // a row's icon and gaps
constexpr int SideMargins = 4;

constexpr unsigned Black = MAKE_RGB(0, 0, 0, 255);
constexpr unsigned Orange = MAKE_RGB(255, 132, 0, 255);

CellLooks colorsOf(const ContextMenuView& menu) {
    const CSSTable& style = menu.style;
    CellLooks looks;
    looks.normal.backgroundColor = menuSysView::optionColor(menu);
    looks.pressed.backgroundColor = style.getColor("option-background-click-color", Black);
    looks.current.backgroundColor = style.getColor("option-background-current-color", Black);
    looks.normal.textColor = style.getFontcolor(MAKE_RGB(186, 186, 186, 255));
    looks.pressed.textColor = style.getClickColor(Orange);
    looks.current.textColor = style.getCurrentColor(Orange);
    return looks;
}

int getMaxLabelWidth(const ArrayList& options, const UIFont& font) {
    int widest = 0;
    for (int i = 0; i < options.length(); ++i)
        widest = std::max(widest, captionWidth(options.at<Option*>(i)->caption->str(), font));
    return getPixelByDp(BesideCaption) + widest;
}

}  // namespace

unsigned menuSysView::optionColor(const ContextMenuView& menu) {
    return menu.style.getColor("option-background-color", MAKE_RGB(34, 34, 34, 255));
}

menuSysView::menuSysView(ContextMenuView& menu, const std::vector<JRef<Element*>>& options, int mostWidth) {
    menuThreeStateView::Form form;
    form.isCell = menu.getAttribute(AttrLayout)->equals("horizontal");
    form.isTextOnly = menu.getAttribute(AttrOptiontype)->equals("text");
    form.font =
        UIFont::systemFontOfSize(form.isTextOnly ? Utils::getFontSizeByValue(newString("20"), 16, true)
                                                 : Utils::getFontSizeByValue(newString("18"), 14, true));

    const int count = static_cast<int>(options.size()), margins = getPixelByDp(SideMargins);
    const int columns = form.isCell ? std::clamp(count, 1, MostColumns) : 1;
    const int height = getPixelByDp(form.isCell ? CellHeight : RowHeight);
    int width = mostWidth - margins;
    if (!form.isCell) {
        const int wanted = getMaxLabelWidth(menu.getOptions(), form.font);
        width = (wanted > mostWidth ? width : wanted) - margins;
    }
    setFrame(CGRect(0, 0, width, (count + columns - 1) / columns * height));
    setContentSize(frame().size);
    setBackgroundColor(toUIColor(optionColor(menu)));
    setClipsToBounds(true);
    layer()->setCornerRadius(4);

    for (int i = 0; i < count; ++i) {
        const AttributeSet& attributes = *options[size_t(i)]->attributes;
        CellLooks looks = colorsOf(menu);
        looks.loadIcons(menu, attributes.getAttribute_Str(AttrIcon, ""),
                        attributes.getAttribute_Str(AttrClickicon, ""),
                        attributes.getAttribute_Str(AttrCurrenticon, ""));
        const CGRect frame(i % columns * (width / columns), i / columns * height, width / columns, height);
        const auto option = std::make_shared<menuThreeStateView>(frame, menu, i, form, looks);
        addSubview(option);
        if (i != menu.getSelectIndex()) continue;
        option->setCurretnTouchEndStatus();
        current_ = option.get();
    }
}

void menuSysView::touchDownWithView(menuThreeStateView& option) {
    if (current_ && current_ != &option) current_->setDefaultStates();
    current_ = &option;
}
