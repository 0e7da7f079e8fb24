// Reads XML text into a tree of DomElements.
#pragma once

#include "os/xml/DomElement.h"

class DomParser {
  public:
    /// The root element, or null when the text is not well formed or holds no element.
    static JRef<DomElement*> parseXmlText(const JRef<String*>& text);
    /// Null also when elements stay open at the end: half of what was sent.
    static JRef<DomElement*> parseWhole(const JRef<String*>& text);
    /// The same for a file below the storage root; null also when it can't be read.
    static JRef<DomElement*> parseXmlFile(const JRef<String*>& path, bool mayStayOpen = true);
    /// Whether the first element has that name, with or without a prefix. Reads no further, and what follows
    /// need not be well formed.
    static bool isRoot(const char* name, const JRef<String*>& text);
};
