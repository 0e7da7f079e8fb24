// What views say about their parts, so that neither a tap nor a script means what has taken the place of
// another thing, or was touched after it.
#pragma once

#include "os/base/JRef.h"
#include "platform/views/TouchedThing.h"

class Object;
class View;

/// A view that paints things of its own, such as the items of a tree, in parts that stay.
class ChangingPartsRole {
  public:
    /// Who stands in a part that can be pressed; null in one that doesn't change.
    virtual const Object* thingIn(int part) const = 0;

  protected:
    ~ChangingPartsRole() = default;
};

/// A view whose rows aren't among its children.
class RowsRole {
  public:
    /// Adds where the row stands among the others and what can be read on it and beside it; false for a view
    /// that is none.
    virtual bool describeRow(const View& row, TouchedThing& thing) const = 0;
    /// What the row shows. The list finds it again also when the row has gone. Null for a row that is no
    /// item.
    virtual JRef<Object*> recordIn(const View& row) const = 0;
    /// Until "leaveRow" a script runs for something in the row of that record: it counts as the chosen one,
    /// whatever has been touched. One may run within another.
    virtual void enterRow(const Object* record) = 0;
    virtual void leaveRow() = 0;
    /// Of two views in the rows: whether the row of one goes when that of the other comes.
    virtual bool areNeverTogether(const View& one, const View& other) const = 0;

  protected:
    ~RowsRole() = default;
};
