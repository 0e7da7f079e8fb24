#include "html/view/capture/photos/PhotoScreens.h"

#include "platform/screens/UIViewController.h"
#include "view/screens/ScreenUtils.h"
#include "view/screens/Screens.h"

void PhotoScreen::open(Kind kind, PhotoRequest request, HtmlPage* asker) {
    constexpr ScreenId ids[] = {ScreenId::PhotoCamera, ScreenId::PhotoPicker, ScreenId::PhotoViewer};
    const std::shared_ptr<UIViewController> controller = Screens::make(ids[kind]);
    auto* const screen = dynamic_cast<PhotoScreen*>(controller.get());
    if (!screen) return;
    screen->request = std::move(request);
    Utils::presentOnTop(controller, asker);
}

void PhotoScreen::tellClosed(bool isConfirmed) {
    if (const auto closed = std::exchange(request.closed, nullptr)) closed(isConfirmed);
}
