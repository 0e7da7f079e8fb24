// A view whose entries scripts can hold and change, as objects of the class "Option".
#pragma once

class Option;

class OptionOwner {
  public:
    /// A script has written one of the entry's texts or its disabled flag.
    virtual void setOptionValue(Option& option) = 0;
    /// A script writes "selected" of the entry. False leaves it to the caller to store the flag.
    virtual bool selectOption(Option&, bool /*isSelected*/) { return false; }

    /// Where the entry stands.
    virtual int placeOf(const Option& option) const = 0;

  protected:
    ~OptionOwner() = default;
};
