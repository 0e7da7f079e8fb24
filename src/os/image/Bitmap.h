// A picture that charts and page scripts draw into, with a drawing surface of its own.
#pragma once

#include <memory>

#include "os/base/String.h"
#include "os/graphics/Geometry.h"
#include "os/graphics/Graphics.h"

class CGBitmapContext;
class CGContext;
class UIImage;

class Bitmap : public Object {
  public:
    /// Transparent at first; none for a size without pixels.
    static JRef<Bitmap*> CreateBitmap(int width, int height);
    explicit Bitmap(std::unique_ptr<CGBitmapContext> context);
    ~Bitmap() override;

    int getWidth() const;
    int getHeight() const;
    JRef<Graphics*> getGraphic();
    /// The content as it is now.
    std::shared_ptr<UIImage> getImage() const;
    void Draw(CGContext* context, const RectExt& to, const RectExt* from = nullptr) const;
    bool writeToFileByPNG(const JRef<String*>& path) const;

  private:
    std::unique_ptr<CGBitmapContext> context_;
    JRef<Graphics*> graphics_;
};
