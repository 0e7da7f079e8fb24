#include "os/base/Object.h"

int Object::hashCode() {
    return static_cast<int>(reinterpret_cast<intptr_t>(this));
}

bool Object::equals(const Object& other) {
    return this == &other;
}
