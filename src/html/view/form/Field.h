// What every field owes its page. Whatever gives a form a value that the user can change derives from Field
// beside View. None of these has a default, so a new kind of field says all of it or doesn't compile, and
// tests/html/view/form/fields_test.cpp holds each kind against each promise.
//
// Two more promises have no function of their own: whatever the user touches asks View::isUsable first, so
// that a locked field stays as it is; and "onchange" runs once when he has given the field another value.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "os/base/LinkerHashMap.h"
#include "os/base/String.h"

/// What a draft keeps of a field.
struct KeptValue {
    std::string text = {};                  // in words of the field's own
    std::vector<std::string> files = {};    // whole paths; the draft takes them into a folder of its own
    std::vector<std::string> details = {};  // what else belongs to them
};

class Field {
  public:
    /// Adds what the form sends. A value that isn't valid stops the submission.
    virtual void getParagraphPostParams(const JRef<LinkerHashMap*>& params) = 0;
    /// The form's reset: what the markup says holds again.
    virtual void setDefaultValue() = 0;
    /// All that the form would send. None for what mustn't be stored, such as a password.
    virtual std::optional<KeptValue> getCacheValue() = 0;
    /// Brings that back, and runs no link. The files are the field's own from now on.
    virtual void setCacheValue(const KeptValue& kept) = 0;

  protected:
    ~Field() = default;
};

/// A field with a fixed value, which it sends while it is ticked: several may share a name.
class BoxRole {
  public:
    virtual bool isTicked() const = 0;

  protected:
    ~BoxRole() = default;
};

/// A field that keeps what a draft says about options, items or rows that are still to come.
class AwaitingRole {
  public:
    /// The next ones may be another record's.
    virtual void forgetAwaited() = 0;

  protected:
    ~AwaitingRole() = default;
};

/// The state of a box in a draft.
inline KeptValue keptTick(bool isTicked) {
    return {isTicked ? "true" : "false"};
}
