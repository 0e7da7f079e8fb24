// How the parts of the launcher load and draw their pictures.
#pragma once

#include <memory>

#include "os/global/ServiceInfo.h"
#include "platform/base/CGGeometry.h"

class CGContext;
class UIImage;

namespace DesktopPictures {

/// A picture that an app's configuration names, else the client's own of that name.
std::shared_ptr<UIImage> ofApp(const ServiceInfo& app, const JRef<String*>& path, const char* bundleName);
/// One of the client's own, stretched over the rectangle.
void draw(CGContext& context, const char* bundleName, const CGRect& rect);
/// In the middle of the rectangle, as large as fits in its own shape. None draws nothing.
void drawFitted(CGContext& context, const std::shared_ptr<UIImage>& picture, const CGRect& rect);
/// One of the client's own whose corners keep their shape at any size.
void drawPlate(CGContext& context, const char* bundleName, const CGRect& rect);

}  // namespace DesktopPictures
