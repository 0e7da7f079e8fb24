// The rows of the store's lists.
#pragma once

#include "Classes/common/RowListView.h"

class ApplicationCategoryInfo;
class Badge;
class NApplicationInfo;

/// Shows the picture of an address or a file, and a stand-in while there is none.
void showStoreIcon(const std::shared_ptr<UIImageView>& view, const std::string& place);
/// The palette's colour for a NativeAppState.
unsigned nativeStateColor(int state);

/// An icon, two lines, and a mark at the right.
class StoreCell : public ListCell {
  public:
    static constexpr CGFloat Height = 80;
    void layoutSubviews() override;

  protected:
    explicit StoreCell(const char* identifier);
    void fill(const std::string& icon, const std::string& name, const std::string& detail,
              const std::string& mark, unsigned markColor);

  private:
    std::shared_ptr<UIImageView> icon_;
    std::shared_ptr<UILabel> name_, detail_;
    std::shared_ptr<Badge> mark_;
};

class NativeAppListCell : public StoreCell {
  public:
    static constexpr const char* Identifier = "nativeApp";
    NativeAppListCell() : StoreCell(Identifier) {}
    void show(const NApplicationInfo& app);
};

class CategoryCell : public StoreCell {
  public:
    static constexpr const char* Identifier = "category";
    CategoryCell() : StoreCell(Identifier) {}
    void show(const ApplicationCategoryInfo& category);
};
