// The one view of the page on which the user picks a file of the storage root: a bar with the present folder,
// which drops down the folders above it, and a button that goes up; below it what the folder offers.
#pragma once

#include <memory>

#include "html/view/core/View.h"
#include "html/view/files/FolderWalk.h"

class TableViewDelegate;
class UITableView;

/// Who has opened a chooser's page: the page's callerView, or the object under FileChoiceKey in its params.
class FileChoiceRole {
  public:
    /// With the whole path. A view is told at once, the object when the page has closed.
    virtual void fileChosen(const JRef<String*>& path) = 0;

  protected:
    ~FileChoiceRole() = default;
};

inline constexpr char FileChoiceKey[] = "filechoice";

class FileBrowserSelectView : public View {
  public:
    explicit FileBrowserSelectView(Element* element);
    ~FileBrowserSelectView() override;

    void loadSkinStyle() override;
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void createSysView() override;
    void moveToNewPosition(RectExt to) override;
    void paint(Graphics* graphics, const RectExt& area) override;
    int partAt(PointExt point) override;
    int handlePenDownEvent(PenDownEvent& event) override;
    void getParagraphPostParams(const JRef<LinkerHashMap*>&) override {}

  private:
    struct Rows {
        std::shared_ptr<TableViewDelegate> source;
        std::shared_ptr<UITableView> table;
    };

    RectExt selectorRect() const;
    RectExt backRect() const;
    void paintButton(Graphics& graphics, const RectExt& area, int part, const char* iconKey,
                     const char* defaultIcon);
    void initTableView();
    /// Gives both lists their rows and their places.
    void setData();
    void placeLists();
    /// Of "dir" for a folder.
    std::shared_ptr<UIImage> iconFor(const std::string& extension);
    /// A row was tapped: enters its folder, or reports its file.
    void handleTextChangeEvent(int entry);
    void report(const JRef<String*>& path);

    FolderWalk walk_;
    Rows files_;
    Rows levels_;
    bool showsLevels_ = false;
    bool hasChosen_ = false;
};
