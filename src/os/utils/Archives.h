// Packing and unpacking archives, at once or beside the running client.
#pragma once

#include <functional>
#include <string>

#include "os/base/ByteStream.h"
#include "os/base/JRef.h"

namespace Utils {

/// Unpacks a zip archive into a folder at once, replacing files that exist, and logs the outcome. On failure
/// the folder is as it was. May be called on any thread.
bool doGzipFile(const JRef<ByteStream*>& archive, const JRef<ByteStream*>& folder);

/// What a job in the background ended with.
enum ZipResult {
    ZipDone = 0,
    ZipNoSource = 1,  // the archive does not open, or there is nothing to pack (an empty archive is written)
    ZipFailed = 2
};
/// On the main thread, once. Whoever passes it checks that the page that asked is still there.
using ZipCallBack = std::function<void(ZipResult result)>;
/// Both take whole paths and ask the gate; an empty password means none.
void doUnzipFile(const std::string& archive, const std::string& folder, const std::string& password,
                 ZipCallBack done);
void doZipFile(const std::string& source, const std::string& archive, const std::string& password,
               ZipCallBack done);

}  // namespace Utils
