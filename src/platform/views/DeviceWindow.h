// The client's window on the desktop: shows the device's screen at its fixed size, larger by a zoom, and
// passes on mouse, fingers and keys. Its menu turns and shakes the device.
#pragma once

#include <functional>
#include <memory>
#include <string>

class DeviceWindow {
  public:
    /// Needs the Qt application.
    explicit DeviceWindow(const std::string& title);
    ~DeviceWindow();
    DeviceWindow(const DeviceWindow&) = delete;
    DeviceWindow& operator=(const DeviceWindow&) = delete;

    /// Also brings it to the front.
    void show();
    void setTitle(const std::string& title);
    void setIcon(const std::string& file);
    /// 1 shows a point as a pixel of the desktop.
    void setZoom(double zoom);
    /// The largest zoom of the menu that leaves some of the desktop free, as the device is held.
    void fitZoom();
    /// The menu's "shake". Whoever feeds the motion sensor sets it.
    void setOnShake(std::function<void()> shake);
    /// The user closed the window.
    void setOnClose(std::function<void()> close);

  private:
    class Widget;
    std::unique_ptr<Widget> widget_;
};
