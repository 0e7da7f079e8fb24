// The element "gmap": a map of places that the user finds by the beginning of their names. They come from a
// table of a database; scripts may add more.
#pragma once

#include "html/view/core/View.h"
#include "html/view/gps/GMapCtrl.h"

struct AddressInfo {
    std::string longitude;  // decimal degrees
    std::string latitude;
    std::string storeName;
    std::string description;
    std::string imgPath;  // in place of the pin
    ScriptObject callback;
    bool isShow = false;  // only carried along
};

class GmapView : public View {
  public:
    explicit GmapView(Element* element);

    // A change of one of these alters nothing that is on the screen already.
    bool isSatellite;
    bool isLine;  // routes lead from the user to all places
    bool useSystemControl;

    /// Null until the view has been shown.
    GMapCtrl* controller() const { return controller_.get(); }

    // What these do to the places, the map shows after the next refresh.
    void add(const AddressInfo& entry);
    void remove(int index);
    void removeAll();
    void refresh();

    void setParent(View* newParent) override;
    int getPreferredSpan(int axis) override;
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void createSysView() override;
    int handleOtherEvent(EventObj& event) override;

  private:
    void getDefaultAddrInfo(const JRef<String*>& database, const JRef<String*>& table);
    void entriesChanged();
    MKAnnotations getShowAddrInfo();

    std::shared_ptr<GMapCtrl> controller_;
    std::vector<AddressInfo> allEntries_;  // of the database, which are searched
    std::vector<AddressInfo> shownEntries_;
    bool hasReadEntries_ = false;
    bool haveEntriesChanged_ = false;  // by a search or a script; until the first time the map stays empty
    RunLoop::CallId routing_ = 0;
};
