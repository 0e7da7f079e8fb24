#include "html/view/form/FormValues.h"

#include <filesystem>

#include "event/SubmitFormEvent.h"
#include "html/view/core/ViewTree.h"
#include "html/view/form/FormView.h"
#include "os/utils/Paths.h"

namespace {

const std::string Prefix = "tempfilepath:";

class FileValue : public ByteStream {
  public:
    explicit FileValue(const std::string& file) : ByteStream((Prefix + file).c_str()), path(file) {}
    const std::string path;
};

/// Where the path leads once links are followed; empty when that can't be told.
std::string realPath(const std::string& path) {
    std::error_code error;
    const auto real = std::filesystem::weakly_canonical(path, error);
    return (error ? std::filesystem::weakly_canonical(path, error) : real).string();  // a disk may fail once
}

}  // namespace

void FormValues::putFile(LinkerHashMap& values, const JRef<String*>& name, const std::string& path) {
    values.put(JRef<ByteStream*>(new ByteStream(name)), JRef<ByteStream*>(new FileValue(path)));
}

void FormValues::putTicked(LinkerHashMap& values, const View& box, const JRef<String*>& name,
                           const JRef<String*>& value) {
    if (isEmpty(name)) return;
    const JRef<ByteStream*> earlier = values.get(name->c_str());
    const FormView* form = earlier ? viewAbove<FormView>(box) : nullptr;
    if (form && form->joinsTicks()) {
        earlier->append(("&" + value->str()).c_str());
    } else {
        values.put(name, value);
    }
}

std::optional<std::string> FormValues::fileAt(const LinkerHashMap& values, int index) {
    const auto* file = dynamic_cast<const FileValue*>(values.valueAt(index).get());
    return file ? std::optional(file->path) : std::nullopt;
}

bool FormValues::mayBeNamedByPage(const std::string& path, const JRef<String*>& appId) {
    const std::string root = realPath(Utils::rootPath()), file = realPath(path);
    const auto liesIn = [&](const std::string& folder) { return file.starts_with(root + folder + "/"); };
    if (root.empty() || !liesIn("") || liesIn("/data/sys") || liesIn("/data/db")) return false;
    for (const std::string apps : {"/apps", "/nativeapps"}) {
        if (liesIn(apps)) return Utils::isSingleName(appId) && liesIn(apps + "/" + appId->str());
    }
    return true;
}

KeptValue FormValues::kept(const JRef<String*>& value, const JRef<String*>& appId) {
    const auto path = SubmitFormEvent::fileOf(value);
    if (path && !path->empty() && mayBeNamedByPage(*path, appId)) return {"", {*path}};
    return {cText(value)};
}

JRef<String*> FormValues::valueOf(const KeptValue& kept) {
    return newString(kept.files.empty() ? kept.text : Prefix + kept.files.front());
}
