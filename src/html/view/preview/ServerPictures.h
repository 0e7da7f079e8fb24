// Pictures that a view has fetched through the platform server, in the background. The answer comes to the
// view's setNSImageBody with the address as its key, so a late one is never taken for another picture.
#pragma once

#include <string>

#include "os/base/String.h"
#include "platform/base/NSData.h"

class View;

namespace ServerPictures {

enum class Purpose {
    Plain,
    AlbumPhoto,
    ReadAhead,
    PreviewPage  // the answer opens as a preview of its own
};

/// A link as the view's page means it.
std::string addressOf(View& view, const JRef<String*>& link);
bool isRemote(const std::string& address);
/// The file that holds the picture, which for a remote one is in the cache; empty when there is none.
std::string fileOf(View& view, const std::string& address);

void request(View& view, const std::string& address, Purpose purpose);
/// Puts an answer into the cache, if it is a whole picture; false when there is none.
bool keep(View& view, const NSData& answer, const JRef<String*>& address);
/// Interrupts what the view still waits for.
void cancel(View& view);

}  // namespace ServerPictures
