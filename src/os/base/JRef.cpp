#include "os/base/JRef.h"

#include <cstdio>
#include <cstdlib>

void reportWrongCast(const std::type_info& actual, const std::type_info& wanted) {
    std::fprintf(stderr, "An object of class %s was taken for a %s.\n", actual.name(), wanted.name());
    std::abort();
}
