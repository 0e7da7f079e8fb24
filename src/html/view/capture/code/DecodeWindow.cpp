#include "html/view/capture/code/DecodeWindow.h"

#include "html/HtmlPage.h"
#include "html/view/capture/CapturedFiles.h"
#include "platform/base/Unicode.h"
#include "platform/device/UIDevice.h"
#include "platform/loop/NSDate.h"
#include "platform/loop/RunLoop.h"
#include "platform/screens/UIViewController.h"
#include "view/screens/ScreenUtils.h"
#include "view/screens/Screens.h"

namespace {

/// Makers of codes often store UTF-8 where readers expect Latin-1. A text whose Latin-1 bytes are valid UTF-8
/// was surely meant so; any other stays.
std::string repaired(const std::string& text) {
    std::string bytes;
    for (const char16_t character : utf16FromUtf8(text)) {
        if (character > 0xFF) return text;
        bytes += static_cast<char>(character);
    }
    return !bytes.empty() && isValidUtf8(bytes) ? bytes : text;
}

/// Not while the page still comes back from below another one: what it loads then is older than the code.
void tellAwake(const WeakRef<HtmlPage>& page, const std::function<void()>& tell) {
    constexpr double Pause = 0.1;
    if (!page || page->life() != HtmlPage::Life::Asleep) return tell();
    RunLoop::main().callAfter(Pause, [page, tell] { tellAwake(page, tell); });
}

}  // namespace

void DecodeWindow::showDecodeView(HtmlPage& page) {
    const JRef<DecodeWindow*> kept = this;  // a script's object may be collected while the user scans
    const JRef<HtmlPage*> asker = &page;
    if (!CapturedFiles::canUseCamera(page.appId)) return;
    const bool systemDecodes = std::atof(UIDevice::currentDevice().systemVersion().c_str()) >= 7;
    const auto screen = Screens::make(systemDecodes ? ScreenId::SystemScanner : ScreenId::LibraryScanner);
    auto* const scanner = dynamic_cast<ScannerScreen*>(screen.get());
    if (!scanner) return;
    scanner->setDelegate([kept, systemDecodes, asks = WeakRef<HtmlPage>(&page)](const std::string& text) {
        tellAwake(asks, [=] { kept->decordHasFinished(systemDecodes ? text : repaired(text)); });
    });
    Utils::presentOnTop(screen, asker.get());
}

void DecodeWindow::decordHasFinished(const std::string& text) {
    time_ = NSDateFormatter("yyyy-MM-dd HH:mm:ss").stringFromDate(NSDate::date());
    result_ = text;
    dealDecordValue();
}
