// A tick that a finger has changed by going down, and takes back if it goes on to scroll.
#pragma once

#include <optional>

#include "html/HtmlPage.h"

class TouchedTick {
  public:
    void begin(bool wasOn, const HtmlPage* page) {
        before_ = wasOn;
        draftsBefore_ = draftsOf(page);
    }
    void end() { before_ = std::nullopt; }
    /// What the finger takes it back to. None once a script has set it.
    std::optional<bool> before() const { return before_; }

    /// For a draft. On a page that makes room for another one the finger will have ticked nothing.
    bool toKeep(bool isOn, const HtmlPage* page) const {
        return before_ && page && page->life() != HtmlPage::Life::Awake ? *before_ : isOn;
    }
    /// What a draft or a reset brings meanwhile. The tap on the box counts all the same, so it isn't shown.
    bool takes(bool isOn, const HtmlPage* page) {
        // A draft that has been saved since brings back the finger's own change.
        if (before_ && draftsOf(page) == draftsBefore_) before_ = isOn;
        return before_.has_value();
    }

  private:
    static int draftsOf(const HtmlPage* page) { return page ? page->savedDrafts : 0; }

    std::optional<bool> before_;
    int draftsBefore_ = 0;
};
