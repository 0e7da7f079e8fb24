#include "conn/LoginPage.h"

#include "platform/base/Ascii.h"
#include "platform/device/NSRegularExpression.h"

bool asksForPassword(std::string_view answer) {
    // Within one tag, as looking for the end of each that has none would take for ever.
    static const auto password = NSRegularExpression::create("<input[^<>]*type\\s*=\\s*[\"']?password",
                                                             NSRegularExpression::CaseInsensitive);
    return password->firstMatch(answer).has_value();
}

bool isWholeLoginPage(std::string_view answer) {
    const size_t start = answer.find_first_of("<{[\"");  // of JSON, too, which may hold a page
    return start != answer.npos && answer[start] == '<' && findIgnoringCase(answer, "<html") != answer.npos &&
           asksForPassword(answer);
}
