#include "platform/controls/TextInput.h"

#include <QGuiApplication>
#include <QInputMethod>
#include <QLocale>

#include "platform/controls/EditorHost.h"
#include "platform/controls/TextInputNotice.h"
#include "platform/device/DeviceRecord.h"
#include "platform/loop/NSNotificationCenter.h"

namespace {
std::string chosenLanguage;
double height = 0;
}  // namespace

std::string UITextInputMode::primaryLanguage() {
    if (!chosenLanguage.empty()) return chosenLanguage;
    const QLocale locale = qGuiApp ? QGuiApplication::inputMethod()->locale() : QLocale::c();
    if (locale.language() == QLocale::Chinese)
        return locale.script() == QLocale::TraditionalHanScript ? "zh-Hant" : "zh-Hans";
    if (locale.language() != QLocale::C) return locale.bcp47Name().toStdString();
    const auto languages = DeviceRecord::current().preferredLanguages();
    return languages.empty() ? "en" : languages.front();
}

bool UITextInputMode::isComposing() {
    return EditorHost::isComposing();
}
void UITextInputMode::setPrimaryLanguage(const std::string& language) {
    chosenLanguage = language;
}
void UITextInputMode::setKeyboardHeight(double newHeight) {
    height = newHeight;
}

void postKeyboardWillShow() {
    PropertyList info;
    info.set("height", height);
    NSNotificationCenter::defaultCenter().postNotificationName(UIKeyboardWillShowNotification, info);
}
