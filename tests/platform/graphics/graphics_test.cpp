#include <gtest/gtest.h>
#include <zlib.h>

#include <ctime>
#include <filesystem>
#include <fstream>

#include "platform/device/NSFileManager.h"
#include "platform/graphics/CGContext.h"
#include "platform/graphics/ShownImage.h"
#include "platform/graphics/UIImage.h"
#include "platform/media/PictureFile.h"

namespace {

/// Every character 10 wide, every line 20 high.
struct TestFont : testing::Test {
    TestFont() { UIFont::useTestFont(true); }
    ~TestFont() override { UIFont::useTestFont(false); }
};

TEST_F(TestFont, BlocksBreakWhereReadersExpectIt) {
    const struct {
        const char* text;
        CGSize room;
        UILineBreakMode mode;
        int lines;
        CGSize size;
    } cases[] = {
        {"one two three", {80, 1000}, UILineBreakModeWordWrap, 0, {70, 40}},
        {"one two three", {90, 1000}, UILineBreakModeCharacterWrap, 0, {90, 40}},
        {"one two three", {80, 1000}, UILineBreakModeClip, 0, {130, 20}},
        {"one two three", {80, 1000}, UILineBreakModeTailTruncation, 1, {80, 20}},
        {"one two three", {35, 39}, UILineBreakModeWordWrap, 0, {30, 20}},
        {"unbreakable", {40, 1000}, UILineBreakModeWordWrap, 0, {40, 60}},
        {"中文，句子。", {20, 1000}, UILineBreakModeWordWrap, 0, {20, 80}},  // no line begins with a comma
        {"🇩🇪🇫🇷", {10, 1000}, UILineBreakModeCharacterWrap, 0, {10, 40}},     // a flag isn't cut
        {"a\n\nb", {100, 1000}, UILineBreakModeWordWrap, 0, {10, 60}},
        {"", {100, 1000}, UILineBreakModeWordWrap, 0, {0, 0}},
    };
    for (const auto& c : cases) {
        const CGSize size = sizeWithFont(c.text, UIFont::systemFontOfSize(14), c.room, c.mode, c.lines);
        EXPECT_EQ(std::pair(size.width, size.height), std::pair(c.size.width, c.size.height)) << c.text;
    }
}

TEST(Font, RealLettersAreMeasuredInWholePoints) {
    const UIFont font = UIFont::systemFontOfSize(14);
    EXPECT_EQ(font.widthOfCharacter(U'中'), 14);
    EXPECT_LT(font.widthOfCharacter('i'), font.widthOfCharacter('W'));
    EXPECT_EQ(font.widthOfText("Wi中"),
              font.widthOfCharacter('W') + font.widthOfCharacter('i') + font.widthOfCharacter(U'中'));
    // Several characters that the font draws as one.
    for (const char* picture : {"1️⃣", "❤️‍🔥", "🇩🇪", "👍🏽"})
        EXPECT_EQ(font.widthOfText(picture), font.widthOfText("👍")) << picture;
    EXPECT_EQ(font.widthOfText("Main St 5\n12345 Berlin"), font.widthOfText("Main St 5 12345 Berlin"));
    // From a file's name in GBK: read as UTF-8 these bytes are a number beyond all characters.
    EXPECT_EQ(font.widthOfText("\xF7\xB1\xA8\xB8"), font.widthOfText("\uFFFD"));
    EXPECT_GT(UIFont::boldSystemFontOfSize(14).widthOfText("width"), font.widthOfText("width"));
    EXPECT_GT(UIFont::fontWithName("Helvetica-BoldOblique", 14).widthOfText("width"),
              font.widthOfText("width"));
}

TEST(Drawing, LettersFindTheirPlacesInALine) {
    // Where the ink of a row begins.
    const auto left = [](const char* text, int row) {
        CGBitmapContext context({200, 60});
        context.drawText(text, CGPoint{0, 0}, UIFont::systemFontOfSize(40));
        const auto drawn = context.makeImage();
        int x = 0;
        while (x < 200 && !drawn->pixelAt(x, row)) ++x;
        return x;
    };
    // Hebrew is read from the right, and only the first of these letters reaches the foot of the line.
    EXPECT_GT(left("שייי", 33), 20);
    EXPECT_LT(left("שייי", 33), 100);
    // An accent that follows its letter stands on it.
    EXPECT_EQ(left("e", 10), 200);
    EXPECT_LT(left("e\u0301", 10), 30);
}

TEST(Drawing, TheSameWordLooksTheSameHoweverItIsWritten) {
    const UIFont font = UIFont::systemFontOfSize(30);
    const auto picture = [&font](const char* text) {
        CGBitmapContext context({200, 60});
        context.drawText(text, CGPoint{0, 0}, font);
        const auto drawn = context.makeImage();
        std::vector<uint32_t> pixels;
        for (int x = 0; x < 200; ++x)
            for (int y = 0; y < 60; ++y) pixels.push_back(drawn->pixelAt(x, y));
        return pixels;
    };
    const std::pair<const char*, const char*> words[] = {
        {"Vor\u00ADrat", "Vorrat"},    // may be divided there
        {"\u1112\u1161\u11AB", "한"},  // Macs write the names of files so
        {"か\u3099", "が"},
        {"e\u0301", "é"},
    };
    for (const auto& [written, usual] : words) {
        EXPECT_EQ(font.widthOfText(written), font.widthOfText(usual)) << usual;
        EXPECT_TRUE(picture(written) == picture(usual)) << usual;
    }
}

TEST(Drawing, LettersThatJoinStandInTheMiddleAndAtTheRight) {
    // Measured one by one the letters are half as wide again, and wider than the second room.
    for (const int room : {300, 100})
        for (const UITextAlignment alignment : {UITextAlignmentCenter, UITextAlignmentRight}) {
            CGBitmapContext context({300, 60});
            context.drawText("العربية", {0, 0, CGFloat(room), 60}, UIFont::systemFontOfSize(30),
                             UILineBreakModeClip, alignment, 1);
            const auto drawn = context.makeImage();
            int first = 300, last = 0;
            for (int x = 0; x < 300; ++x)
                for (int y = 0; y < 60; ++y)
                    if (drawn->pixelAt(x, y)) first = std::min(first, x), last = x;
            EXPECT_GT(last - first, 70);
            const int left = alignment == UITextAlignmentCenter ? first : 0;
            EXPECT_NEAR(room - last, left, 6) << room;
        }
}

TEST(Drawing, ThinLinesAreEquallyThickWhereverTheyLie) {
    for (const auto& [zoom, pixels] : {std::pair(0.5, 1), {0.6, 1}, {0.75, 1}, {1.25, 1}, {1.5, 1}, {2.0, 2}})
        for (int at = 4; at < 9; ++at) {
            CGBitmapContext context({40, 40});
            context.scale(zoom, zoom);
            context.fillRect({CGFloat(at), 0, 1, 80});
            context.fillRect({0, CGFloat(at), 80, 1});
            const auto drawn = context.makeImage();
            int wide = 0, high = 0;
            for (int i = 0; i < 40; ++i)
                wide += drawn->pixelAt(i, 35) != 0, high += drawn->pixelAt(35, i) != 0;
            EXPECT_EQ(std::pair(wide, high), std::pair(pixels, pixels)) << "at " << at << ", zoom " << zoom;
        }
}

TEST(Drawing, TheLinesOfAFrameMeet) {
    for (const CGFloat zoom : {0.75, 1.0, 1.5})
        for (int at = 1; at < 5; ++at) {
            CGBitmapContext context({20, 20});
            context.scale(zoom, zoom);
            context.strokeRect({CGFloat(at), CGFloat(at), 6, 6});
            const auto drawn = context.makeImage();
            int first = 0, last = 19;  // pixels of the diagonal
            while (first < last && !drawn->pixelAt(first, first)) ++first;
            while (first < last && !drawn->pixelAt(last, last)) --last;
            for (int i = first; i <= last; ++i)
                EXPECT_TRUE(drawn->pixelAt(first, i) && drawn->pixelAt(last, i) && drawn->pixelAt(i, first) &&
                            drawn->pixelAt(i, last))
                    << "at " << at << ", zoom " << zoom;
            EXPECT_EQ(drawn->pixelAt(first + 1, first + 1), 0u) << "at " << at << ", zoom " << zoom;
        }
}

TEST(Drawing, RoundCornersLeaveAPicturesOtherPixelsAsTheyAre) {
    std::vector<uint32_t> pixels(30 * 20, 0xFF00FF00);
    std::fill_n(pixels.begin(), 30, 0xFFFF0000);
    for (size_t y = 0; y < 20; ++y) pixels[30 * y] = 0xFFFF0000;
    const auto picture = UIImage::imageWithPixels(pixels.data(), 30, 20);
    for (const CGFloat zoom : {0.75, 1.0, 1.25, 1.5, 2.0})
        for (int at = 1; at < 9; ++at) {
            const CGRect place(at, at, 29, 21);
            const auto draw = [&](CGFloat radius) {
                CGBitmapContext context({80, 80});
                context.scale(zoom, zoom);
                if (radius > 0) context.clipToPath(CGPath::withRoundedRect(place, radius));
                context.drawImage(*picture, place);
                return context.makeImage();
            };
            const auto plain = draw(0), rounded = draw(4);
            const int row = int((at + 10) * zoom), column = int((at + 15) * zoom);
            for (int i = 0; i < 80; ++i)
                for (const auto& [x, y] : {std::pair(i, row), {column, i}}) {
                    const uint32_t is = rounded->pixelAt(x, y), was = plain->pixelAt(x, y);
                    // An edge within a pixel lets the ground through, but brings no other colour.
                    const int red = int(is >> 16 & 0xFF) - int(was >> 16 & 0xFF);
                    EXPECT_TRUE((is != 0) == (was != 0) && std::abs(red) < 4)
                        << std::hex << is << " for " << was << std::dec << " at " << x << ", " << y
                        << ", place " << at << ", zoom " << zoom;
                }
        }
}

TEST(Drawing, APartOfARoundShapeHasSmoothEdgesAndEndsOnWholePixels) {
    CGBitmapContext context({40, 40});
    context.clipToPath(CGPath::withRoundedRect({0, 0, 40, 40}, 20));
    context.fillRect({20, 0, 20, 40});
    const auto drawn = context.makeImage();
    int smooth = 0;
    for (int y = 0; y < 40; ++y) {
        EXPECT_EQ(drawn->pixelAt(19, y), 0u);
        for (int x = 20; x < 40; ++x)
            smooth += drawn->pixelAt(x, y) >> 24 > 0 && drawn->pixelAt(x, y) >> 24 < 255;
    }
    EXPECT_GT(smooth, 20);
    EXPECT_EQ(drawn->pixelAt(20, 20), 0xFF000000);
}

TEST(Image, NinePatchesKeepTheirCorners) {
    // A white square with a red border one pixel wide.
    std::vector<uint32_t> pixels(5 * 5, 0xFFFF0000);
    for (int y = 1; y < 4; ++y) std::fill_n(pixels.begin() + 5 * y + 1, 3, 0xFFFFFFFF);
    const auto plain = UIImage::imageWithPixels(pixels.data(), 5, 5);
    const auto patch = plain->resizableImageWithCapInsets({1, 1, 1, 1});
    CGBitmapContext context({40, 30});
    patch->drawInRect(context, {0, 0, 40, 30});
    const auto drawn = context.makeImage();
    EXPECT_EQ(drawn->pixelAt(0, 15), 0xFFFF0000);
    EXPECT_EQ(drawn->pixelAt(1, 15), 0xFFFFFFFF);
    EXPECT_EQ(drawn->pixelAt(39, 29), 0xFFFF0000);
    EXPECT_EQ(drawn->pixelAt(38, 28), 0xFFFFFFFF);
}

TEST(Image, PicturesSurviveAndMask) {
    const uint32_t pixels[] = {0xFFFF0000, 0x800000FF};
    const auto image = UIImage::imageWithPixels(pixels, 2, 1);
    EXPECT_EQ(image->pixelAt(0, 0), 0xFFFF0000);
    const auto again = UIImage::imageWithData(image->pngData());
    EXPECT_EQ(again->pixelAt(1, 0), 0x800000FF);
    EXPECT_FALSE(UIImage::imageWithData(NSData("no picture")));

    CGBitmapContext context({2, 1});
    const uint32_t grey[] = {0xFFFFFFFF, 0xFF000000}, red[] = {0xFFFF0000, 0xFFFF0000};
    context.drawImage(*UIImage::imageWithPixels(red, 2, 1), {0, 0, 2, 1},
                      *UIImage::imageWithPixels(grey, 2, 1));
    EXPECT_EQ(context.makeImage()->pixelAt(0, 0), 0xFFFF0000);
    EXPECT_EQ(context.makeImage()->pixelAt(1, 0), 0U);
}

TEST(Image, NoSmallFileTakesSecondsAndNoPictureIsRefused) {
    const auto number = [](size_t value) {
        return std::string{char(value >> 24), char(value >> 16), char(value >> 8), char(value)};
    };
    const auto times = [](int count, const std::string& text) {
        std::string all;
        for (int i = 0; i < count; ++i) all += text;
        return all;
    };

    const auto segment = [&](char kind, const std::string& content) {
        return std::string{'\xFF', kind} + number(content.size() + 2).substr(2) + content;
    };
    const auto jpeg = [&](const std::string& notes, int width, int height, int scans) {
        const std::string size = number(height).substr(2) + number(width).substr(2);
        return "\xFF\xD8" + notes + segment('\xDB', '\0' + std::string(64, 1)) +
               segment('\xC2', '\x8' + size + std::string{1, 1, 0x11, 0}) +
               segment('\xC4', '\0' + std::string(1, 1) + std::string(16, 0)) +
               times(scans, segment('\xDA', {1, 1, 0, 0, 0, 0})) + "\xFF\xD9";
    };
    const std::string comment = segment('\xFE', ""), profile = segment('\xE2', std::string(60'000, 'p'));

    const auto text = [&](uLong length) {
        std::string packed(compressBound(length), '\0');
        uLong size = packed.size();
        compress(reinterpret_cast<Bytef*>(packed.data()), &size,
                 reinterpret_cast<const Bytef*>(std::string(length, 'A').data()), length);
        const std::string chunk = "zTXta" + std::string(2, '\0') + packed.substr(0, size);
        return number(chunk.size() - 4) + chunk +
               number(crc32(0, reinterpret_cast<const Bytef*>(chunk.data()), uInt(chunk.size())));
    };
    const auto png = [&](const std::string& texts) {
        std::string file(UIImage::imageWithColor(UIColor::redColor(), {30, 20})->pngData().view());
        return file.insert(8 + 25, texts);
    };
    const auto icon = [&](char kind, const std::string& picture) {
        return std::string{0, 0, kind, 0, 0, 1, 0, 0, 0, 0, 1, 0, 32, 0, 0, 0, 1, 0, 22, 0, 0, 0} + picture;
    };
    const auto scan = [&](size_t width, size_t height) {
        std::string file = "MM" + std::string{0, 42} + number(8 + width * height);
        file += std::string(width * height, '\x80') + std::string{0, 9};
        const std::pair<size_t, size_t> facts[] = {{256, width}, {257, height}, {258, 8},
                                                   {259, 1},     {262, 1},      {273, 8},
                                                   {277, 1},     {278, height}, {279, width * height}};
        for (const auto& [name, value] : facts) file += number(name << 16 | 4) + number(1) + number(value);
        return file + number(0);
    };
    const std::string texts = times(40, text(7'900'000));

    const struct {
        const char* name;
        std::string file;
        int width, height;
    } cases[] = {
        {"comments", jpeg(times(100'000, comment), 300, 200, 1), 300, 200},
        {"scans", jpeg("", 2000, 2000, 20'000), 2000, 2000},
        {"a profile and a film", jpeg(times(8, profile), 300, 200, 10) + times(100, "\xFF\xDA film"), 300,
         200},
        {"finer and finer", jpeg("", 20'000, 10'000, 10), 20'000, 10'000},
        {"texts", png(texts), 30, 20},
        {"texts in an icon", icon(1, png(texts)), 30, 20},
        {"texts in a pointer", icon(2, png(texts)), 30, 20},
        {"a small picture on a large canvas",
         std::string("GIF89a\x88\x13\x88\x13\x80\0\0\xFF\0\0\0\0\xFF,\0\0\0\0\1\0\1\0\0\2\2D\1\0;", 35),
         5'000, 5'000},
        {"a bitmap from top to bottom",
         "BM" + std::string{62, 0, 0, 0, 0, 0, 0,  0,  54, 0,  0, 0, 40, 0,
                            0,  0, 1, 0, 0, 0, -2, -1, -1, -1, 1, 0, 24} +
             std::string(33, 0),
         1, 2},
        {"a scan that tells its size at its end", scan(5'000, 4'000), 5'000, 4'000},
        {"a WebP",
         std::string("RIFF\x1C\0\0\0WEBPVP8L\x0F\0\0\0/\2@\0\0\7\x10\xFD\x8F\xFE\7\"\xA2\xFF\1\0", 36), 3, 2},
    };
    for (const auto& [name, file, width, height] : cases) {
        const std::clock_t start = std::clock();
        const auto image = ShownImage::ofData(NSData(file));
        ASSERT_TRUE(image) << name;
        EXPECT_EQ(image->size(), CGSize(width, height)) << name;
        EXPECT_TRUE(image->imageByScalingToSize({10, 10})) << name;
        EXPECT_LT(double(std::clock() - start) / CLOCKS_PER_SEC, 2) << name;
    }
    EXPECT_FALSE(ShownImage::ofData(NSData(std::string("\0\0\1\1\0", 5)))) << "a picture of old telephones";
}

TEST(Image, ASmallerScanIsGreyAndATransparentPicturesEdgeKeepsItsColour) {
    constexpr unsigned White = 0xFFFFFFFF, Clear = 0;
    const uint32_t logo[] = {White, Clear, White, Clear, White, Clear, White, Clear,
                             White, Clear, White, Clear, White, Clear, White, Clear};
    const struct {
        std::string file;
        int alpha, grey;
    } cases[] = {{"P1 8 2  0 1 0 1 0 1 0 1  0 1 0 1 0 1 0 1", 0xFF, 0x80},
                 {std::string(UIImage::imageWithPixels(logo, 8, 2)->pngData().view()), 0x80, 0xFF}};
    for (const auto& [file, alpha, grey] : cases) {
        const std::string path = NSFileManager::temporaryFolder() + "/picture";
        std::ofstream(path) << file;
        const auto small = PictureFile::read(path, {4, 1});
        std::filesystem::remove(path);
        ASSERT_TRUE(small);
        EXPECT_EQ(small->size(), (CGSize{4, 1}));
        for (int x = 0; x < 4; ++x) {
            EXPECT_NEAR(small->pixelAt(x, 0) & 0xFF, grey, 8) << x;
            EXPECT_NEAR(small->pixelAt(x, 0) >> 24, alpha, 8) << x;
        }
    }
}

}  // namespace
