#include "event/SubmitFormEvent.h"

#include "os/files/TakenFile.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"

std::optional<std::string> SubmitFormEvent::fileOf(const JRef<String*>& value) {
    constexpr std::string_view mark = "tempfilepath:";
    if (!value || !value->str().starts_with(mark)) return {};
    return value->str().substr(mark.size());
}

void SubmitFormEvent::addAddress() {
    if (!isEmpty(url)) headers->put("url", cText(url));
    headers->put("enctype", enctype && enctype->equalsIgnoreCase("multipart/form-data") ? "2" : "1");
    if (!isEmpty(charset)) headers->put("charset", cText(charset));
    headers->put("method", method && method->equalsIgnoreCase("post") ? "2" : "1");
}

void SubmitFormEvent::addValue(const std::string& name, const std::string& value) {
    headers->put(newString("#" + name), newString(value));
}

void SubmitFormEvent::addFile(const std::string& name, const std::string& path,
                              const std::optional<std::string>& description) {
    const long size = path.empty() ? 0 : static_cast<long>(Utils::getFileSizeAtPath(path));
    params->put(newString("@" + name + ".filename"), newString(path.substr(path.rfind('/') + 1)));
    if (description) params->put(newString("@" + name + ".description"), newString(*description));
    const std::string key = "@" + name + ".data=" + std::to_string(size);
    params->put(JRef<ByteStream*>(new ByteStream(key.c_str())), JRef<ByteStream*>(new SentFile(path)));
}

void SubmitFormEvent::takeFiles() {
    for (int i = 0; i < params->size(); ++i)
        if (auto* file = dynamic_cast<SentFile*>(params->valueAt(i).get())) file->take();
}

std::string SubmitFormEvent::contentsOf(const LinkerHashMap& headers, const LinkerHashMap& params) {
    constexpr char end = '\x1F';  // no text of a page has it
    std::string text;
    for (const LinkerHashMap* map : {&headers, &params})
        for (int i = 0; i < map->size(); ++i) {
            const JRef<ByteStream*> value = map->valueAt(i);
            const auto* file = dynamic_cast<const SentFile*>(value.get());
            text += map->keyAt(i)->toString()->str() + end +
                    (file && file->taken() ? file->taken()->path : value->toString()->str()) + end;
        }
    return text;
}

void SentFile::take() {
    if (const std::string path = readablePath(); !path.empty()) taken_ = TakenFile::of(path);
}

std::string SentFile::readablePath() const {
    return taken_ ? taken_->path : Utils::allowedPath(c_str());
}
