// A page on a device whose camera sees what the test holds before it and whose user allows everything.
#pragma once

#include "html/view/form/FormValues.h"
#include "html/view/form/FormView.h"
#include "os/base/Texts.h"
#include "platform/graphics/UIImage.h"
#include "platform/media/Camera.h"
#include "platform/media/PhotoAlbum.h"
#include "platform/views/UIView.h"
#include "support/PageClient.h"

class CapturePage : public PageClient {
  protected:
    static constexpr unsigned Red = 0xFFFF0000, Green = 0xFF00FF00, Blue = 0xFF0000FF;

    static std::shared_ptr<UIImage> plain(unsigned color, CGSize size = {640, 480}) {
        return UIImage::imageWithColor(UIColor::colorWithARGB(color), size);
    }

    /// The markup stands in the form "form". The camera sees red.
    void showForm(const std::string& markup, LaunchArguments options = {}) {
        showPage("<body style='padding:0'><form id='form'>" + markup + "</form></body>", options);
        feed("camera", "null");  // so that the driver takes the picture away in the end
        feed("permissions", "true");
        feed("date", R"("2014-03-01T14:05:00")");
        Camera::setMissing(false);
        Camera::setTestPicture(plain(Red));
    }
    /// Until pictures are read and searched, and screens have come or gone.
    void settle() {
        for (int round = 0; round < 2; ++round) {
            wait(600);
            paintedTexts();
            command(R"({"do":"settle","ms":120000})");
        }
    }
    bool shows(const std::string& text) { return paintedTexts().find(text) != std::string::npos; }

    /// "name=value" of all that the form would send; a file's path from the root on, after an "@".
    static std::string sent() {
        const JRef<LinkerHashMap*> values = view<FormView>("form").getPostParams();
        std::string all;
        for (int i = 0; i < values->size(); ++i) {
            const auto path = FormValues::fileAt(*values, i);
            all += (i ? " " : "") + values->keyAt(i)->toString()->str() + "=" +
                   (path ? "@" + replaced(*path, root(), "") : values->valueAt(i)->toString()->str());
        }
        return all;
    }
    /// "red 640x480", or "none".
    static std::string pictureIn(const std::string& path) {
        const auto picture = UIImage::imageWithContentsOfFile(path.starts_with('/') ? path : file(path));
        if (!picture) return "none";
        return hue(picture->pixelAt(0, 0)) + " " + std::to_string(picture->pixelWidth()) + "x" +
               std::to_string(picture->pixelHeight());
    }
    static std::string hueAt(int x, int y) { return hue(std::stoul(colorAt(x, y).substr(1), nullptr, 16)); }

  private:
    /// JPEG keeps colours only roughly.
    static std::string hue(unsigned color) {
        switch (color & 0xC0C0C0) {
            case 0xC00000:
                return "red";
            case 0x00C000:
                return "green";
            case 0x0000C0:
                return "blue";
            default:
                return "other";
        }
    }
};
