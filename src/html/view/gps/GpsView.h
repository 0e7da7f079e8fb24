// The device's position as texts. As the element "gps" it is a box that starts on a tap and shows each
// report; for the script class Gps it has no element and calls the script instead.
#pragma once

#include "html/js/engine/JScript.h"
#include "html/view/core/View.h"
#include "html/view/gps/GPSManagerCtrl.h"

class GpsView : public View {
  public:
    explicit GpsView(Element* element);
    explicit GpsView(HtmlPage* page);

    /// May ask the user first.
    void StarGps();
    void StopGps();
    /// May ask the user too.
    bool mayBeLocated() const;
    /// Whether the last report was a position.
    bool isSuccess() const { return isSucceeded_; }

    // Of the last report.
    std::string longitude;
    std::string latitude;
    std::string locationTime;
    std::string accuracy;
    std::string altitude;
    std::string speed;
    /// Called for the first position after a start, and for every failure.
    ScriptObject callback;

    int getPreferredSpan(int axis) override;
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void paint(Graphics* graphics, const RectExt& area) override;
    int partAt(PointExt) override { return WholeView; }
    void onTap(int part) override;
    int handleOtherEvent(EventObj& event) override;

  private:
    JRef<HtmlPage*> askingPage() const;
    /// False when it runs already.
    bool begin();

    GPSManagerCtrl controller_{*this};
    WeakRef<HtmlPage> scriptPage_;                   // of a view without an element
    JRef<GpsView*> untilAnswered_;                   // itself: the script may have kept it in no variable
    JScript::Start start_ = JScript::Start::ByUser;  // of what the next position is told
    bool isStarted_ = false;
    bool isSucceeded_ = false;
};
