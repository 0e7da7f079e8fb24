#include <cmath>
#include <filesystem>

#include "os/base/DateTime.h"
#include "os/db/DataBase.h"
#include "os/graphics/Graphics.h"
#include "os/image/Bitmap.h"
#include "os/image/ImageExt.h"
#include "os/image/ImageManager.h"
#include "os/utils/Images.h"
#include "platform/graphics/CGContext.h"
#include "platform/graphics/UIImage.h"
#include "support/StorageRoot.h"

namespace {

constexpr uint32_t Red = 0xFFFF0000, Blue = 0xFF0000FF, Black = 0xFF000000;

struct Drawing : StorageRoot {
    JRef<Bitmap*> bitmap = Bitmap::CreateBitmap(100, 100);
    Graphics& g = *bitmap->getGraphic();
    Drawing() { UIFont::useTestFont(true); }
    ~Drawing() override { UIFont::useTestFont(false); }

    uint32_t at(int x, int y) const { return bitmap->getImage()->pixelAt(x, y); }
    /// The smallest rectangle around everything that is drawn.
    RectExt ink() const {
        const auto image = bitmap->getImage();
        int left = 100, top = 100, right = 0, bottom = 0;
        for (int y = 0; y < 100; ++y) {
            for (int x = 0; x < 100; ++x) {
                if (image->pixelAt(x, y) >> 24 == 0) continue;
                left = std::min(left, x), top = std::min(top, y), right = std::max(right, x + 1),
                bottom = std::max(bottom, y + 1);
            }
        }
        return {left, top, std::max(0, right - left), std::max(0, bottom - top)};
    }
};

TEST_F(Drawing, ClipsReplaceEachOther) {
    g.setClip({0, 0, 10, 10});
    g.setClip({0, 0, 50, 50});
    g.fillGradienRectangle(Red, Blue, {0, 0, 20, 20}, static_cast<_FillType>(3));
    g.fillRectangle(Red);
    EXPECT_EQ(ink(), RectExt(0, 0, 50, 50));
    EXPECT_EQ(g.getClipBounds(), RectExt(0, 0, 50, 50));
    g.setClip({50, 50, 40, 40}, 20);
    g.fillRectangle(Blue);
    EXPECT_EQ(at(70, 70), Blue);
    EXPECT_EQ(at(51, 51), 0U);  // outside the round corner
}

TEST_F(Drawing, BordersLieOnWholePixelsInside) {
    g.drawRectangle(Red, {10, 10, 20, 20}, 1, 0x00FF0000);
    EXPECT_EQ(ink(), RectExt(10, 10, 20, 20));
    EXPECT_EQ(at(10, 10), Red);
    EXPECT_EQ(at(29, 29), Red);
    EXPECT_EQ(at(11, 11), 0U);
    g.drawRectangle(Red, {10, 10, 20, 20}, 0, Blue);
    EXPECT_EQ(at(10, 10), Blue);
    g.drawLine(Black, 0, 50, 100, 50, 1, true);
    EXPECT_EQ(at(99, 50), Black);
    EXPECT_EQ(at(50, 51), 0U);
}

TEST_F(Drawing, EllipsesFillTheirBoxes) {
    g.drawEllipes(Red, 10, 20, 70, 40, 0, Blue);
    EXPECT_EQ(ink(), RectExt(10, 20, 60, 20));
    EXPECT_EQ(at(11, 21), 0U);
    g.drawCircle(Red, {50, 70}, 10, false, Blue);
    EXPECT_EQ(at(50, 70), 0U);
    g.drawCircle(Red, {50, 70}, 10, true, Blue);
    EXPECT_EQ(at(50, 70), Blue);
}

TEST_F(Drawing, GradientsRunFromColourToColour) {
    Utils::drawBothGradien(g, {0, 0, 100, 20}, Red, Blue, FillLeftToRight);
    for (const auto& [x, colour] : {std::pair(0, Red), {50, Blue}, {99, Red}}) {
        const uint32_t found = at(x, 10);
        EXPECT_NEAR(found >> 16 & 255, colour >> 16 & 255, 8);
        EXPECT_NEAR(found & 255, colour & 255, 8);
    }
    g.drawArc({50, 60}, 20, 0, M_PI / 2, Black);
    EXPECT_EQ(at(55, 65), Black);  // right and down
    EXPECT_EQ(at(45, 65), 0U);
}

TEST_F(Drawing, TextsStandWhereTheirAlignmentSays) {
    // Characters are 10 wide, lines 20 high.
    const struct {
        const char* text;
        RectExt rect;
        int alignment;
        int left, right, top, bottom;  // cells that hold ink
    } cases[] = {
        {"HH", {0, 0, 100, 100}, AlignLeft, 0, 20, 0, 20},
        {"HH", {0, 0, 100, 100}, AlignCenter | AlignMiddle, 40, 60, 40, 60},
        {"HH", {0, 0, 100, 100}, AlignRight | AlignMiddle, 80, 100, 40, 60},
        {"بببب", {0, 0, 100, 100}, AlignCenter | AlignMiddle, 35, 65, 40, 60},  // joined, and so narrower
        {"بببب", {0, 0, 100, 100}, AlignRight | AlignMiddle, 75, 100, 40, 60},
        {"HHH", {0, 0, 25, 100}, AlignLeft, 0, 20, 0, 40},
        {"HHH", {0, 0, 5, 100}, AlignCenter, 0, 5, 0, 60},
        {"H\nH", {0, 0, 100, 100}, AlignLeft, 0, 10, 0, 40},
        {"HHHHHHHH", {0, 0, 20, 30}, AlignLeft, 0, 20, 0, 30},
    };
    for (const auto& c : cases) {
        bitmap = Bitmap::CreateBitmap(100, 100);
        bitmap->getGraphic()->drawString(new Font(0, 14), newString(c.text), c.rect, Black, c.alignment);
        const RectExt found = ink();
        EXPECT_GE(found.x, c.left) << c.text;
        EXPECT_LT(found.x, c.left + 10) << c.text;
        EXPECT_LE(found.x + found.width, c.right) << c.text;
        EXPECT_GT(found.x + found.width, c.right - 10) << c.text;
        EXPECT_GE(found.y, c.top) << c.text;
        EXPECT_LE(found.y + found.height, c.bottom) << c.text;
        EXPECT_GT(found.y + found.height, c.bottom - 20) << c.text;
    }
}

TEST_F(Drawing, TextsMeasureCharacterByCharacter) {
    Font font(0, 14);
    const JRef<String*> text = newString("ab\ncde");
    EXPECT_EQ(font.measureTextWidth(text, 0, text->getJunicharLen()), 30);
    EXPECT_EQ(font.measureTextWidth(newString("a😀b"), 0, 4), 30);  // a pair of units is one character
    const struct {
        const char* text;
        int maxWidth, width, height;
    } sizes[] = {
        {"abc", 100, 30, 20}, {"abc", 25, 25, 40}, {"a\nb", 100, 100, 40}, {"", 100, 0, 0}, {"a", 0, 0, 0}};
    for (const auto& c : sizes) {
        const JRef<SizeExt*> size = font.measureText(newString(c.text), c.maxWidth);
        EXPECT_EQ(std::pair(size->width, size->height), std::pair(c.width, c.height)) << c.text;
    }
    int width = 0;
    EXPECT_EQ(font.measureTextPos(u"abc", 1, 5, &width), 2);
    EXPECT_EQ(width, 10);
    EXPECT_EQ(font.measureTextPos(u"ab\nc", 0, 100, &width), 3);
    EXPECT_EQ(width, 20);
    // Each of these is one picture, behind a letter, and as wide as one.
    for (const std::u16string picture : {u"👍🏽", u"🇩🇪", u"👩‍👧", u"❤️‍🔥", u"1️⃣",
                                         u"🏴󠁧󠁢󠁥󠁮󠁧󠁿"}) {
        EXPECT_EQ(font.measureTextPos(u"a" + picture + u"🇫🇷", 0, 15), 1);
        EXPECT_EQ(font.measureTextPos(u"a" + picture + u"🇫🇷", 1, 5), int(picture.size()) + 1);
        EXPECT_EQ(font.measureTextWidth(u"a" + picture + u"12", 0, 99), 40);
    }
}

TEST_F(Drawing, PicturesOfFilesAreShared) {
    g.fillRectangle(Red);
    ASSERT_TRUE(bitmap->writeToFileByPNG(newString("a.png")));
    ImageManager& cache = *ImageManager::getInstance();
    {
        const JRef<ImageExt*> one = ImageExt::LoadImageFromFile("a.png");
        const JRef<ImageExt*> two = ImageExt::LoadImageFromFile(file("a.png").c_str());
        ASSERT_TRUE(one);
        EXPECT_EQ(one->getImage(), two->getImage());
        bitmap = Bitmap::CreateBitmap(100, 100);
        one->setAlpha(50);
        bitmap->getGraphic()->drawImage(one, {10, 10, 20, 20});
        EXPECT_EQ(ink(), RectExt(10, 10, 20, 20));
        EXPECT_NEAR(at(15, 15) >> 24, 128, 2);
        const RectExt beyond(90, 0, 20, 10), part(90, 0, 10, 10);
        bitmap->getGraphic()->drawImage(two, {50, 50, 10, 10}, &beyond);
        EXPECT_EQ(at(55, 55), 0U);
        bitmap->getGraphic()->drawImage(two, {50, 50, 10, 10}, &part);
        EXPECT_EQ(at(55, 55), Red);
        EXPECT_GE(cache.FindBySrc(newString(file("a.png"))), 0);

        std::filesystem::last_write_time(file("a.png"), {});
        const JRef<ImageExt*> changed = ImageExt::LoadImageFromFile("a.png");
        EXPECT_NE(changed->getImage(), one->getImage());
        EXPECT_EQ(ImageExt::LoadImageFromFile("a.png")->getImage(), changed->getImage());

        // Some systems count the time in steps in which two files can be written.
        ASSERT_TRUE(bitmap->writeToFileByPNG(newString("a.png")));
        std::filesystem::last_write_time(file("a.png"), {});
        EXPECT_NE(ImageExt::LoadImageFromFile("a.png")->getImage(), changed->getImage());
    }
    EXPECT_EQ(cache.FindBySrc(newString(file("a.png"))), -1);
}

TEST_F(Drawing, DownloadedPicturesAreKeptForAWhile) {
    ImageManager& cache = *ImageManager::getInstance();
    cache.createTable();
    const auto url = [](int i) { return newString("http://h/it's?" + std::to_string(i)); };
    for (int i = 0; i < 5; ++i) cache.insertDataBase(NSData("bytes"), url(i));
    cache.insertDataBase(NSData("others"), url(4));
    cache.deleteDataByCount(3);
    EXPECT_EQ(cache.getAllCacheDatas()->length(), 3);
    EXPECT_FALSE(cache.getImageDataInfo(url(1)));
    const JRef<ImageData*> last = cache.getImageDataInfo(url(4));
    ASSERT_TRUE(last);
    EXPECT_EQ(NSFileManager::readFile(last->cacheFile->str()).view(), "bytes");
    NSFileManager::removeItem(last->cacheFile->str());
    EXPECT_FALSE(cache.getImageDataInfo(url(4)));
    write("data/imagecache/stray", "");
    cache.checkFiles();
    EXPECT_FALSE(NSFileManager::fileExistsAtPath(file("data/imagecache/stray")));
    EXPECT_EQ(cache.getAllCacheDatas()->length(), 2);
    DataBase database;
    ASSERT_TRUE(database.open(newString("system.db3"), false));
    ASSERT_TRUE(database.executeUpdate("update ImgInfoCacheTab set updatetime = 1"));
    cache.deleteDataByTime(newString("3000000000"));
    EXPECT_EQ(cache.getAllCacheDatas()->length(), 2);
    cache.deleteDataByTime(newString("0"));
    EXPECT_EQ(cache.getAllCacheDatas()->length(), 0);
}

TEST_F(Drawing, PicturesShrinkToTheirBudget) {
    std::vector<uint32_t> noise(200 * 100);
    uint32_t value = 1;
    for (uint32_t& pixel : noise) pixel = 0xFF000000 | (value = value * 1664525 + 1013904223) >> 8;
    const auto image = UIImage::imageWithPixels(noise.data(), 200, 100);
    for (bool png : {true, false}) {
        const auto whole = png ? image->pngData() : image->jpegData(1);
        EXPECT_EQ(Utils::scaleImageBySize(image, png, static_cast<int>(whole.length())), image);
        const auto smaller = Utils::scaleImageBySize(image, png, static_cast<int>(whole.length()) * 99 / 100);
        ASSERT_TRUE(smaller);
        EXPECT_GT(smaller->pixelWidth(), 150);  // a little over the budget costs a little
        EXPECT_TRUE(Utils::scaleImageBySize(image, png, 3000));
    }
    EXPECT_EQ(Utils::imageZoom(image, 100, 0)->size(), (CGSize{100, 50}));
    EXPECT_EQ(Utils::imageZoom(image, 100, 100)->size(), (CGSize{200, 100}));
    EXPECT_EQ(Utils::zoomImage(new ImageExt(image), 0, 50), 100);
    EXPECT_EQ(Utils::getIcoName("DOCX")->str(), "bundle:common_doc.png");
    EXPECT_TRUE(Utils::saveImageToPath(image, "p.jpg", 0.5F));
    EXPECT_FALSE(Utils::saveImageToPath(image, "p.jpg", 0.5F));
}

}  // namespace
