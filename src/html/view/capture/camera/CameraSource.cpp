#include "html/view/capture/camera/CameraSource.h"

#include <algorithm>
#include <charconv>

#include "event/ViewEvents.h"
#include "html/view/capture/CaptureField.h"
#include "html/view/capture/CapturedFiles.h"
#include "os/base/Texts.h"
#include "os/image/ImageExt.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"

namespace {
constexpr const char* ModeNames[] = {"still", "video", "videoaudio"};
constexpr float JpegQuality = 0.8F;
}  // namespace

CameraSource::CameraSource() : pwidthText_(String::nullString()), shownName_(String::nullString()) {}

JRef<String*> CameraSource::getMode() const {
    return newString(ModeNames[mode]);
}

void CameraSource::setMode(const JRef<String*>& text) {
    mode = Still;
    for (const Mode each : {Video, VideoAudio})
        if (text->equalsIgnoreCase(ModeNames[each])) mode = each;
}

CameraSource::Quality CameraSource::qualityOf(const JRef<String*>& text, Quality fallback) {
    if (text->equalsIgnoreCase("high")) return High;
    if (text->equalsIgnoreCase("normal")) return Normal;
    return text->equalsIgnoreCase("low") ? Low : fallback;
}

void CameraSource::setPwidth(const JRef<String*>& text) {
    pwidthText_ = text;
    const std::string digits = text->str().substr(0, text->str().find("px", 1));
    const char* const end = digits.data() + digits.size();
    pictureWidth_ = -1;
    if (std::from_chars(digits.data(), end, pictureWidth_).ptr != end) pictureWidth_ = -1;
}

void CameraSource::setFileName(const JRef<String*>& text) {
    shownName_ = text;
    givenName_ = text->str();
    // All of it: the photos of the rooms "1/17" and "2/17" are two.
    std::ranges::replace_if(
        givenName_, [](char sign) { return sign == '/' || sign == '\\'; }, '_');
    if (!Utils::isSingleName(givenName_)) givenName_.clear();
}

std::string CameraSource::temporaryFolder() {
    return Utils::rootPath() + "/data/tmp";
}

std::string CameraSource::pathWith(const std::string& extension) const {
    const std::string folder = Utils::normalizedPath(captureFolder + "/");
    if (!givenName_.empty()) {
        const std::string path = folder + givenName_ + extension;
        CaptureField::makeRoomAt(path, dynamic_cast<const CaptureField*>(this));
        return path;
    }
    return CapturedFiles::freePath(folder + "tmp" + Utils::getFileNameByCurrentTime(false)->str() +
                                   extension);
}

std::string CameraSource::moviePath() const {
    return pathWith(".MOV");
}

std::string CameraSource::keep(const PickerImageEvent& event, const JRef<String*>& appId) {
    const auto* taken = dynamic_cast<const ImageExt*>(event.image.get());
    if (!taken) return cText(event.filePath);

    const bool hasExtension = givenName_.ends_with(".png") || givenName_.ends_with(".jpeg");
    const std::string path = pathWith(hasExtension ? "" : ".jpeg");
    const bool isWritten = CapturedFiles::write(
        CapturedFiles::scaledToWidth(taken->getImage(), pictureWidth_), path, JpegQuality);
    if (savesToAlbum) CapturedFiles::copyToAlbum(taken->getImage(), appId);
    if (!isWritten) return {};
    shownName_ = newString(path.substr(path.rfind('/') + 1));
    return path;
}
