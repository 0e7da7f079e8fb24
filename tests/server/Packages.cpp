#include "Packages.h"

#include <zlib.h>

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <sstream>

namespace standin {
namespace fs = std::filesystem;

namespace {

void put(std::string& into, unsigned long value, int bytes) {
    for (int i = 0; i < bytes; ++i) into += static_cast<char>(value >> (8 * i));
}

std::string digest(const std::string& content) {
    char text[32];
    snprintf(text, sizeof text, "%08lx-%zu",
             crc32(0, reinterpret_cast<const Bytef*>(content.data()), content.size()), content.size());
    return text;
}

std::vector<long> numbers(const std::string& version) {
    std::vector<long> parts;
    std::istringstream text(version);
    for (std::string part; std::getline(text, part, '.');) parts.push_back(atol(part.c_str()));
    return parts;
}

}  // namespace

Files readFolder(const std::string& folder) {
    Files files;
    std::error_code failed;
    for (const auto& entry : fs::recursive_directory_iterator(folder, failed)) {
        if (!entry.is_regular_file()) continue;
        std::ifstream in(entry.path(), std::ios::binary);
        files[entry.path().lexically_relative(folder).string()].assign(std::istreambuf_iterator<char>(in),
                                                                       {});
    }
    return files;
}

std::string zip(const Files& files) {
    std::string archive, directory;
    for (const auto& [path, content] : files) {
        const unsigned long crc = crc32(0, reinterpret_cast<const Bytef*>(content.data()), content.size());
        std::string common;      // what the entry and the directory share
        put(common, 20, 2);      // version needed
        put(common, 0x0800, 2);  // names are UTF-8
        put(common, 0, 2);       // stored
        put(common, 0, 2);       // time
        put(common, 0x5821, 2);  // date
        put(common, crc, 4);
        put(common, content.size(), 4);
        put(common, content.size(), 4);
        put(common, path.size(), 2);
        put(common, 0, 2);  // no extra field

        directory += "PK\1\2";
        put(directory, 20, 2);
        directory += common;
        directory.append(10, '\0');  // comment, disk, attributes
        put(directory, archive.size(), 4);
        directory += path;

        archive += "PK\3\4" + common + path + content;
    }
    const size_t start = archive.size();
    archive += directory + "PK\5\6";
    put(archive, 0, 4);
    put(archive, files.size(), 2);
    put(archive, files.size(), 2);
    put(archive, directory.size(), 4);
    put(archive, start, 4);
    put(archive, 0, 2);
    return archive;
}

std::string manifest(const Files& files) {
    std::string text;
    for (const auto& [path, content] : files) text += digest(content) + ' ' + path + '\n';
    return text;
}

std::string fullPackage(Files files) {
    files["MANIFEST.data"] = manifest(files);
    return zip(files);
}

std::string difference(const std::string& oldManifest, const Files& files) {
    std::map<std::string, std::string> old;
    std::istringstream lines(oldManifest);
    for (std::string line; std::getline(lines, line);) {
        const size_t space = line.find(' ');
        if (space != std::string::npos) old[line.substr(space + 1)] = line.substr(0, space);
    }
    Files package;
    std::string changes;
    for (const auto& [path, content] : old)
        if (!files.contains(path)) changes += "<delete filetype=\"file\">/" + path + "</delete>";
    for (const auto& [path, content] : files) {
        const auto known = old.find(path);
        if (known != old.end() && known->second == digest(content)) continue;
        changes += "<add filetype=\"file\">/" + path + "</add>";
        package[path] = content;
    }
    package["diff.xml"] = "<?xml version=\"1.0\" encoding=\"UTF-8\"?><diff>" + changes + "</diff>";
    package["MANIFEST.data"] = manifest(files);
    return zip(package);
}

std::vector<std::string> versions(const std::string& appFolder) {
    std::vector<std::string> found;
    std::error_code failed;
    for (const auto& entry : fs::directory_iterator(appFolder, failed))
        if (entry.is_directory()) found.push_back(entry.path().filename().string());
    std::sort(found.begin(), found.end(),
              [](const std::string& a, const std::string& b) { return numbers(a) < numbers(b); });
    return found;
}

}  // namespace standin
