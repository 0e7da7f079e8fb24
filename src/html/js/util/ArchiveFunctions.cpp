// Functions of "util" that pack and unpack zip archives while the page runs on.
#include "html/js/util/UtilTables.h"
#include "os/utils/Archives.h"
#include "view/screens/HandedDocuments.h"

namespace {

/// zip(source, archive, callback, password) and unZip(archive, folder, callback, password). The callback gets
/// the ZipResult and, when all went well, the path of the target.
template <auto StartJob>
void runJob(HtmlPage& page, ScriptCall& call) {
    if (call.count() != 3 && call.count() != 4) return;
    HandedDocuments::keepChanged();
    // Whether the target may be written the job asks itself.
    const std::string source = readablePath(page, call[0]), target = readablePath(page, call[1]);
    StartJob(
        source, target, call.text(3, 4)->str(), [done = call[2].function(), target](Utils::ZipResult result) {
            done.call({int(result), result == Utils::ZipDone ? ScriptValue(target) : ScriptValue(nullptr)});
        });
}

}  // namespace

UtilTable archiveFunctions() {
    return {
        {"zip(source, archive, done(result, path), password?) // done gets 0 and the archive's path, or 1 "
         "without anything to pack, which replaces no archive, or 2",
         runJob<Utils::doZipFile>},
        {"unZip(archive, folder, done(result, path), password?) // done gets 0 and the folder's path, or 1 "
         "for no archive, or 2",
         runJob<Utils::doUnzipFile>},
    };
}
