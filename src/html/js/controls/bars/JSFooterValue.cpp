#include "html/js/controls/bars/JSFooterValue.h"

#include "html/js/controls/containers/ContainerRows.h"
#include "html/js/dom/JSElementValue.h"

const ScriptClass JSFooterValue::footerClass_{.name = "footer",
                                              .base = &JSElementValue::elementClass_,
                                              .properties = ElementRows::partOfPage("footer")};
