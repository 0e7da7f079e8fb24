#include "Classes/common/StateView.h"

#include <cmath>

#include "Classes/common/ActionButton.h"
#include "Classes/common/Column.h"
#include "Classes/common/Look.h"
#include "os/global/Global.h"
#include "platform/controls/UIActivityIndicatorView.h"

namespace {

constexpr CGFloat DiscSize = 72;
constexpr CGFloat Widest = 360;

std::shared_ptr<IconView> disc(Icon icon, unsigned paletteColor) {
    const auto view = std::make_shared<IconView>(icon, Look::color(paletteColor), DiscSize);
    view->setTile(Look::color(paletteColor).colorWithAlphaComponent(0.11), DiscSize / 2);
    return view;
}

}  // namespace

StateView::StateView() {
    setBackgroundColor(Look::color(Palette::Background));
    setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
    setHidden(true);
}

void StateView::begin(const std::shared_ptr<UIView>& sign) {
    removeAllSubviews();
    addSubview(column_ = std::make_shared<Column>(Palette::Gap));
    column_->addCentred(sign);
    column_->addSpace(0);
    setHidden(false);
}

void StateView::showEmpty(Icon icon, const std::string& text, const std::string& hint) {
    begin(disc(icon, Palette::Accent));
    column_->add(Look::centredLabel(Look::Text::Strong, text));
    if (!hint.empty()) column_->add(Look::centredLabel(Look::Text::Detail, hint));
}

void StateView::showLoading() {
    const auto wheel = std::make_shared<UIActivityIndicatorView>(UIActivityIndicatorViewStyle::Gray);
    wheel->startAnimating();
    begin(wheel);
    column_->add(Look::centredLabel(Look::Text::Detail, NSLocalizedString("common.loading")));
}

void StateView::showFailure(const std::string& text, const Weakable* target, std::function<void()> retry) {
    begin(disc(Icon::Warning, Palette::Danger));
    // Without an address the next try would end like this one.
    Global& global = *Global::getGlobal();
    const bool hasServer = !isEmpty(global.getOaSetInfo()->ip_);
    const bool isDemo = global.getNetWorkSetingType() == NetWorkSettingDemoCentre;
    const char* const missing = isDemo ? "manage.nodemoserver" : "http.setipport";
    column_->add(Look::centredLabel(Look::Text::Body, hasServer ? text : NSLocalizedString(missing)));
    if (hasServer) addAction(NSLocalizedString("screens.retry"), target, std::move(retry));
}

void StateView::addAction(const std::string& title, const Weakable* target, std::function<void()> action) {
    const auto button = std::make_shared<ActionButton>(ActionButton::Kind::Primary, title);
    button->onTap(target, std::move(action));
    column_->addSpace(0);
    column_->addCentred(button);
}

void StateView::hide() {
    removeAllSubviews();  // a wheel that is only hidden would go on turning
    column_.reset();
    setHidden(true);
}

void StateView::layoutSubviews() {
    if (!column_) return;
    const CGSize size = bounds().size;
    const CGFloat width = std::min(size.width - 3 * Palette::Margin, Widest);
    const CGFloat height = Look::heightOf(*column_, width);
    // A little above the middle, where the eye expects it.
    const CGFloat top = std::max(0.0, std::floor((size.height - height) * 0.42));
    column_->setFrame({std::floor((size.width - width) / 2), top, width, height});
}
