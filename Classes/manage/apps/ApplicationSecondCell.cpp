#include "Classes/manage/apps/ApplicationSecondCell.h"

#include "Classes/common/Look.h"

ApplicationSecondCell::ApplicationSecondCell() : buttons_(std::make_shared<ButtonRow>(0)) {
    setBackgroundColor(Look::color(Palette::AccentTint));
    setLine(Look::color(Palette::Separator), 0);
    addSubview(buttons_);
}

std::shared_ptr<ActionButton> ApplicationSecondCell::addAction(const std::string& title, Icon icon,
                                                               bool destroys) {
    const auto button =
        buttons_->add(destroys ? ActionButton::Kind::PlainDanger : ActionButton::Kind::Plain, title, icon);
    button->setCompact();
    return button;
}

void ApplicationSecondCell::layoutSubviews() {
    buttons_->setFrame(bounds().inset(4, 4));
}
