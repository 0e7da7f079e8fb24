// An attribute as it was written, for elements whose attributes the engine doesn't know.
#pragma once

#include "os/base/JRef.h"
#include "os/base/String.h"

class Attribute : public Object {
  public:
    Attribute(const JRef<String*>& attributeName, const JRef<String*>& attributeValue)
        : name(attributeName), value(attributeValue) {}
    JRef<String*> name;
    JRef<String*> value;
};
