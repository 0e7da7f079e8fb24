// One picture of a movie file, to stand for it.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "platform/base/WeakRef.h"

class UIImage;

class MovieStill : public Weakable {
  public:
    /// Looks for the picture at one second, or the first one of a shorter movie, at most 600 by 450. There is
    /// no answer for a file that is no movie, nor once this object has gone.
    MovieStill(const std::string& path, std::function<void(const std::shared_ptr<UIImage>&)> found);
    ~MovieStill();

  private:
    void finish();
    struct Private;
    std::unique_ptr<Private> d_;
};
