// The client's file of named looks for charts, data/sys/biconfig.xml: layout classes and colour classes for
// each kind of chart.
#pragma once

#include "html/view/charts/ChartStyle.h"
#include "os/xml/DomElement.h"

class ChartStyleFile {
  public:
    /// A file that is missing or broken has no classes.
    static ChartStyleFile getDefaultStyle();
    explicit ChartStyleFile(const JRef<DomElement*>& root) : root_(root) {}

    /// The class that a chart takes when it names none.
    static constexpr char UsualClass[] = "A";

    /// In place of an unknown name curves take the usual class, the other charts the first one.
    void apply(const std::string& layoutClass, const std::string& colorClass, ChartStyle& style,
               const ChartStyle::Resolver& resolve) const;

  private:
    JRef<DomElement*> find(const char* group, const char* tag, ChartKind kind, const std::string& name) const;

    JRef<DomElement*> root_;
};
