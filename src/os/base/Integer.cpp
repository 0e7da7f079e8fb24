#include "os/base/Integer.h"

#include <cstdlib>

#include "os/base/String.h"

int Integer::parseInt(const String& text, int radix) {
    const int value = static_cast<int>(std::strtol(text.c_str(), nullptr, radix));
    return value != 0 || text.equals("0") || text.equals("000000") ? value : NoInteger;
}

bool Integer::equals(const Object& other) {
    return other.getClass() == ClassIdInteger && static_cast<const Integer&>(other).value_ == value_;
}
