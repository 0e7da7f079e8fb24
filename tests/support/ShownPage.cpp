#include "support/ShownPage.h"

#include <sstream>

#include "html/view/core/native/SysblockView.h"
#include "markup/HtmlDocument.h"
#include "platform/device/UIApplication.h"
#include "platform/graphics/UIImage.h"
#include "platform/views/Display.h"

ShownPage::ShownPage(const std::string& markup) : page_(new HtmlPage(newString("test"))) {
    PaintedTexts::startRecording();
    UIApplication::sharedApplication().setStatusBarHidden(true);
    window_ = std::make_shared<UIWindow>(CGRect({0, 0}, Display::main().size()));
    window_->makeKeyAndVisible();
    page_->noStatusBarOffset = true;
    page_->rect = {0, 0, int(Display::main().size().width), int(Display::main().size().height)};
    EXPECT_TRUE(page_->loadFromXhtml(newString(markup), true)) << page_->getDocument()->getErrorStr()->str();
    window_->addSubview(page_->getSysView());
    draw();
}

ShownPage::~ShownPage() {
    window_->close();
    UIApplication::sharedApplication().setStatusBarHidden(false);  // for the tests that follow
}

JRef<View*> ShownPage::view(const std::string& id) {
    const JRef<View*> found = page_->getElementById(newString(id));
    if (!found) ADD_FAILURE() << "no view with the id " << id;
    return found;
}

std::string ShownPage::frames(const std::string& ids) {
    std::istringstream wanted(ids);
    std::ostringstream text;
    for (std::string id; wanted >> id;) {
        const JRef<View*> found = view(id);
        if (!found) continue;
        const RectExt& rect = found->rect;
        if (text.tellp() > 0) text << "; ";
        text << id << ' ' << rect.x << ' ' << rect.y << ' ' << rect.width << ' ' << rect.height;
    }
    return text.str();
}

void ShownPage::draw() {
    Display::main().drawIfNeeded();
}

void ShownPage::tap(int x, int y) {
    const CGPoint point{double(x), double(y)};
    Display::main().touch(UITouchPhase::Began, point);
    Display::main().touch(UITouchPhase::Ended, point);
}

std::string ShownPage::openedScript() {
    return std::exchange(page_->errorFunctionText, newString(""))->str();
}

uint32_t ShownPage::colorAt(int x, int y) {
    draw();
    return Display::main().picture()->pixelAt(x, y);
}
