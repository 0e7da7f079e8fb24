#include "html/js/controls/bars/JSHeaderValue.h"

#include "html/js/controls/containers/ContainerRows.h"
#include "html/js/dom/JSElementValue.h"

const ScriptClass JSHeaderValue::headerClass_{.name = "header",
                                              .base = &JSElementValue::elementClass_,
                                              .properties = ElementRows::partOfPage("header")};
