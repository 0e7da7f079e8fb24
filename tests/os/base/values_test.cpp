#include <gtest/gtest.h>

#include "os/base/ByteBuffer.h"
#include "os/base/ByteStream.h"
#include "os/base/HashMap.h"
#include "os/base/Integer.h"
#include "os/base/LinkerHashMap.h"
#include "os/base/String.h"
#include "os/base/StringBuffer.h"
#include "os/graphics/Geometry.h"

TEST(String, cutsAndFinds) {
    const JRef<String*> hello = newString("hello");
    const std::pair<JRef<String*>, const char*> cuts[] = {
        {hello->substring(2, -1), "llo"}, {hello->substring(5, 5), ""},
        {hello->substring(1, 9), ""},     {hello->substring(-1, 2), ""},
        {hello->substr(1, 3), "ell"},     {hello->substr(3, 3), ""},
        {hello->substr(0, -1), ""},       {newString("a中b")->subNSStr(1, 2), "中b"}};
    for (const auto& [cut, expected] : cuts) EXPECT_EQ(cut->str(), expected);
    const String text("aXbXab");
    EXPECT_EQ(text.indexOf("", 0), text.length());
    EXPECT_EQ(text.indexOf("b", 3), 5);
    EXPECT_EQ(text.indexOf('b', 6), -1);
    EXPECT_EQ(text.lastIndexOf("X"), 3);
    EXPECT_EQ(text.lastIndexOflgnorecase(String("x")), 1);
    EXPECT_TRUE(text.startsWith("") && text.endsWith("ab") && !text.startsWith("ab"));
    EXPECT_TRUE(text.equalsIgnoreCase("AxBxAB"));
    EXPECT_EQ(newString("aé")->toUpperCase()->str(), "Aé");
    EXPECT_EQ(newString(" \u3000a b \n")->trim()->str(), "a b");
    const JRef<String*> empty = new String();
    EXPECT_EQ(empty->trim(), empty);
}

// Comparisons stop at a zero byte; length and hash don't.
TEST(String, mayHoldZeroBytes) {
    String text("a\0b", 0, 3);
    EXPECT_EQ(text.length(), 3);
    EXPECT_EQ(text.hashCode(), 'a' + 'b');
    EXPECT_TRUE(text.equals("a"));
}

TEST(String, readsNumbers) {
    const std::tuple<const char*, int, float> cases[] = {
        {"12.5", 12, 12.5f}, {"1.2.3", 1, 1.2f}, {"5.", 7, 5}, {".5", 7, 0.5f},
        {"-5", 7, 7},        {"", 7, 7},         {"1e3", 7, 7}};
    for (const auto& [text, whole, real] : cases) {
        EXPECT_EQ(String(text).parseToInt(7), whole) << text;
        EXPECT_FLOAT_EQ(String(text).parseToFloat(7), real) << text;
    }
    const std::pair<const char*, int> integers[] = {{"0", 0},        {"000000", 0}, {"00", NoInteger},
                                                    {"12abc", 12},   {" 7", 7},     {"abc", NoInteger},
                                                    {"", NoInteger}, {"-3", -3}};
    for (const auto& [text, value] : integers) EXPECT_EQ(Integer::parseInt(text), value) << text;
    EXPECT_EQ(Integer::parseInt("ff", 16), 255);
}

TEST(ByteStream, growsAndChanges) {
    ByteStream stream("abc");
    EXPECT_EQ(stream.capacity(), 19);
    stream.append("0123456789012345");
    EXPECT_EQ(stream.capacity(), 38);
    stream = "ab";
    stream.append(stream).append(5.0).append(12.345).append(-1).append('!').append('\0');
    EXPECT_STREQ(stream.c_str(), "abab5.012.3-1!");
    const int before = stream.hashCode();
    stream.append("a");
    EXPECT_EQ(stream.hashCode(), before + 'a');
    stream = "é";
    EXPECT_EQ(stream.getJunicharLen(), 1);
    stream = "\xff";
    EXPECT_EQ(stream.GetNSString(), "");
    const std::tuple<const char*, const char*, const char*, const char*> replacements[] = {
        {"aaa", "aa", "b", "ba"}, {"banana", "a", nullptr, "bnn"}, {"abc", "", "x", "abc"}};
    for (const auto& [text, find, with, expected] : replacements) {
        ByteStream replaced(text);
        replaced.memReplace(find, with);
        EXPECT_STREQ(replaced.c_str(), expected);
    }
    ByteStream blanks("\va");
    blanks.appendzero(1).append(" ").trim();
    EXPECT_STREQ(blanks.c_str(), "\va");
    EXPECT_EQ(blanks.getLength(), 2);
    EXPECT_EQ(ByteStream("abcabc").lastIndexOf("abc"), 3);
    EXPECT_EQ(ByteStream("abc").lastIndexOf(""), 3);
    EXPECT_STREQ(ByteStream("hello").subByteStream(2, 10)->c_str(), "llo");
    EXPECT_EQ(ByteStream("abc").compareTo("abc"), 1);
}

TEST(ByteStream, isRewrittenInPlace) {
    ByteStream stream("Ab"), other("other");
    const std::string longText(5000, 'X');
    stream.appendFormat("%s-%d", longText.c_str(), 7).makeLower();
    EXPECT_EQ(stream.getLength(), 5004);
    EXPECT_TRUE(stream.startsWith("abx") && stream.endsWith("x-7"));
    EXPECT_EQ(stream.subByteStream(stream.indexOf('-'))->parseToInt(9), -7);
    stream.swap(other);
    EXPECT_STREQ(stream.c_str(), "other");
    EXPECT_EQ(other.lastIndexOf('x'), 5001);
    stream = stream.c_str() + 2;  // a part of its own content
    EXPECT_STREQ(stream.c_str(), "her");
}

TEST(StringBuffer, keepsBytesBehindAShorterLength) {
    StringBuffer buffer;
    buffer.append("hello").setLength(2);
    EXPECT_STREQ(buffer.getBuf(), "hello");
    EXPECT_EQ(buffer.toString()->str(), "he");
    buffer.clear();
    buffer.append("ab").append(true).append(7);
    EXPECT_STREQ(buffer.getBuf(), "abtrue7");
    buffer.replace("true", nullptr);
    EXPECT_TRUE(buffer.equals("ab7"));
    EXPECT_EQ(ByteBuffer("0042", 4).ParseToInt(5), 42);
    EXPECT_EQ(ByteBuffer("-42", 3).ParseToInt(5), 5);
}

TEST(ArrayList, holdsWhatItIsGiven) {
    ArrayList list;
    for (const char* text : {"a", "b", "a"}) list.addElement(newString(text));
    EXPECT_EQ(list.indexOf(newString("a")), 0);
    EXPECT_EQ(list.lastIndexOf(newString("a")), 2);
    EXPECT_EQ(list.insert(nullptr, 1), 4);
    EXPECT_EQ(list.indexOf(nullptr), 1);
    EXPECT_EQ(list.toString()->str(), "a,,b,a");
    EXPECT_TRUE(list.remove(newString("a")));
    EXPECT_FALSE(list.remove(newString("x")));
    list.setSize(5);
    EXPECT_EQ(list.toString()->str(), ",b,a,,");
    EXPECT_FALSE(list.elementAt(5));
    EXPECT_FALSE(list.elementAt(-1));
}

// Pages and servers read texts made in this order.
TEST(HashMap, keepsItsOrder) {
    HashMap map;
    // "ad" and "bc" share a bucket, in which the newest comes first.
    for (const char* key : {"z", "ad", "bc", "a"}) map.put(key, key);
    EXPECT_EQ(map.toString()->str(), "bc,ad,a,z");
    map.put("ad", "new");
    EXPECT_EQ(map.size(), 4);
    for (int i = 0; i < 28; ++i)
        map.put(new Integer(i), newString("."));  // from 32 entries on there are 128 buckets
    const JRef<HashMap*> copy = map.clone();
    EXPECT_EQ(copy->size(), 32);
    map.beginInterate();
    std::string texts;
    for (int i = 0; i < map.size(); ++i) {
        if (map.keyAt(i)->getClass() == ClassIdString) texts += jrefCast<String*>(map.keyAt(i))->str() + " ";
    }
    map.endInterate();
    EXPECT_EQ(texts, "ad bc a z ");
    EXPECT_EQ(jrefCast<String*>(map.remove(newString("ad")))->str(), "new");
    EXPECT_FALSE(map.get("ad"));
    EXPECT_FALSE(map.containsKey(JRef<ByteStream*>(new ByteStream("z"))));  // equal text, other class
    EXPECT_TRUE(map.containsKey(new Integer(27)));
}

TEST(HashMap, keepsItsLinesWhileItChanges) {
    HashMap map;
    const auto joined = [](const HashMap::Line& line) {
        ArrayList texts;
        for (Object* text : line.elements) texts.addElement(text);
        return texts.toString()->str();
    };
    for (int i = 0; i < 900; ++i) {
        const std::string key = "k" + std::to_string(i * 7919 % 211), before = joined(map.valueLine());
        const uint64_t state = map.valueLine().state;
        if (i % 5 < 3)
            map.put(newString(key), newString(key + "=" + std::to_string(i / 300)));
        else
            map.remove(newString(key));
        const std::string values = joined(map.valueLine());
        ASSERT_EQ(values, map.toString()->str()) << i;
        ASSERT_TRUE(values == before || map.valueLine().state != state) << i;
        for (size_t at = 0; at < map.keyLine().elements.size(); ++at)
            ASSERT_EQ(map.get(map.keyLine().elements[at]).get(), map.valueLine().elements[at]) << i;
    }
    map.clear();
    EXPECT_TRUE(map.keyLine().elements.empty());
}

TEST(LinkerHashMap, keepsRepeatedNames) {
    LinkerHashMap map;
    map.put("a", "1");
    map.put("b", -12);
    map.put("a", "3");
    map.put("", "lost");
    ASSERT_EQ(map.size(), 3);
    EXPECT_STREQ(map.get("a")->c_str(), "1");
    EXPECT_STREQ(map.valueAt(1)->c_str(), "-12");
    map.remove(0);
    EXPECT_STREQ(map.get("a")->c_str(), "3");
    EXPECT_EQ(map.getKeyByValue("a"), 1);
    EXPECT_FALSE(map.get("x"));
    EXPECT_FALSE(map.valueAt(2));
}

TEST(RectExt, countsItsFarEdgesAsInside) {
    RectExt rect(CGRect(-0.5, 1.9, 10.7, 3.2));
    EXPECT_EQ(rect, RectExt(0, 1, 10, 3));
    EXPECT_TRUE(rect.contains(10, 4));
    EXPECT_FALSE(rect.contains(11, 4));
    rect.intersect({0, 0, 10, 10}, {10, 0, 5, 5});
    EXPECT_EQ(rect, RectExt());
    EXPECT_EQ(RectExt(0, 0, 10, 10).getCenterRect(5, 15), RectExt(2, -2, 5, 15));
}
