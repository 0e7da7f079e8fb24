#include "Classes/manage/apps/AppDetails.h"

#include <cmath>

#include "Classes/common/ActionButton.h"
#include "Classes/common/Badge.h"
#include "Classes/common/Form.h"
#include "Classes/common/Look.h"
#include "Classes/manage/apps/AppList.h"
#include "platform/controls/UIImageView.h"

namespace {
constexpr CGFloat LogoSize = 64, TextLeft = 78, Gap = 6;
}

AppHeading::AppHeading(const AppDataInfo& app)
    : name_(Look::label(Look::Text::Title, app.name->str(), 0)), state_(std::make_shared<Badge>()) {
    const auto logo = AppList::logoView();
    logo->setImage(AppList::logo(app));
    logo->setFrame({0, 0, LogoSize, LogoSize});
    state_->show(app.statusText->str(), AppList::stateColor(app));
    addSubview(logo);
    addSubview(name_);
    addSubview(state_);
}

CGFloat AppHeading::textHeight(CGFloat width) const {
    return Look::heightOf(*name_, width - TextLeft) + Gap + state_->frame().size.height;
}

CGSize AppHeading::sizeThatFits(CGSize available) const {
    return {available.width, std::max(LogoSize, textHeight(available.width))};
}

void AppHeading::layoutSubviews() {
    const CGSize size = bounds().size;
    const CGFloat top = std::floor((size.height - textHeight(size.width)) / 2);
    name_->setFrame({TextLeft, top, size.width - TextLeft, Look::heightOf(*name_, size.width - TextLeft)});
    state_->setFrame({{TextLeft, name_->frame().bottom() + Gap}, state_->frame().size});
}

std::vector<std::pair<std::string, std::string>> AppDetails::facts(const AppDataInfo& app) {
    std::vector<std::pair<std::string, std::string>> known;
    for (const auto& [key, value] :
         {std::pair("common.localAppversion", app.version),
          std::pair("common.serverAppversion", app.serverVersion), std::pair("common.appSize", app.sizeText)})
        if (!isEmpty(value)) known.emplace_back(NSLocalizedString(key), value->str());
    return known;
}

void AppDetails::addButtons(Column& column, const AppDataInfo& app, const Weakable* target,
                            const std::function<void(const std::string&)>& tapped) {
    const auto buttons = column.make<ButtonRow>(12);
    const auto add = [&](ActionButton::Kind kind, const AppList::Action& action) {
        if (action.command.empty()) return;
        buttons->add(kind, action.title)->onTap(target, [tapped, command = action.command] {
            tapped(command);
        });
    };
    add(ActionButton::Kind::Primary, AppList::mainAction(app));
    if (app.status != AppNotInstalled) add(ActionButton::Kind::Danger, AppList::removal(app));
}

void AppDetails::addDescription(Form& form, const AppDataInfo& app) {
    const std::string description = app.description->trim()->str();
    const auto about = form.addCard(NSLocalizedString("common.appinformation"), Card::Kind::Text);
    about->add(description.empty()
                   ? Look::label(Look::Text::Detail, NSLocalizedString("common.nodescription"), 0)
                   : Look::label(Look::Text::Body, description, 0));
}
