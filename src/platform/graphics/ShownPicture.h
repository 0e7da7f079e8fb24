// What is shown of a large picture: it stays in its file, and is read at the sizes that it is drawn in, when
// it is drawn. Only for sources inside src/platform/.
#pragma once

#include <vector>

#include "platform/graphics/PictureSource.h"

class UIView;

class ShownPicture {
  public:
    explicit ShownPicture(PictureSource source) : source_(std::move(source)) {}
    ~ShownPicture();

    const PictureSource& source() const { return source_; }
    /// To be drawn now. For a view on the screen a photo is read beside the window, and then the view draws
    /// again; until then this is another size of it, or a null picture.
    QImage at(QSize size);

  private:
    struct Size {
        QSize size;
        QImage image;  // of another size, or null, when it couldn't be read
        double lastUse;
    };
    const QImage& keep(QSize size, QImage image);
    int64_t memory() const;
    /// Lets go what hasn't been drawn for longest, of all pictures.
    static void makeRoom();

    const PictureSource source_;
    std::vector<Size> sizes_;  // the one drawn last is the last
    std::vector<std::weak_ptr<UIView>> waiting_;
    std::shared_ptr<NSOperation> reading_;
};
