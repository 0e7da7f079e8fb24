// What a script can do with the answer to its request besides reading it. The four request classes share
// these.
#pragma once

#include "html/js/net/AjaxValueInfo.h"
#include "os/xml/DomElement.h"

namespace Utils {

/// The texts that the script kept under a name with its request (ByteStreams); empty when there are none.
JRef<ArrayList*> getAjaxArrayData(const AjaxValueInfo& info, const JRef<String*>& name);
/// The answer as a document; none when it isn't one.
JRef<DomElement*> saveHttpResponseToXml(const AjaxValueInfo& info);
/// Writes the answer into a file of the page's app, or with "sys:" of the client. False for an empty answer
/// and when the file can't be written.
bool saveHttpResponseToFile(const AjaxValueInfo& info, const JRef<String*>& path);

}  // namespace Utils
