#include "platform/services/SchemeHandlers.h"

#include <QDirIterator>
#include <QFile>
#include <QMap>
#include <QStandardPaths>
#include <algorithm>

namespace {

/// The files that describe the installed programs, by their ids. The user's own hide those of the system.
QMap<QString, QString> desktopEntries() {
    QMap<QString, QString> entries;
    for (const QString& folder : QStandardPaths::standardLocations(QStandardPaths::ApplicationsLocation)) {
        QDirIterator files(folder, {"*.desktop"}, QDir::Files, QDirIterator::Subdirectories);
        while (files.hasNext()) {
            const QString path = files.next(), id = QDir(folder).relativeFilePath(path).replace('/', '-');
            if (!entries.contains(id)) entries.insert(id, path);
        }
    }
    return entries;
}

/// The values of "key=a;b;" in a group of the file.
QStringList values(const QString& path, const QByteArray& group, const QByteArray& key) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) return {};
    bool isInGroup = false;
    while (!file.atEnd()) {
        const QByteArray line = file.readLine().trimmed();
        if (line.startsWith('[')) isInGroup = line == group;
        if (isInGroup && line.startsWith(key) && line.mid(key.size()).trimmed().startsWith('='))
            return QString::fromUtf8(line.mid(line.indexOf('=') + 1).trimmed())
                .split(';', Qt::SkipEmptyParts);
    }
    return {};
}

/// The ids of the programs that the user or the administrator has chosen for the type.
QStringList chosenFor(const QByteArray& type) {
    QStringList ids;
    for (const auto kind : {QStandardPaths::GenericConfigLocation, QStandardPaths::ApplicationsLocation})
        for (const QString& folder : QStandardPaths::standardLocations(kind))
            for (const QFileInfo& list : QDir(folder).entryInfoList({"*mimeapps.list", "defaults.list"}))
                for (const char* group : {"[Default Applications]", "[Added Associations]"})
                    ids += values(list.filePath(), group, type);
    return ids;
}

}  // namespace

bool SchemeHandlers::exists(const std::string& scheme) {
    const QByteArray type = "x-scheme-handler/" + QByteArray::fromStdString(scheme).toLower();
    const QMap<QString, QString> entries = desktopEntries();
    if (std::ranges::any_of(chosenFor(type), [&](const QString& id) { return entries.contains(id); }))
        return true;
    return std::any_of(entries.begin(), entries.end(), [&](const QString& path) {
        return values(path, "[Desktop Entry]", "MimeType").contains(type, Qt::CaseInsensitive) &&
               !values(path, "[Desktop Entry]", "Hidden").contains("true");
    });
}

bool SchemeHandlers::isInDoubt() {
    return desktopEntries().isEmpty();
}
