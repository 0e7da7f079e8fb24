#include "Classes/manage/apps/ApplicationDetailViewControllerForIphone.h"

#include <cmath>

#include "Classes/bridge/Bridge.h"
#include "Classes/common/ActionButton.h"
#include "Classes/common/Badge.h"
#include "Classes/common/Form.h"
#include "Classes/common/Look.h"
#include "Classes/common/Row.h"
#include "Classes/manage/apps/AppList.h"
#include "platform/controls/UIImageView.h"

namespace {

/// The logo, and beside it the name over the state.
class Heading : public UIView {
  public:
    explicit Heading(const AppDataInfo& app)
        : name_(Look::label(Look::Text::Title, app.name->str(), 0)), state_(std::make_shared<Badge>()) {
        const auto logo = AppList::logoView();
        logo->setImage(AppList::logo(app));
        logo->setFrame({0, 0, LogoSize, LogoSize});
        state_->show(app.statusText->str(), AppList::stateColor(app));
        addSubview(logo);
        addSubview(name_);
        addSubview(state_);
    }
    CGSize sizeThatFits(CGSize available) const override {
        return {available.width, std::max(LogoSize, textHeight(available.width))};
    }
    void layoutSubviews() override {
        const CGSize size = bounds().size;
        const CGFloat top = std::floor((size.height - textHeight(size.width)) / 2);
        name_->setFrame(
            {TextLeft, top, size.width - TextLeft, Look::heightOf(*name_, size.width - TextLeft)});
        state_->setFrame({{TextLeft, name_->frame().bottom() + Gap}, state_->frame().size});
    }

  private:
    static constexpr CGFloat LogoSize = 64, TextLeft = 78, Gap = 6;
    CGFloat textHeight(CGFloat width) const {
        return Look::heightOf(*name_, width - TextLeft) + Gap + state_->frame().size.height;
    }

    std::shared_ptr<UILabel> name_;
    std::shared_ptr<Badge> state_;
};

}  // namespace

void ApplicationDetailViewControllerForIphone::viewDidLoad() {
    setTitle(NSLocalizedString("common.appdetail"));
    loadApp();
    addButtons();
    for (const char* notice : {AppNotice::Installed, AppNotice::Uninstalled})
        observe(notice, [this](const NSNotification&) { close(); });
}

void ApplicationDetailViewControllerForIphone::loadApp() {
    const auto form = makeBody<Form>();
    form->addCard({}, Card::Kind::Text)->make<Heading>(*appInfo_);

    const auto facts = form->addCard();
    for (const auto& [key, value] : {std::pair("common.localAppversion", appInfo_->version),
                                     std::pair("common.serverAppversion", appInfo_->serverVersion),
                                     std::pair("common.appSize", appInfo_->sizeText)})
        if (!isEmpty(value)) facts->make<Row>(NSLocalizedString(key))->setValue(value->str());
    Column::show(*facts, facts->subviewCount() > 0);

    const std::string description = appInfo_->description->trim()->str();
    const auto about = form->addCard(NSLocalizedString("common.appinformation"), Card::Kind::Text);
    about->add(description.empty()
                   ? Look::label(Look::Text::Detail, NSLocalizedString("common.nodescription"), 0)
                   : Look::label(Look::Text::Body, description, 0));
}

void ApplicationDetailViewControllerForIphone::addButtons() {
    const auto buttons = addFooter()->make<ButtonRow>(12);
    const auto add = [&](ActionButton::Kind kind, const AppList::Action& action) {
        if (action.command.empty()) return;
        buttons->add(kind, action.title)->onTap(this, [command = action.command] {
            Bridge::sendCommand(command);
        });
    };
    add(ActionButton::Kind::Primary, AppList::mainAction(*appInfo_));
    if (appInfo_->status != AppNotInstalled) add(ActionButton::Kind::Danger, AppList::removal(*appInfo_));
}
