#include "Classes/desktop/BaseViewControllerForPad.h"

void BaseViewControllerForPad::embed(UIViewController& screen, UIView& holder) {
    holder.endEditing(true);
    holder.removeAllSubviews();
    screen.view()->setFrame(holder.bounds());
    screen.view()->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
    holder.addSubview(screen.view());
    screen.viewWillAppear(false);
}
