// The body of most screens: headings and cards that scroll. On a wide screen they keep a width that reads
// well, and a field that is typed in stays clear of the keyboard.
#pragma once

#include <string>

#include "Classes/common/Card.h"
#include "platform/scroll/UIScrollView.h"

class Form : public UIScrollView {
  public:
    static constexpr CGFloat Widest = 600;

    Form();

    /// For what is no card: a picture, a button.
    Column& column() const { return *column_; }
    /// With a heading above it unless that is empty.
    std::shared_ptr<Card> addCard(const std::string& heading = {}, Card::Kind kind = Card::Kind::Rows);
    /// Small print about what stands above it.
    void addNote(const std::string& text);

    /// Scrolls until as much as fits of one of its views is seen, from its top on.
    void reveal(UIView& view);

    void layoutSubviews() override;
    /// A tap beside all controls puts the keyboard away.
    void touchesEnded(const UITouchSet& touches, UIEvent& event) override;

  private:
    void avoidKeyboard(CGFloat height);

    std::shared_ptr<Column> column_;
};
