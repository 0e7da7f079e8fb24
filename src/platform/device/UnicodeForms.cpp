#include "platform/device/UnicodeForms.h"

#include <unicode/bytestream.h>
#include <unicode/locid.h>
#include <unicode/normalizer2.h>
#include <unicode/unistr.h>

static std::string normalized(const std::string& text, const icu::Normalizer2* (*form)(UErrorCode&)) {
    UErrorCode error = U_ZERO_ERROR;
    std::string result;
    icu::StringByteSink<std::string> sink(&result);
    if (const icu::Normalizer2* normalizer = form(error))
        normalizer->normalizeUTF8(0, text, sink, nullptr, error);
    return U_SUCCESS(error) ? result : text;
}

std::string NSString::precomposed(const std::string& text) {
    return normalized(text, icu::Normalizer2::getNFCInstance);
}

std::string NSString::decomposed(const std::string& text) {
    return normalized(text, icu::Normalizer2::getNFDInstance);
}

std::string NSString::searchForm(const std::string& text) {
    icu::UnicodeString form = icu::UnicodeString::fromUTF8(precomposed(text)).toLower(icu::Locale::getRoot());
    form.findAndReplace(u"i\u0307", u"i");  // the small form of "İ"
    form.findAndReplace(u"ı", u"i");
    std::string result;
    return form.toUTF8String(result);
}
