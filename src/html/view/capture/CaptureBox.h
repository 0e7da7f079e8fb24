// A capture field in the shape of a box, for what is drawn by hand: the prompt at its top or a picture in its
// middle, and a button that deletes in its lower right corner. A tap anywhere else fetches.
#pragma once

#include "html/view/capture/CaptureField.h"

class CaptureBox : public CaptureField {
  public:
    /// No wider than the free width.
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    /// Asks before it deletes.
    void onTap(int part) override;

  protected:
    explicit CaptureBox(Element* element) : CaptureField(element, nullptr) {}
    /// Whether it is the draft's picture that it shows: who is asked about it or draws on it goes on with it.
    bool holds(const KeptValue& kept) const;
    /// While the user is asked, no script hears that he has finished. "Cancel" calls what is answered here.
    virtual std::function<void()> holdFinish() { return nullptr; }
    /// Nothing is sent before something is drawn.
    void putValue(LinkerHashMap& values, const JRef<String*>& key) override;
    RectExt clearButtonArea() const override;
    const char* clearButtonImage(bool) const override { return "handsign_delete.png"; }
    void paintPrompt(Graphics& graphics, const RectExt& area) override;
};
