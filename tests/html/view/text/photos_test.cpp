#include "platform/graphics/UIColor.h"
#include "platform/graphics/UIImage.h"
#include "support/PageClient.h"

namespace {

class PhotosInPages : public PageClient {
  protected:
    void settle() { command(R"({"do":"settle","ms":120000})"); }
};

TEST_F(PhotosInPages, HaveTheirSizeAtOnceAndComeInEachSizeThatIsShown) {
    showPage(
        "<body style='padding:0'><img id='a' style='width:60'/><br/><img id='b' style='width:150'/><br/>"
        "<canvas id='c' width='40' height='20' style='width:40px;height:20px'/></body>");
    write("data/photo.png",
          std::string(UIImage::imageWithColor(UIColor::redColor(), {1600, 800})->pngData().view()));
    script("$('a').src = $('b').src = ' sys:data/photo.png\\n'");
    wait(20);
    EXPECT_EQ(view("a").rect.height, 30);
    EXPECT_EQ(view("b").rect.height, 75);
    // What a script draws, or keeps as a picture of the screen, has them in it before they are seen.
    script("$('c').drawImage('sys:data/photo.png', $('c').getClientRect())");
    script("saveScreenTo('sys:data/screen.jpg')");
    const auto screen = UIImage::imageWithContentsOfFile(file("data/screen.jpg"));
    EXPECT_LT(screen->pixelAt(140, 90) & 0xFF, 0x20U) << "blue in the red";
    settle();
    EXPECT_EQ(colorAt(30, 15), "#FF0000");
    EXPECT_EQ(colorAt(140, 90), "#FF0000");
    EXPECT_EQ(colorAt(20, 115), "#FF0000");
    // One that has been seen stays when another takes its file's place, and when the file goes.
    write("data/photo.png",
          std::string(UIImage::imageWithColor(UIColor::blueColor(), {1600, 800})->pngData().view()));
    script("$('b').src = 'sys:data/photo.png'; $('a').style.width = '100px'");
    settle();
    EXPECT_EQ(colorAt(90, 40), "#FF0000");
    EXPECT_EQ(colorAt(140, 110), "#0000FF");
    NSFileManager::removeItem(file("data/photo.png"));
    script("$('a').style.width = '120px'");
    settle();
    EXPECT_EQ(colorAt(110, 40), "#FF0000");
}

TEST_F(PhotosInPages, ThoseThatAScriptPutsUnderOneNameAreAllShown) {
    showPage("<body style='padding:0'><img id='a' style='width:50'/><img id='b' style='width:50'/></body>");
    for (const auto& [id, color] : {std::pair("a", UIColor::redColor()), {"b", UIColor::blueColor()}})
        write("data/" + std::string(id) + ".png",
              std::string(UIImage::imageWithColor(color, {300, 300})->pngData().view()));
    script(
        "['a', 'b'].forEach(function (id) { new File('sys:data/code.png').deleteFile();"
        "new File('sys:data/' + id + '.png').copyTo('sys:data/code.png'); $(id).src = 'sys:data/code.png' "
        "})");
    settle();
    EXPECT_EQ(colorAt(25, 25), "#FF0000");
    EXPECT_EQ(colorAt(75, 25), "#0000FF");
}

}  // namespace
