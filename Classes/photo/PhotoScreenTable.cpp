// The screens that take, pick and show photos, as others ask for them.

#include "Classes/Screens.h"
#include "Classes/photo/CustomImagePickerViewController.h"
#include "Classes/photo/MultiImagePicker.h"
#include "Classes/photo/ShowPhotoViewController.h"

Screens::Table photoScreens() {
    static constexpr Screens::Row rows[] = {
        Screens::row<CustomImagePickerViewController>(ScreenId::PhotoCamera),
        Screens::row<MultiImagePicker>(ScreenId::PhotoPicker),
        Screens::row<ShowPhotoViewController>(ScreenId::PhotoViewer),
    };
    return rows;
}
