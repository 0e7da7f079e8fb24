// The store of native apps, in three tabs: those that are downloaded, those that the server recommends, and
// its categories.
#pragma once

#include "Classes/common/RowListView.h"
#include "Classes/store/NativeBaseVC.h"
#include "conn/store/NativeLocalAppManager.h"

class AppGrid;
class Form;
class NativeAppListView;
struct JsonNode;

class NativeAppVC : public NativeBaseVC, public UITableViewDataSource, public UITableViewDelegate {
  public:
    NativeAppVC();
    ~NativeAppVC() override;
    void viewDidLoad() override;

  private:
    enum Tab { MyApps, Recommended, Categories };
    class Caller;
    void categoriesFailed();

    void askForCategories(bool isQuiet);
    void processHttpResponse(const std::string& text, int requestType);
    void processGetAppCategoryListRsp(const JsonNode& reply);
    void processGetAppListRsp(const JsonNode& reply);
    void appsChanged(Change change) override;
    void showTab();

    int numberOfRowsInSection(UITableView&, int) override { return appCategory_->length(); }
    CGFloat heightForRowAtIndexPath(UITableView&, const NSIndexPath&) override;
    std::shared_ptr<UITableViewCell> cellForRowAtIndexPath(UITableView& table,
                                                           const NSIndexPath& path) override;
    void didSelectRowAtIndexPath(UITableView& table, const NSIndexPath& path) override;

    JRef<Object*> caller_;
    JRef<ArrayList*> appCategory_ = new ArrayList();  // of ApplicationCategoryInfo
    NativeApps appCommand_;                           // recommended
    bool hasAnswer_ = false, hasFailed_ = false;
    Tab tab_ = MyApps;
    std::string chosenCategory_;

    std::shared_ptr<NativeAppListView> localApps_;
    std::shared_ptr<Form> recommended_;
    std::shared_ptr<AppGrid> appLayoutView_;
    std::shared_ptr<RowListView> sortTableView_;
    std::shared_ptr<StateView> tip_;
};
