#include "html/view/files/FileIcons.h"

#include "html/view/core/View.h"
#include "os/image/ImageExt.h"
#include "os/utils/ContentTypes.h"
#include "os/utils/Images.h"

std::string FileIcons::typeOf(const std::string& path) {
    const std::string name = path.substr(path.rfind('/') + 1);
    const size_t dot = name.rfind('.');
    return dot == name.npos || dot == 0 ? "" : newString(name.substr(dot + 1))->toLowerCase()->str();
}

JRef<ImageExt*> FileIcons::iconFor(View& view, const std::string& type) {
    const std::string lower = newString(type)->toLowerCase()->trim()->str();
    std::string kind(Utils::getFileKind(lower));
    if (kind.empty()) kind = lower == "dir" || lower == "folder" ? "folder" : "other";
    const JRef<String*> styled = view.style.getImageForKey((kind + "_icon").c_str());
    const JRef<ImageExt*> icon = lower.empty() ? nullptr : view.getJImage(cText(styled), false);
    return icon ? icon : ImageExt::LoadImageFromFile(Utils::getIcoName(lower.c_str()));
}
