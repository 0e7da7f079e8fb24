// The file of a picture, or the bytes that came from the network: read at the size that is needed. Only for
// sources inside src/platform/.
#pragma once

#include <QImage>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "platform/base/NSData.h"

class NSOperation;
class QFile;
class QImageReader;

class PictureSource {
  public:
    /// These read the size alone.
    explicit PictureSource(std::string path);
    explicit PictureSource(NSData bytes);
    /// Of a file that nobody writes to: the picture stays itself when the file is removed.
    static PictureSource ofLastingFile(const std::string& path);

    /// In pixels, upright; empty when there is no picture.
    QSize size() const { return size_; }
    /// What it holds itself, in bytes.
    int64_t memory() const { return static_cast<int64_t>(bytes_.length()); }
    /// Something else has been written under its path since.
    bool isReplaced() const;
    /// Upright and stretched to the size. Null when it can't be read (any more). Any thread.
    QImage read(QSize size) const;
    /// Reads beside the window, a few pictures at a time. The answer comes on the main thread, unless the
    /// operation is cancelled.
    std::shared_ptr<NSOperation> readLater(QSize size, std::function<void(const QImage&)> answer) const;

  private:
    PictureSource() = default;
    void withReader(qint64 mostBytes, const std::function<void(QImageReader&)>& use) const;
    void measure();
    int64_t pixels() const { return int64_t{size_.width()} * size_.height(); }

    std::string path_;
    std::string fileState_;
    NSData bytes_;
    std::shared_ptr<QFile> lasting_;
    std::string_view held_;  // of one of these two
    QSize size_;
    bool isStoredLying_ = false;
    bool isHeldWhole_ = false;  // a huge one, while it is read
};
