// What all share that keep a picture which the user has taken or picked.
#pragma once

#include <memory>
#include <string>

#include "os/base/String.h"

class HtmlPage;
class UIImage;

namespace CapturedFiles {

/// Clearing the caches leaves what the user has photographed, signed or recorded for an open app: no field
/// may show it any more, and its page may have closed, but a script may still send it.
void keepFor(const HtmlPage* page, const std::string& path);

/// In its proportions, also larger than it is; as it is for a width of 0 or less.
std::shared_ptr<UIImage> scaledToWidth(const std::shared_ptr<UIImage>& picture, int width);
constexpr size_t DeviceMarkLength = 8;
/// The end of the subscriber's number, which the names of captured files carry; all of a shorter one.
std::string deviceMark();
/// The path itself, or when that is taken the first free one with "_2", "_3" ... before its extension.
std::string freePath(const std::string& path);
/// As PNG when the name ends so, else as JPEG of a quality from 0 to 1; the folder is made. A failure is told
/// to the user.
bool write(const std::shared_ptr<UIImage>& picture, const std::string& path, float quality);
/// The same, but as PNG whatever the name.
bool writePng(const std::shared_ptr<UIImage>& picture, const std::string& path);
void tellNotSaved();
/// Into the user's album, when the app may use it; with its file, if it has one.
void copyToAlbum(const std::shared_ptr<UIImage>& picture, const JRef<String*>& appId,
                 const std::string& file = "");

/// Whether the app may use the camera; asks the user the first time, and tells when it may not.
bool mayUseCamera(const JRef<String*>& appId);
/// The same, but false, and told, without a camera.
bool canUseCamera(const JRef<String*>& appId);

}  // namespace CapturedFiles
