// A text line that proposes texts while the user types: a list drops down with those of its options that hold
// what was typed, and a tap on one puts it into the line.
#pragma once

#include <unordered_set>

#include "html/view/form/text/LineEditor.h"
#include "html/view/form/text/TextControl.h"
#include "html/view/lists/TableViewDelegate.h"

class InputAutoCompleteTextView : public TextControl {
  public:
    struct Proposal : public Object {
        Proposal(std::string text, std::string searchForm)
            : text(std::move(text)), searchForm(std::move(searchForm)) {}
        std::string text;
        std::string searchForm;
    };

    explicit InputAutoCompleteTextView(Element* element);
    ~InputAutoCompleteTextView() override;

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void paint(Graphics* graphics, const RectExt& area) override;
    void onTap(int) override { showMatches(); }
    int handleOtherEvent(EventObj& event) override;
    JRef<String*> getCtrlName() override { return newString("autocompletetext"); }

    const std::vector<JRef<Proposal*>>& getDatas() const { return options_; }
    /// Nothing for an empty text or one that is there. An index outside the list appends.
    void add(const JRef<String*>& text, int index);
    void removeAt(int index);
    void removeAll();

  protected:
    bool isEditing() const override { return editor_.isOpen(); }
    bool openEditor() override;
    void finishEditor() override { editor_.finish(); }
    void closeEditor() override;
    void showInEditor(const JRef<String*>& text) override { editor_.show(text); }
    void moveCaretTo(CGPoint point) override { editor_.moveCaretTo(point); }
    void makeRoomForKeyboard(int height) override;

  private:
    CGRect editorFrame() const;
    int rowHeight() const { return lineHeight() + paddingTop + paddingBottom; }
    void findMatches();
    void showMatches();
    void hideMatches();
    /// Up and down mark a match, Return and the tab key take the marked one, Escape puts the list away.
    bool takeKey(const std::string& key);
    /// Keeps the list up with the options, which a script may fetch after a key.
    void optionsChanged();
    void updateMatches();
    /// What the page and its dialogs stand on; none while the line isn't there.
    UIView* stage() const;
    /// Below the line or above it, between status bar and keyboard; empty while the line is out of sight.
    CGRect placeForList() const;
    void placeList();

    std::vector<JRef<Proposal*>> options_;
    std::unordered_set<std::string> known_;  // their texts
    LineEditor editor_;
    TableViewDelegate matches_;
    std::shared_ptr<UITableView> list_;  // there while it is shown
    bool wantsList_ = false;  // from a tap or a key until a choice or the end, even while nothing matches
    bool isUpdateDue_ = false;
    int room_ = 0;  // the width that there was for the line
};
