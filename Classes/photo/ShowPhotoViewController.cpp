#include "Classes/photo/ShowPhotoViewController.h"

#include "html/view/capture/photos/PhotoCollection.h"
#include "html/view/capture/photos/PhotoPager.h"
#include "platform/views/UIGestureRecognizer.h"

void ShowPhotoViewController::viewDidLoad() {
    UIApplication& application = UIApplication::sharedApplication();
    wasStatusBarHidden_ = application.isStatusBarHidden();
    application.setStatusBarHidden(true);

    setLeftBarItem(NSLocalizedString("common.titleback"), Icon::Back);
    if (request.canDelete) setRightBarItem(NSLocalizedString("common.delete"));
    // Under the bar, so that a photo stays where it is when that comes and goes.
    pager_ = std::make_shared<PhotoPager>([this] { showTitle(); });
    pager_->setBackgroundColor(UIColor::whiteColor());
    pager_->addGestureRecognizer(std::make_shared<UITapGestureRecognizer>(this, [this](UIGestureRecognizer&) {
        getNavigationBar()->setHidden(!getNavigationBar()->isHidden());
    }));

    const auto whole = std::make_shared<UIView>(view()->bounds());
    for (const auto& part : std::initializer_list<std::shared_ptr<UIView>>{pager_, getNavigationBar()})
        whole->addSubview(part);
    pager_->setFrame(whole->bounds());
    pager_->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
    getNavigationBar()->setFrame({0, 0, whole->bounds().size.width, UINavigationBar::Height});
    getNavigationBar()->setAutoresizingMask(UIViewAutoresizingFlexibleWidth);
    setView(whole);
    showPhoto(request.startIndex < 0 ? photos().getCurrentImageCount() - 1 : request.startIndex);
}

void ShowPhotoViewController::viewWillDisappear(bool) {
    UIApplication::sharedApplication().setStatusBarHidden(wasStatusBarHidden_);
}

void ShowPhotoViewController::showPhoto(int index) {
    pager_->show(photos().paths(), index);
    showTitle();
}

void ShowPhotoViewController::showTitle() {
    setTitle(std::to_string(pager_->index() + 1) + "/" + std::to_string(photos().getCurrentImageCount()));
}

void ShowPhotoViewController::deletePhoto() {
    const auto kept = shared_from_this();
    const int index = pager_->index();
    if (isBeingDismissed() || !pager_->isAtRest()) return;
    if (request.deletePhoto) {
        request.deletePhoto(index);
    } else {
        photos().remove(index);
    }
    if (photos().getCurrentImageCount() == 0) return back();
    showPhoto(index);
}

void ShowPhotoViewController::back() {
    const auto kept = shared_from_this();
    close();
    tellClosed(false);
}
