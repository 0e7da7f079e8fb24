#include "Classes/lock/PatternSkin.h"

#include "html/HtmlPage.h"
#include "html/css/SkinManager.h"
#include "markup/HtmlIds.h"
#include "os/global/Global.h"
#include "os/image/ImageExt.h"
#include "os/utils/Paths.h"
#include "os/utils/Text.h"
#include "view/window/WinManagerModule.h"

PatternSkin::PatternSkin() {
    const JRef<SkinInfo*> found =
        SkinManager::getInstance()->getControlSkinInfo(TagPattern, Global::getGlobal()->getCurrentAppId());
    if (found) style_ = found->style;
}

std::shared_ptr<UIImage> PatternSkin::image(const char* key) const {
    const JRef<String*> name = style_.getImageForKey(key);
    if (isEmpty(name)) return nullptr;
    const WinManagerModule* windows = WinManagerModule::instance();
    const JRef<HtmlPage*> page = windows ? windows->getActivePage() : nullptr;
    const JRef<ImageExt*> own = ImageExt::LoadImageFromFile(Utils::getAbsolutionPath(name, page.get()));
    return own ? own->getImage() : nullptr;
}

int PatternSkin::number(const char* key, int usual) const {
    const JRef<String*> text = style_.get(key);
    return isEmpty(text) ? usual : Utils::parseToInt(text, -1);
}
