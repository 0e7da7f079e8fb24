#include "os/utils/Archives.h"

#include "os/base/Logger.h"
#include "os/zip/vantroZipArchive.h"
#include "platform/device/NSFileManager.h"
#include "platform/loop/NSThread.h"
#include "platform/loop/RunLoop.h"

namespace {
/// Runs the work on a thread of its own and hands its result to the main thread.
void runBeside(std::function<Utils::ZipResult()> work, Utils::ZipCallBack done) {
    NSThread::detachNewThread([work = std::move(work), done = std::move(done)] {
        const Utils::ZipResult result = work();
        if (done) RunLoop::main().post([done, result] { done(result); });
    });
}
}  // namespace

bool Utils::doGzipFile(const JRef<ByteStream*>& archive, const JRef<ByteStream*>& folder) {
    vantroZipArchive zip;
    const bool unpacked =
        archive && folder && zip.UnzipOpenFile(archive->c_str()) && zip.UnzipFileTo(folder->c_str(), true);
    KEST_LOG(LogDebug, unpacked ? "Gzip file successful! [%s]" : "Gzip file fail! [%s]",
             archive ? archive->c_str() : "");
    return unpacked;
}

void Utils::doUnzipFile(const std::string& archive, const std::string& folder, const std::string& password,
                        ZipCallBack done) {
    runBeside(
        [=] {
            vantroZipArchive zip;
            zip.setPassword(password);
            if (!zip.UnzipOpenFile(archive)) return ZipNoSource;
            return zip.UnzipFileTo(folder, true) ? ZipDone : ZipFailed;
        },
        std::move(done));
}

void Utils::doZipFile(const std::string& source, const std::string& archive, const std::string& password,
                      ZipCallBack done) {
    runBeside(
        [=] {
            vantroZipArchive zip;
            zip.setPassword(password);
            const bool exists = NSFileManager::fileExistsAtPath(source);
            const bool packed =
                zip.CreateZipFile(archive) && (!exists || zip.addToZip(source)) && zip.CloseZipFile();
            return !packed ? ZipFailed : exists ? ZipDone : ZipNoSource;
        },
        std::move(done));
}
