// The place of a native component in a page. It hands the component the element's attributes and children,
// its size and the life of the page, and submits the value that the component has set.
#pragma once

#include "html/view/core/View.h"

class KestPlugin_Component;

class NativeComponentView : public View {
  public:
    explicit NativeComponentView(Element* element);
    ~NativeComponentView() override;

    /// Null when no factory could make it; the view then takes no room.
    KestPlugin_Component* component() const { return component_.get(); }
    /// Opens a link for the component.
    void callJsScript(const std::string& link);
    void setValue(const JRef<String*>& newValue);
    JRef<String*> getValue() override;

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    int getAlignment(int axis, int) override;
    void createSysView() override;
    void childViewOnStart() override;
    void childViewOnStop() override;
    void didEnterBackground() override;
    void didBecomeActive() override;

  private:
    void createComponent();

    std::shared_ptr<KestPlugin_Component> component_;
    std::shared_ptr<UIView> componentView_;
};
