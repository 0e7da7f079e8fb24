#include "html/view/capture/photos/photo.h"

#include "html/HtmlPage.h"
#include "html/view/capture/CapturedFiles.h"
#include "os/utils/Paths.h"
#include "platform/loop/NSDate.h"
#include "platform/media/UIImagePickerController.h"
#include "view/screens/ScreenUtils.h"

namespace {

/// Named by the seconds from now until the beginning of 2001.
std::string newPath() {
    constexpr double Year2001 = 978307200;
    const auto seconds = static_cast<int64_t>(Year2001 - NSDate::date().timeIntervalSince1970());
    return CapturedFiles::freePath(Utils::rootPath() + "/data/tmp/" + std::to_string(seconds) + ".jpg");
}

}  // namespace

void photo::show(HtmlPage& asker, const ScriptObject& callback, int width) {
    const auto picker = std::make_shared<UIImagePickerController>();
    picker->setFinished([screen = picker.get(), page = WeakRef<HtmlPage>(&asker), callback,
                         width](const std::optional<PickedMedia>& media) {
        screen->dismissViewControllerAnimated(true);
        const std::string path = newPath();
        if (!media || !CapturedFiles::write(CapturedFiles::scaledToWidth(media->image, width), path, 1))
            return;
        CapturedFiles::keepFor(page.get(), path);
        callback.call({path});
    });
    Utils::presentOnTop(picker, &asker);
}
