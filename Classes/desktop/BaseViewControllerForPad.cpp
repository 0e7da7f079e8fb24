#include "Classes/desktop/BaseViewControllerForPad.h"

#include "platform/dialogs/ProgressIndicator.h"

void BaseViewControllerForPad::showConnectingDialog() {
    if (!progressHUD_.expired()) return;
    const auto indicator = ProgressIndicator::showInView(view());
    progressHUD_ = indicator;
    indicator->setCancelled(
        [this] {
            if (const auto shown = std::exchange(progressHUD_, {}).lock()) shown->hide(true);
        },
        ProgressIndicator::Cancel::ByButton);
}

void BaseViewControllerForPad::embed(UIViewController& screen, UIView& holder) {
    holder.endEditing(true);
    holder.removeAllSubviews();
    screen.view()->setFrame(holder.bounds());
    screen.view()->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
    holder.addSubview(screen.view());
    screen.viewWillAppear(false);
}
