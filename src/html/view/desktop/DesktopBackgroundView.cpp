#include "html/view/desktop/DesktopBackgroundView.h"

#include "html/view/desktop/DesktopAppTabView.h"
#include "html/view/desktop/DesktopMenubarView.h"
#include "html/view/desktop/DesktopPictures.h"

DesktopBackgroundView::DesktopBackgroundView(const std::shared_ptr<UIView>& pages,
                                             const std::shared_ptr<UIView>& bar)
    : pages_(pages), bar_(bar) {
    addSubview(pages);
    addSubview(bar);
}

void DesktopBackgroundView::layoutSubviews() {
    const CGSize size = bounds().size;
    const CGFloat barTop = size.height - DesktopMenubarView::Height;
    pages_->setFrame({0, 0, size.width, barTop});
    bar_->setFrame({0, barTop, size.width, DesktopMenubarView::Height});
}

void DesktopBackgroundView::drawRect(const CGRect&, CGContext& context) {
    DesktopPictures::draw(context, "desktop_background.png", bounds());
    DesktopPictures::draw(context, "desktop_tab_background.png",
                          {0, 0, bounds().size.width, DesktopAppTabView::Height});
}
