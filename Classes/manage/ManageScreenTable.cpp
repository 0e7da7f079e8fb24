// The management screens that phone and tablet share, as others ask for them.

#include "Classes/Screens.h"
#include "Classes/manage/about/AboubUsViewController.h"
#include "Classes/manage/about/QRCodeViewController.h"
#include "Classes/manage/apps/ApplicationViewControllerForIphone.h"
#include "Classes/manage/downloads/DownloadViewController.h"
#include "Classes/manage/jobs/BackgroundTaskManagerViewController.h"
#include "Classes/manage/messages/PushViewControllerForIphone.h"
#include "Classes/manage/settings/ParameterSettingViewController.h"
#include "Classes/manage/settings/RegisterViewController.h"

Screens::Table manageScreens() {
    static constexpr Screens::Row rows[] = {
        Screens::row<AboubUsViewController>(ScreenId::About),
        Screens::row<ApplicationViewControllerForIphone>(ScreenId::AppManager),
        Screens::row<BackgroundTaskManagerViewController>(ScreenId::BackgroundJobs),
        Screens::row<DemoAppCenterViewController>(ScreenId::DemoAppManager),
        Screens::row<DownloadViewController>(ScreenId::Downloads),
        Screens::row<ParameterSettingViewController>(ScreenId::Settings),
        Screens::row<PushViewControllerForIphone>(ScreenId::PushList),
        Screens::row<QRCodeViewController>(ScreenId::ClientCode),
        Screens::row<RegisterViewControllerForIphone>(ScreenId::Registration),
    };
    return rows;
}
