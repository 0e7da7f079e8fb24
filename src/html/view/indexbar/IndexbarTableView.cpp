#include "html/view/indexbar/IndexbarTableView.h"

#include <algorithm>
#include <cmath>

#include "os/utils/Colours.h"
#include "os/utils/FontSizes.h"
#include "os/utils/Sizes.h"
#include "platform/controls/UILabel.h"

constexpr CGFloat FooterHeight = 60;

IndexbarTableView::IndexbarTableView(const CGRect& frame, IndexbarSections sections,
                                     IndexbarSettings settings)
    : UIView(frame),
      sections_(std::move(sections)),
      settings_(std::move(settings)),
      table_(std::make_shared<UITableView>(bounds())),
      tip_(std::make_shared<UILabel>()) {
    measure();
    table_->setSeparatorStyle(UITableViewCellSeparatorStyle::None);
    table_->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
    table_->setSectionIndexColor(toUIColor(settings_->indexColor));
    table_->setDelegate(this);
    table_->setDataSource(this);
    addSubview(table_);

    const CGFloat width = settings_->tipWidth, height = settings_->tipHeight;
    tip_->setFrame({(frame.size.width - width) / 2, (frame.size.height - height) / 2, width, height});
    tip_->setAutoresizingMask(UIViewAutoresizingFlexibleLeftMargin | UIViewAutoresizingFlexibleRightMargin |
                              UIViewAutoresizingFlexibleTopMargin | UIViewAutoresizingFlexibleBottomMargin);
    tip_->setBackgroundColor(toUIColor(settings_->tipBackgroundColor).colorWithAlphaComponent(0.4));
    tip_->setTextAlignment(UITextAlignmentCenter);
    tip_->setFont(UIFont::systemFontOfSize(settings_->tipFontSize));
    tip_->setTextColor(toUIColor(settings_->tipColor));
    tip_->setHidden(true);
    addSubview(tip_);
}

void IndexbarTableView::measure() {
    heights_.caption =
        Utils::getSingleLineStringHeight(nullptr, UIFont::boldSystemFontOfSize(settings_->fontSize));
    heights_.sndCaption =
        settings_->hasSndCaption
            ? Utils::getSingleLineStringHeight(nullptr, UIFont::systemFontOfSize(settings_->sndFontSize))
            : 0;
    heights_.cell =
        heights_.caption + heights_.sndCaption + 2 * Utils::getPixelByDp(10) + Utils::getPixelByDp(8);
}

void IndexbarTableView::resetFrame(const CGRect& frame) {
    setFrame(frame);
    measure();
    table_->reloadData();
}

void IndexbarTableView::showTipLabelWithTitle(const std::string& title) {
    tip_->setText(title);
    tip_->setFont(UIFont::systemFontOfSize(settings_->tipFontSize));
    // The size is that of a letter; "2026" takes smaller ones.
    const CGFloat width = tip_->sizeThatFits({}).width, room = tip_->frame().size.width - 4;
    if (width > room)
        tip_->setFont(UIFont::systemFontOfSize(std::floor(settings_->tipFontSize * room / width)));
    tip_->setHidden(false);
    RunLoop::main().cancel(hidesTip_);
    hidesTip_ = RunLoop::main().callAfter(0.5, this, [this] { tip_->setHidden(true); });
}

bool IndexbarTableView::isFooter(const NSIndexPath& path) const {
    return path.row == static_cast<int>(section(path.section).items.size());
}

int IndexbarTableView::numberOfRowsInSection(UITableView&, int number) {
    const bool isLast = number + 1 == static_cast<int>(sections_->size());
    return static_cast<int>(section(number).items.size()) + (isLast && !settings_->footerText.empty());
}

std::shared_ptr<UITableViewCell> IndexbarTableView::cellForRowAtIndexPath(UITableView& table,
                                                                          const NSIndexPath& path) {
    if (isFooter(path)) {
        auto cell = std::make_shared<UITableViewCell>();
        const auto label = std::make_shared<UILabel>(CGRect{0, 0, bounds().size.width, FooterHeight});
        label->setText(settings_->footerText);
        label->setTextAlignment(UITextAlignmentCenter);
        label->setFont(UIFont::systemFontOfSize(settings_->footerFontSize));
        label->setTextColor(toUIColor(settings_->footerColor));
        cell->addSubview(label);
        cell->setSelectionStyle(UITableViewCellSelectionStyle::None);
        return cell;
    }
    const std::string identifier = "item";
    auto cell =
        std::dynamic_pointer_cast<IndexbarTableViewCell>(table.dequeueReusableCellWithIdentifier(identifier));
    if (!cell) cell = std::make_shared<IndexbarTableViewCell>(identifier);
    cell->doAddSubview(section(path.section).items[static_cast<size_t>(path.row)], *settings_, heights_);
    return cell;
}

std::vector<std::string> IndexbarTableView::sectionIndexTitlesForTableView(UITableView&) {
    std::vector<std::string> titles;
    for (const SectionAttribute& section : *sections_) titles.push_back(section.indexText);
    return titles;
}

/// The first of several that share their letter.
int IndexbarTableView::sectionForSectionIndexTitle(UITableView&, const std::string& title, int) {
    if (!settings_->isHideTip) showTipLabelWithTitle(title);
    const auto found = std::ranges::find(*sections_, title, &SectionAttribute::indexText);
    return found == sections_->end() ? 0 : static_cast<int>(found - sections_->begin());
}

CGFloat IndexbarTableView::heightForHeaderInSection(UITableView&, int) {
    if (!settings_->isShowSectionHeader) return 0;
    return Utils::getSingleLineStringHeight(nullptr, UIFont::systemFontOfSize(settings_->sectionFontSize)) +
           Utils::getPixelByDp(6);
}

std::shared_ptr<UIView> IndexbarTableView::viewForHeaderInSection(UITableView& table, int number) {
    const CGFloat width = table.bounds().size.width, height = heightForHeaderInSection(table, number);
    if (height == 0) return nullptr;
    const auto header = std::make_shared<UIView>(CGRect{0, 0, width, height});
    header->setBackgroundColor(toUIColor(settings_->sectionBackgroundColor));
    const auto label = std::make_shared<UILabel>(CGRect{15, 0, width - 40, height});  // beside the letters
    label->setText(section(number).text);
    label->setFont(UIFont::systemFontOfSize(settings_->sectionFontSize));
    label->setTextColor(toUIColor(settings_->sectionColor));
    header->addSubview(label);
    return header;
}

void IndexbarTableView::didSelectRowAtIndexPath(UITableView& table, const NSIndexPath& path) {
    table.deselectRowAtIndexPath(path, false);
    if (owner_ && !isFooter(path)) owner_->didSelectRowAtIndexPath(path);
}
