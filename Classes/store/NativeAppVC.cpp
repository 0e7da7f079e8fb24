#include "Classes/store/NativeAppVC.h"

#include "Classes/common/Form.h"
#include "Classes/store/AppGrid.h"
#include "Classes/store/DetailVC.h"
#include "Classes/store/NativeAppListVC.h"
#include "Classes/store/NativeAppListView.h"
#include "Classes/store/StoreCells.h"
#include "conn/RequestOwners.h"
#include "conn/store/StoreProtocol.h"
#include "event/RequestFields.h"
#include "os/global/Global.h"
#include "os/json/JsonMembers.h"

namespace {

/// Each of its views fills it.
class Pile : public UIView {
  public:
    void layoutSubviews() override {
        for (const auto& view : subviews()) view->setFrame(bounds());
    }
};

}  // namespace

/// Stands for the screen in the engine, whose requests answer engine objects only.
class NativeAppVC::Caller : public Object, public StoreCaller {
  public:
    explicit Caller(NativeAppVC* screen) : screen_(screen) {}
    void processHttpResponse(const JRef<String*>& text, int requestType) override {
        if (screen_) screen_->processHttpResponse(cText(text), requestType);
    }
    void requestFailed(int requestType) override {
        if (screen_ && requestType == RequestStoreCategories) screen_->categoriesFailed();
    }

  private:
    WeakRef<NativeAppVC> screen_;
};

NativeAppVC::NativeAppVC() : caller_(new Caller(this)) {}

NativeAppVC::~NativeAppVC() = default;

void NativeAppVC::viewDidLoad() {
    NativeBaseVC::viewDidLoad();
    setTitle(NSLocalizedString("common.native.appstore"));
    addTabs({NSLocalizedString("common.native.myapp"), NSLocalizedString("common.native.recomment"),
             NSLocalizedString("common.native.category")},
            [this](int tab) {
                tab_ = static_cast<Tab>(tab);
                showTab();
            });
    const auto body = makeBody<Pile>();
    body->addSubview(localApps_ =
                         std::make_shared<NativeAppListView>([this](const auto& screen) { push(screen); }));
    body->addSubview(recommended_ = std::make_shared<Form>());
    body->addSubview(sortTableView_ = std::make_shared<RowListView>(this, this));
    body->addSubview(tip_ = std::make_shared<StateView>());
    appLayoutView_ = recommended_->addCard()->make<AppGrid>();
    sortTableView_->state().hide();
    showTab();
    askForCategories(true);
}

void NativeAppVC::showTab() {
    localApps_->setHidden(tab_ != MyApps);
    recommended_->setHidden(tab_ != Recommended || appCommand_.empty());
    sortTableView_->setHidden(tab_ != Categories || appCategory_->isEmpty());
    if (tab_ == MyApps) localApps_->setAppDataInfoList(NativeLocalAppManager::loadLocalApp());
    if (tab_ == MyApps || !recommended_->isHidden() || !sortTableView_->isHidden()) return tip_->hide();
    if (hasFailed_)
        return tip_->showFailure(NSLocalizedString("connection.noapplist"), this,
                                 [this] { askForCategories(false); });
    if (!hasAnswer_) return tip_->showLoading();
    tip_->showEmpty(Icon::Apps, NSLocalizedString(tab_ == Recommended ? "common.native.norecommendapp"
                                                                      : "common.native.noapp"));
}

void NativeAppVC::appsChanged(Change change) {
    if (tab_ != MyApps || change == Change::Downloaded) return;
    if (change == Change::UserIsBack)
        localApps_->updateStates();
    else
        showTab();
}

// ---- The server

void NativeAppVC::askForCategories(bool isQuiet) {
    Global::getGlobal()->sendUserDefRequest(RequestStoreCategories, caller_.get(), nullptr, isQuiet);
}

void NativeAppVC::categoriesFailed() {
    hasFailed_ = !hasAnswer_;
    showTab();
}

void NativeAppVC::processHttpResponse(const std::string& text, int requestType) {
    const auto reply = JsonNode::parse(text);
    if (!reply) return;
    if (requestType == RequestStoreCategories)
        processGetAppCategoryListRsp(*reply);
    else
        processGetAppListRsp(*reply);
}

void NativeAppVC::processGetAppCategoryListRsp(const JsonNode& reply) {
    const GetAppCategoryListRsp lists(reply);
    hasAnswer_ = true;
    hasFailed_ = false;
    appCategory_ = lists.categoryList;
    appCommand_ = NativeLocalAppManager::sortWithNetApp(*lists.recommendAppList);
    appLayoutView_->layoutAppIcon(appCommand_,
                                  [this](const auto& app) { push(std::make_shared<DetailVC>(app)); });
    sortTableView_->table().reloadData();
    if (tab_ != MyApps) showTab();
}

void NativeAppVC::processGetAppListRsp(const JsonNode& reply) {
    if (!view()->window()) return;  // the user has gone on, or tapped twice
    const auto list = std::make_shared<NativeAppListVC>();
    list->setTitle(chosenCategory_);
    list->setAppDataInfoList(*GetAppListRsp(reply).appList);
    push(list);
}

// ---- The table of categories

CGFloat NativeAppVC::heightForRowAtIndexPath(UITableView&, const NSIndexPath&) {
    return StoreCell::Height;
}

std::shared_ptr<UITableViewCell> NativeAppVC::cellForRowAtIndexPath(UITableView& table,
                                                                    const NSIndexPath& path) {
    const auto cell = ListCell::of<CategoryCell>(table);
    cell->show(*appCategory_->at<ApplicationCategoryInfo*>(path.row));
    return cell;
}

void NativeAppVC::didSelectRowAtIndexPath(UITableView& table, const NSIndexPath& path) {
    table.deselectRowAtIndexPath(path, true);
    const JRef<String*> name = appCategory_->at<ApplicationCategoryInfo*>(path.row)->categoryName;
    const JRef<ArrayList*> parameters = new ArrayList();
    parameters->addElement(name);
    chosenCategory_ = name->str();
    Global::getGlobal()->sendUserDefRequest(RequestStoreApps, caller_.get(), parameters, false);
}
