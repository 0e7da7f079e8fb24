// The base of the charts that a report element makes. It reads the element's children (source, title, data,
// biconfig), loads or fetches the rows, and opens the link or the note of a value that is tapped.
#pragma once

#include <optional>
#include <vector>

#include "html/view/charts/Chart.h"
#include "html/view/core/View.h"
#include "markup/Element.h"
#include "os/image/ImageExt.h"

class ChartStyleFile;

enum class ReportSourceType { None = 6, Csv = 7, Xml = 8, Excel = 9 };
enum class ReportSourceState { Ready = 10, Loading = 11, None = 12 };

class ReportView : public View {
  public:
    void setParent(View* newParent) override;
    /// The fetched data.
    void setImageBody(const JRef<ByteStream*>& body) override;
    void paint(Graphics* graphics, const RectExt& area) override;
    /// Asks once more for data that hasn't come, as when a login lay over the page.
    void childViewOnStart() override;
    void childViewOnStop() override { wasCovered_ = true; }
    int partAt(PointExt) override { return WholeView; }
    int handlePenDownEvent(PenDownEvent& event) override;
    int handlePenUpEvent(PenUpEvent& event) override;
    void onTap(int part) override;

  protected:
    ReportView(Element* source, ChartKind kind);

    /// Gives the chart its look and its rows, once.
    virtual void load();
    void copyChart(const ReportView& original);
    /// The layout that is kept no longer holds.
    virtual void forgetLayout() = 0;
    /// False while the chart shows nothing at all, not even its background.
    virtual bool hasPicture() const { return chart_.hasDataRows(); }
    /// What the background covers.
    virtual Extent pictureSize() { return {rect.width, rect.height}; }
    virtual void paintChart(Graphics& graphics) = 0;
    /// At a point of the picture. A tap opens what each of them tells; the last one is marked.
    virtual std::vector<ChartValue> valuesAt(PointExt point) = 0;
    /// The value under the finger.
    std::optional<ChartValue> pressedValue() const {
        return isPressed() && !touched_.empty() ? std::optional(touched_.back()) : std::nullopt;
    }
    /// The page in which the scripts of links run; none when that has gone.
    virtual HtmlPage* scriptPage() { return getPage(); }

    Chart chart_;

  private:
    void parseSourceTag(Element& source);
    void parseTitleTag(const Element& titles);
    void parseBiconfigTag(const Element& config, const ChartStyleFile& classes);
    ChartStyle::Resolver resolver();
    void fetch();
    void parseData(const std::string& bytes);
    void noteTouch(const PenEvent& event);
    void openCellLink(const ChartCell& cell);
    void showInfo(const std::string& note);

    ChartDataReader reader_;
    bool isSilent_ = false;  // a timer shows it anew again and again, or the user has heard of it
    bool isAsked_ = false;
    bool wasCovered_ = false;
    bool isFetched_ = false;  // a server's rows may lead to pages, but run no script and steer nothing
    ReportSourceType sourceType_ = ReportSourceType::None;
    ReportSourceState sourceState_ = ReportSourceState::None;
    JRef<String*> sourcePath_;
    JRef<Element*> inlineRows_;
    JRef<ImageExt*> background_;
    std::vector<ChartValue> touched_;
    bool isLoaded_ = false;
};
