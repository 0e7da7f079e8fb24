// While a script runs for a view, the rows that it stands in are the chosen ones of their lists. What is
// opened for a view, such as a menu, runs its scripts for the same rows, whatever has become of the views in
// them.
#pragma once

#include <vector>

#include "os/base/JRef.h"

class Object;
class View;

class RowsAtWork {
  public:
    /// Null: it runs for nobody.
    explicit RowsAtWork(View* view);
    ~RowsAtWork();
    RowsAtWork(const RowsAtWork&) = delete;
    RowsAtWork& operator=(const RowsAtWork&) = delete;

    /// Null when only a script asks: it goes on for the rows that this script runs for.
    static void goOnIn(View& opened, View* opener);

  private:
    void enter(View& list, const JRef<Object*>& record);

    std::vector<JRef<View*>> lists_;
};
