// While a script runs for a view, the rows that it stands in are the chosen ones of their lists.
#pragma once

#include <vector>

#include "os/base/JRef.h"

class View;

class RowsAtWork {
  public:
    /// Null: it runs for nobody.
    explicit RowsAtWork(View* view);
    ~RowsAtWork();
    RowsAtWork(const RowsAtWork&) = delete;
    RowsAtWork& operator=(const RowsAtWork&) = delete;

  private:
    std::vector<JRef<View*>> lists_;
};
