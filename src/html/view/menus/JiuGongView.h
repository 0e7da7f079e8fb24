// A launcher: icons in rows of three, on several pages, over a bar with a button for each page. The children
// of its element are the pages, theirs the cells. Only the cells that are on the screen are drawn, and a
// picture is loaded when it is first drawn.
#pragma once

#include "html/view/core/View.h"
#include "os/graphics/Font.h"
#include "os/image/ImageExt.h"

class canvas;
class ScrollView;

/// A picture with a caption below it.
struct JiuGongCell {
    JRef<String*> imagePath;
    JRef<String*> text;
    JRef<String*> href = nullptr;
    JRef<String*> target = nullptr;
    JRef<ImageExt*> image = nullptr;
};

struct JiuGongPage {
    JiuGongCell button;
    std::vector<JiuGongCell> cells = {};
    int selectedCell = -1;  // the one that was touched last
};

class JiuGongView : public View {
  public:
    explicit JiuGongView(Element* element);
    ~JiuGongView() override;

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    int getAlignment(int, int) override { return 0; }
    void createSysView() override;
    /// The page and its place stay.
    void placeNativeParts() override;
    int handleDrawEvent(DrawEvent& event) override;
    /// The number of the cell.
    int partAt(PointExt point) override;
    int handlePenDownEvent(PenDownEvent& event) override;
    void onTap(int cell) override;

  private:
    /// Where picture and caption stand in a cell or a button, and how the caption looks.
    struct TileForm {
        RectExt icon;
        RectExt text;
        JRef<Font*> font;
        unsigned textColor;
        bool wraps = false;  // a caption that is too wide gets a second line
    };

    int GetContentHeight() const;
    RectExt cellRect(int index) const;
    void createPageBar();
    /// Shows that page from its top.
    void pageChange(int page);
    void penDownPageBar(const PenDownEvent& event);
    void paintBG(Graphics& graphics);
    void paintCells(Graphics& graphics, const RectExt& clip);
    void paintPageBar(Graphics& graphics);
    void drawCell(JiuGongCell& cell, Graphics& graphics, const TileForm& form, const RectExt& place,
                  bool isHighlighted);

    std::vector<JiuGongPage> pageList_;
    size_t currentPage_ = 0;
    int cellSide_ = 0;
    RectExt gridRect_;
    RectExt pageBarRect_;
    TileForm cellForm_;
    TileForm buttonForm_;
    JRef<ImageExt*> buttonImage_;  // behind the page bar
    std::shared_ptr<ScrollView> gridScrollView_;
    std::shared_ptr<ScrollView> pageBarScrollView_;
    std::shared_ptr<canvas> pageBarCanvas_;
};
