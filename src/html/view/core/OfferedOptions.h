// The options of a list as they stood when it was shown: one of these is what the user chooses, whatever a
// script makes of the list meanwhile.
#pragma once

#include <vector>

#include "html/view/core/Option.h"

class OfferedOptions {
  public:
    void take(const ArrayList& options) {
        offered_.clear();
        for (int i = 0; i < options.length(); ++i) offered_.emplace_back(options.at<Option*>(i));
    }

    /// Where the one that was offered at an index stands now. An option that was written anew is the same one
    /// still. -1: it is gone. Where no list was offered the index means the place itself.
    int placeNow(int index, const ArrayList& options) const {
        const bool isThere =
            index >= 0 && index < (offered_.empty() ? options.length() : int(offered_.size()));
        if (!isThere || offered_.empty()) return isThere ? index : -1;
        const JRef<Option*>& chosen = offered_[size_t(index)];
        if (const int place = options.indexOf(chosen); place >= 0) return place;
        int alike = -1;
        for (int i = 0; i < options.length(); ++i) {
            const Option& one = *options.at<Option*>(i);
            if (!one.value->equals(chosen->value) || !one.caption->equals(chosen->caption)) continue;
            if (one.onclick->equals(chosen->onclick)) return i;
            if (alike < 0) alike = i;
        }
        return alike;
    }

  private:
    std::vector<JRef<Option*>> offered_;
};
