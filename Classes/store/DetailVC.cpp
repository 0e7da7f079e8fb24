#include "Classes/store/DetailVC.h"

#include "Classes/common/ActionButton.h"
#include "Classes/common/Badge.h"
#include "Classes/common/Form.h"
#include "Classes/store/StoreCells.h"
#include "conn/store/NativeLocalAppManager.h"
#include "platform/controls/UIImageView.h"

namespace {

/// Of one size, whatever picture comes.
class LargeIcon : public UIImageView {
  public:
    LargeIcon() { setContentMode(UIViewContentMode::ScaleAspectFit); }
    CGSize sizeThatFits(CGSize) const override { return {72, 72}; }
};

}  // namespace

void DetailVC::viewDidLoad() {
    NativeBaseVC::viewDidLoad();
    setTitle(NSLocalizedString("common.native.appdetail"));
    const NApplicationInfo& app = *appInfo_;
    const auto form = makeBody<Form>();

    const auto heading = form->addCard({}, Card::Kind::Text);
    const auto icon = std::make_shared<LargeIcon>();
    showStoreIcon(icon, app.artworkUrl->str());
    heading->addCentred(icon);
    heading->add(Look::centredLabel(Look::Text::Title, app.appName->str()));
    heading->add(Look::centredLabel(Look::Text::Detail,
                                    NSLocalizedString("common.version") + " " + app.version->str()));
    state_ = std::make_shared<Badge>();
    heading->addCentred(state_);

    const std::string description =
        (isEmpty(app.description) ? app.briefDescription : app.description)->str();
    form->addCard(NSLocalizedString("common.native.description"), Card::Kind::Text)
        ->add(description.empty()
                  ? Look::label(Look::Text::Detail, NSLocalizedString("common.native.nodescription"), 0)
                  : Look::label(Look::Text::Body, description, 0));
    footer_ = addFooter();
    initStatus();
}

void DetailVC::initStatus() {
    NativeLocalAppManager::updateState(*appInfo_);
    const int state = appInfo_->appState;
    state_->show(appInfo_->stateText->str(), nativeStateColor(state));
    Look::resized(*state_);

    footer_->removeAllSubviews();
    const auto buttons = footer_->make<ButtonRow>(12);
    if (state < NativeInstalled)
        buttons
            ->add(ActionButton::Kind::Primary,
                  NSLocalizedString(state == NativeDownloaded ? "common.setup" : "common.down"))
            ->onTap(this, [this] { NativeLocalAppManager::installOrDownload(*appInfo_); });
    if (state != NativeNotDownloaded)
        buttons->add(ActionButton::Kind::Danger, NSLocalizedString("common.unload"))->onTap(this, [this] {
            NativeLocalAppManager::uninstall(*appInfo_);
        });
    Look::resized(*buttons);
}
