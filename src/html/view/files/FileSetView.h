// The "fileset" element: attachments below a title that shows all of them or only the first few. A tap on an
// attachment offers its actions, or runs the only one.
#pragma once

#include <vector>

#include "html/ViewRoles.h"
#include "html/view/core/TouchedRoles.h"
#include "html/view/core/View.h"
#include "html/view/files/FileSetItem.h"

class FileSetView : public View, public TappedPartRole, public ChangingPartsRole {
  public:
    explicit FileSetView(Element* element);

    void loadSkinStyle() override;
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void paint(Graphics* graphics, const RectExt& area) override;
    int partAt(PointExt point) override;
    int handlePenDownEvent(PenDownEvent& event) override;
    void onTap(int part) override;
    const Object* thingIn(int part) const override;
    int handleOtherEvent(EventObj& event) override;
    RectExt tappedPart() override;
    void setDefaultValue() override {}
    void getParagraphPostParams(const JRef<LinkerHashMap*>&) override {}

    const std::vector<JRef<FileSetItem*>>& getItems() const { return items_; }
    /// The one that was touched last, or none.
    const JRef<FileSetItem*>& getCurItem() const { return selected_; }
    JRef<FileSetItem*> getItembyId(const JRef<String*>& itemId) const;
    JRef<String*> getCaption() const;
    void setCaption(const JRef<String*>& caption);
    void setExpanded(bool expanded);

  private:
    static constexpr int TitlePart = WholeView, FirstItemPart = 1;

    int collapsedCount() const;
    int shownCount() const;
    JRef<ImageExt*> styleImage(const char* key, const char* bundleName = "");
    void paintTitle(Graphics& graphics, const RectExt& area);
    void paintItem(Graphics& graphics, int index, const RectExt& area);
    void showMenu(const FileSetItem& item);

    std::vector<JRef<FileSetItem*>> items_;
    JRef<FileSetItem*> selected_;
    const bool hidesTitle_;
    bool expanded_;
    int titleHeight_ = 0;
};
