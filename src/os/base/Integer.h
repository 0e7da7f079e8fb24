// A boxed int, so that a number can be a key or an element of the engine's containers, and a plain
// array of ints.
#pragma once

#include <vector>

#include "os/base/Object.h"

class String;

/// The engine's mark for a missing or unreadable integer.
constexpr int NoInteger = -65565;

class Integer : public Object {
  public:
    explicit Integer(int value) : value_(value) {}
    int intValue() const { return value_; }

    /// Reads a number like strtol; a zero counts only when written "0" or "000000", else NoInteger.
    static int parseInt(const String& text, int radix);
    static int parseInt(const String& text) { return parseInt(text, 10); }

    int hashCode() override { return value_; }
    bool equals(const Object& other) override;
    int getClass() const override { return ClassIdInteger; }

  private:
    const int value_;
};

class IntArray : public Object {
  public:
    explicit IntArray(int length) : values_(length > 0 ? length : 0) {}
    int length() const { return static_cast<int>(values_.size()); }
    void setValue(int index, int value) { values_[index] = value; }
    int getValue(int index) const { return values_[index]; }

  private:
    std::vector<int> values_;
};
