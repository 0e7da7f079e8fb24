// A name and its value, read from a data tag of a chart or report.
#pragma once

#include "os/base/JRef.h"
#include "os/base/String.h"

class PropData : public Object {
  public:
    JRef<String*> name = new String();
    JRef<String*> value = new String();
};
