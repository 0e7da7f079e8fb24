// The tag of native components.
#include "html/ViewTable.h"
#include "html/view/components/NativeComponentView.h"

ViewTable componentViews() {
    return {
        {TagNativecomponent, make<NativeComponentView>},
    };
}
