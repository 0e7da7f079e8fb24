#include "platform/services/UIPasteboard.h"

#include <QClipboard>
#include <QGuiApplication>

UIPasteboard& UIPasteboard::generalPasteboard() {
    static UIPasteboard pasteboard;
    return pasteboard;
}

std::string UIPasteboard::string() const {
    return qGuiApp ? QGuiApplication::clipboard()->text().toStdString() : ownText_;
}

void UIPasteboard::setString(const std::string& text) {
    if (qGuiApp)
        QGuiApplication::clipboard()->setText(QString::fromStdString(text));
    else
        ownText_ = text;
}
