// The tag of sliders.
#include "html/ViewTable.h"
#include "html/view/slider/SliderView.h"

ViewTable sliderViews() {
    return {{TagSlider, make<SliderView>}};
}
