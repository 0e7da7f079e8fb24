#include "os/utils/Archives.h"

#include "os/base/Logger.h"
#include "os/utils/Paths.h"
#include "os/zip/vantroZipArchive.h"
#include "platform/device/NSFileManager.h"
#include "platform/loop/NSThread.h"
#include "platform/loop/RunLoop.h"

namespace {
/// Runs the work on a thread of its own and hands its result to the main thread.
void runBeside(std::function<Utils::ZipResult()> work, Utils::ZipCallBack done) {
    // What the callback holds is let go on the main thread, whichever thread ends last.
    const auto waiting = std::make_shared<Utils::ZipCallBack>(std::move(done));
    NSThread::detachNewThread([work = std::move(work), waiting] {
        RunLoop::main().post([waiting, result = work()] {
            if (const Utils::ZipCallBack callBack = std::exchange(*waiting, nullptr)) callBack(result);
        });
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
    // The folder itself stays: it is enough that files may be written in it.
    const bool mayWrite = !folder.empty() && !allowedPath(folder + "/entry", true).empty();
    runBeside(
        [from = allowedPath(archive), to = normalizedPath(folder), mayWrite, password] {
            vantroZipArchive zip;
            zip.setPassword(password);
            if (from.empty() || !zip.UnzipOpenFile(from)) return ZipNoSource;
            return mayWrite && zip.UnzipFileTo(to, true) ? ZipDone : ZipFailed;
        },
        std::move(done));
}

void Utils::doZipFile(const std::string& source, const std::string& archive, const std::string& password,
                      ZipCallBack done) {
    const auto zip = std::make_shared<vantroZipArchive>();
    zip->setPassword(password);
    runBeside(
        [zip, from = allowedPath(source), to = allowedPath(archive, true)] {
            const bool exists = !from.empty() && NSFileManager::fileExistsAtPath(from);
            const bool packed = !to.empty() && zip->CreateZipFile(to) && (!exists || zip->addToZip(from)) &&
                                zip->finishZipFile();
            return !packed ? ZipFailed : exists ? ZipDone : ZipNoSource;
        },
        // Where several have one name, each caller finds his own. An empty archive replaces no other.
        [zip, to = allowedPath(archive, true), done = std::move(done)](ZipResult result) {
            const bool isKept = result == ZipNoSource && NSFileManager::fileExistsAtPath(to);
            done(result != ZipFailed && !isKept && !zip->placeZipFile() ? ZipFailed : result);
        });
}
