#include "os/image/Bitmap.h"

#include "os/base/Logger.h"
#include "platform/graphics/CGContext.h"
#include "platform/graphics/UIImage.h"

JRef<Bitmap*> Bitmap::CreateBitmap(int width, int height) {
    if (width <= 0 || height <= 0) return nullptr;
    return new Bitmap(std::make_unique<CGBitmapContext>(CGSize{double(width), double(height)}));
}

Bitmap::Bitmap(std::unique_ptr<CGBitmapContext> context) : context_(std::move(context)) {
    if (context_->pixelWidth() == 0) KEST_LOG(LogDebug, "error!");
}
Bitmap::~Bitmap() = default;

int Bitmap::getWidth() const {
    return context_->pixelWidth();
}
int Bitmap::getHeight() const {
    return context_->pixelHeight();
}

JRef<Graphics*> Bitmap::getGraphic() {
    if (!graphics_) graphics_ = new Graphics(context_.get(), getWidth(), getHeight());
    return graphics_;
}

std::shared_ptr<UIImage> Bitmap::getImage() const {
    return context_->makeImage();
}

void Bitmap::Draw(CGContext* context, const RectExt& to, const RectExt* from) const {
    if (!context) return;
    const CGRect part = from ? from->GetCGRect() : CGRect();
    context_->drawInContext(*context, to.GetCGRect(), from ? &part : nullptr);
}

bool Bitmap::writeToFileByPNG(const JRef<String*>& path) const {
    if (path && Graphics::UIImageToFileByPNG(getImage(), path->c_str())) return true;
    KEST_LOG(LogWarn, "write file failed! [%s]", cText(path));
    return false;
}
