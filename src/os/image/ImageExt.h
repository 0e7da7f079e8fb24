// A picture as views hold it: the shared platform picture and how opaque it is drawn.
#pragma once

#include <memory>
#include <string>

#include "os/base/ByteStream.h"
#include "os/base/String.h"
#include "os/graphics/Geometry.h"

class CGContext;
class UIImage;

class ImageExt : public Object {
  public:
    explicit ImageExt(const std::shared_ptr<UIImage>& image);
    /// Ends this use of a picture that is shared by path.
    ~ImageExt() override;

    // None when no picture results.
    static JRef<ImageExt*> LoadImageFromUIImage(const std::shared_ptr<UIImage>& image);
    static JRef<ImageExt*> LoadImageFromBundle(const std::string& name);
    /// A path, or "bundle:" and a name. Files that are already shown are shared.
    static JRef<ImageExt*> LoadImageFromFile(const JRef<String*>& path);
    static JRef<ImageExt*> LoadImageFromFile(const char* path);
    static JRef<ImageExt*> LoadImageFromData(const JRef<ByteStream*>& data);
    static JRef<ImageExt*> LoadImageFromData(const JRef<ByteBuffer*>& data);
    static JRef<ImageExt*> LoadImageFromNSData(const NSData& data);

    const std::shared_ptr<UIImage>& getImage() const { return image_; }
    int getWidth(bool inPoints = true) const;
    int getHeight(bool inPoints = true) const;
    JRef<SizeExt*> getSize() const;
    /// In per cent.
    void setAlpha(int percent) { alpha_ = percent; }
    int getAlpha() const { return alpha_; }

    /// Stretched to fill the rectangle. A part that reaches beyond the picture draws nothing.
    void draw(CGContext* context, const RectExt& to, const RectExt* from = nullptr) const;

  private:
    std::shared_ptr<UIImage> image_;
    int alpha_ = 100;
};
