// A block of rich text. Its children get no views of their own: "subfont" elements give their texts a size,
// colours and a link, "tab" indents and "br" ends the line. A line may break after any character.
#pragma once

#include <optional>

#include "html/view/core/MarkupFragment.h"
#include "html/view/core/PartLink.h"
#include "html/view/core/View.h"

class EFontView : public View {
  public:
    explicit EFontView(Element* element);
    ~EFontView() override;

    void setParent(View* newParent) override;
    void loadSkinStyle() override;
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void createSysView() override;
    void paint(Graphics* graphics, const RectExt& area) override;
    /// The number of a run with a link.
    int partAt(PointExt point) override;
    int handlePenDownEvent(PenDownEvent& event) override;
    int handlePenLongTouchEvent(PenLongTouchEvent&) override { return 0; }
    void onTap(int run) override;

    JRef<String*> getInnerHTML();
    /// Markup that can't be read leaves what is shown.
    void setInnerHTML(const JRef<String*>& markup);

  private:
    /// How the texts of one "subfont" look; what it doesn't say comes from the one around it. The first run
    /// is the view itself.
    struct Run {
        int fontSize = 0;  // 0: not set, here and in the colours
        unsigned color = 0;
        unsigned clickColor = 0;
        PartLink link;
    };
    /// A text, a tab or a break, in the order of the markup.
    struct Piece {
        int tagId;
        int run;
        std::u16string text = {};
        int gap = 0;  // pixels below the line that a break ends
    };
    /// What one line holds of a piece.
    struct Stretch {
        size_t piece;
        int start;
        int count;
        RectExt place;
    };

    void parseElement(const Element& child, int run);
    Run runOf(const Element& subfont, const Run& around) const;
    JRef<Font*> getFont() const;
    JRef<Font*> fontOf(int run) const;
    unsigned getFontColor() const;
    SizeExt measureText(int maxWidth);
    /// How far the whole text is moved by its alignment.
    int shift() const;
    std::optional<int> runAt(PointExt point) const;

    std::vector<Run> runs_;
    std::vector<Piece> pieces_;
    std::vector<Stretch> stretches_;
    JRef<String*> innerHtml_;  // once a script has set it
    MarkupFragment content_;   // the same
    int touchedRun_ = 0;
};
