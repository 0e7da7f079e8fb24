// One run of text. The runs inside a link share its link record and open it.
#pragma once

#include "html/view/core/View.h"
#include "html/view/text/WrappedText.h"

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

    // Texts go on from one another, as in a book. A text that shares its first or its last line with others
    // is laid out by its block: first it breaks the text, then it places the ends as it finishes those lines.
    int lineHeight() const;
    /// Whether its style gives it a size or margins, so that it stands among the others as a box does.
    bool isApart() const;
    /// Breaks the text into lines, the first from x on, the others over the whole width; the last leaves room
    /// for what is bound to its end. False when it can't: nothing fits at x, it has a single line, or a
    /// place of its own.
    bool goOnFrom(int x, int width, int roomAfter);
    int firstWidth() const { return flow_->firstWidth; }
    int lastWidth() const { return flow_->lastWidth; }
    /// The first line stands in one of that height at y, so far below its top; the others follow under that.
    void placeFirst(int shift, int y, int roomAbove, int height);
    void placeLast(int x, int roomAbove);
    /// How much of its beginning must stay in the line of the text before, such as a comma; 0: nothing.
    int widthBoundTo(const LabelView& before) const;
    int widthOfLongestWord(Whole whole = Whole::Words) const;

    // The parser trims every text. A blank between it and another text or a picture is kept here.
    void setNext(const View& next);
    void setPrevious(const View& previous);
    /// The room to leave before the text, unless it starts a line.
    int blankBefore() const { return blankPrecedes_ ? blankWidth() : 0; }
    /// The part of its width that is the blank before what follows. The end of a line does without.
    int blankAfter() const;
    static int blankAfter(View& view);
    bool hasBlankAfter() const { return blankFollows_; }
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
        std::u16string first, last;  // that the text shares with others
        std::u16string rest;         // broken between words
    };
    /// Places are those in the text's rectangle.
    struct Flow {
        int firstX, firstRoom, firstWidth;
        int roomAfter, lastX = 0, lastWidth;
        int restY = 0;  // top of the lines of its own; 0: it starts a line
        int lastTop, lastY;
    };
    void fillBehind(Graphics& graphics, const std::u16string& text, const RectExt& area, int alignment,
                    unsigned color) const;
    const Lines& lines();
    WrappedText wrap(int firstWidth, int width, int roomAfter) const;
    int blankWidth() const;

    bool blankFollows_ : 1 = false;
    bool blankPrecedes_ : 1 = false;
    bool endsWithBlank_ : 1 = false;  // its width holds one
    bool isWrapped_ : 1 = false;      // its lines are broken at its width
    int16_t lineHeight_ = 0;          // of the text around a raised one, which stands at the top of the line
    std::unique_ptr<Lines> lines_;    // made by the first paint: most texts of a long page are never seen
    std::unique_ptr<Flow> flow_;      // none: all lines are the text's own
    unsigned fontChange_ = 0;         // the TextStyle::changes() that font and colour belong to
    int measuredWidth_ = -1;          // the width that the size was measured for
};
