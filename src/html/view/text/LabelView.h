// One run of text. The runs inside a link share its link record and open it.
#pragma once

#include "html/view/core/View.h"

class LabelView : public View {
  public:
    explicit LabelView(Element* element);

    int partAt(PointExt) override { return hasLink() ? WholeView : NoPart; }
    void onTap(int) override { openOwnLink(); }
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    /// A text is painted by the block that holds it.
    void createSysView() override;
    void getParagraphPostParams(const JRef<LinkerHashMap*>&) override {}
    void initCssProperties() override { fontChange_ = 0; }

    bool Container(int x, int y) const override;
    using View::Container;

    // Texts go on from one another, as in a book.
    int lineHeight() const;
    /// Begins in the line of the text before, at x, and goes on over the whole width below. False when it
    /// can't: nothing of it fits there, or its style gives it a place of its own.
    bool goOnFrom(int x, int width);
    /// Where the next text can go on, in the last line.
    int lastWidth() const { return lastWidth_; }
    // The parser trims every text. A blank between it and another text or a picture is kept here.
    void setNext(const View& next);
    void setPrevious(const View& previous);
    /// The room to leave before the text, unless it starts a line.
    int blankBefore() const { return blankPrecedes_ ? blankWidth() : 0; }
    /// The part of its width that is the blank before what follows. The end of a line does without.
    int blankAfter() const;
    /// The view as a run of text, or none.
    static LabelView* of(View& view);

    // For the page's scripts.
    void setValue(const JRef<String*>& text);
    /// Does what a tap would.
    void imitateClick();

  protected:
    void paint(Graphics* graphics, const RectExt& area) override;
    /// Whether a tap on this text opens something.
    bool hasLink() const;
    void openOwnLink();
    /// Takes font and colour from the style, the inline tags and the blocks above.
    void prepareFont();

  private:
    struct Lines {
        std::u16string first;  // what stands behind the text before
        std::u16string rest;   // broken between words
    };
    const Lines& lines();
    int blankWidth() const;

    bool blankFollows_ : 1 = false;
    bool blankPrecedes_ : 1 = false;
    bool endsWithBlank_ : 1 = false;  // its width holds one
    bool isWrapped_ : 1 = false;      // its lines are broken at its width
    int16_t lineHeight_ = 0;          // of the text around a raised one, which stands at the top of the line
    std::unique_ptr<Lines> lines_;    // made by the first paint: most texts of a long page are never seen
    int indent_ = 0;                  // where it starts; 0: the text starts a line
    int lastWidth_ = 0;               // of the last line; 0: no text goes on from this one
    unsigned fontChange_ = 0;         // the TextStyle::changes() that font and colour belong to
    int measuredWidth_ = -1;          // the width that the size was measured for
};
