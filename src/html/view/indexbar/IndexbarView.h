// A list in sections with a strip of index letters, as for contacts. The children of its element are the
// sections, theirs the rows; a script may replace them all by data in JSON.
#pragma once

#include <unordered_map>

#include "html/view/core/View.h"
#include "html/view/indexbar/IndexbarTableView.h"

struct JsonNode;

class IndexbarView : public View, public IndexbarOwner {
  public:
    explicit IndexbarView(Element* element);
    ~IndexbarView() override;

    void loadSkinStyle() override;
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void createSysView() override;
    void placeNativeParts() override;
    void childViewOnStart() override;
    void didSelectRowAtIndexPath(const NSIndexPath& path) override;

    /// {"indexbar": {...}, "sections": [...]}. False unless both are there; the first is taken even alone.
    bool loadData(const JRef<String*>& json);

  private:
    void parseSectionsAttr();
    void parseIndexBar(const JsonNode& settings);
    void parseSections(const JsonNode& list);
    void addRow(IndexBarItemAttribute row);
    /// The path of a picture of the page.
    std::string resolved(const std::string& link);
    void setStyle();

    std::shared_ptr<IndexbarVariables> variables_ = std::make_shared<IndexbarVariables>();
    std::shared_ptr<std::vector<SectionAttribute>> sections_ =
        std::make_shared<std::vector<SectionAttribute>>();
    std::unordered_map<std::string, std::string> paths_;  // by link: many rows share few icons
    std::shared_ptr<IndexbarTableView> table_;
};
