/*
 * Checks reading, searching, editing and printing XML, and the wording of its errors. One sample
 * document serves the searches and an error test, while MessageOf turns a thrown XmlError into
 * text that can be compared.
 */
#include "engine/data/Xml.h"

#include <gmock/gmock.h>

namespace Engine {
namespace {

using testing::HasSubstr;
using testing::StartsWith;

constexpr const char* Manifest = R"(<?xml version="1.0"?>
<manifest>
    <!-- Skipped -->
    <resource name="lion" size="2.5" preload=""/>
    some text
    <group><resource name="tiger's &quot;den&quot;" size="big">a<b>b</b>c</resource></group>
    <resource name="bear" preload="True"/>
</manifest>)";

TEST(Xml, FindsElementsAndReadsThem) {
    const Xml root = Xml::Parse(Manifest, "manifest.xml");
    EXPECT_EQ(root.Name(), "manifest");
    EXPECT_EQ(root.Children().size(), 3);
    EXPECT_EQ(root.Children("resource").back().Attribute("name"), "bear");
    EXPECT_EQ(root.SelectAll("*")[1].Name(), "group");
    EXPECT_EQ(root.SelectAll(".//resource").size(), 3);
    EXPECT_FALSE(root.Select("animations"));
    EXPECT_FALSE(root.Child("animations"));

    const Xml tiger = root.Select("group/resource");
    // Text is gathered through nested elements in document order: a, then b from inside <b>, then
    // c.
    EXPECT_EQ(tiger.Text(), "abc");
    EXPECT_EQ(tiger.Line(), 6);
    // Searches the whole document, whichever element it is called on.
    EXPECT_EQ(tiger.FindInDocument("resource", "name", "lion"), root.Child("resource"));
    EXPECT_EQ(root.FindInDocument("resource", "name", "tiger's \"den\""), tiger);

    const Xml lion = root.Child("resource");
    // An attribute that is present but empty counts as present, so the fallback is used only for
    // tiger, which has none.
    EXPECT_EQ(lion.Attribute("preload", "false"), "");
    EXPECT_EQ(tiger.Attribute("preload", "false"), "false");
    EXPECT_EQ(lion.Number("size"), 2.5);
    EXPECT_EQ(lion.Whole("width", 7), 7);
    EXPECT_TRUE(root.Children("resource").back().Flag("preload"));
}

// Only XmlError is caught; any other exception leaves the function and fails the test.
std::string MessageOf(const std::function<void()>& action) {
    try {
        action();
    } catch (const XmlError& error) {
        return error.what();
    }
    return "no error";
}

TEST(Xml, ErrorsNameFileAndLine) {
    EXPECT_THAT(MessageOf([] { Xml::Parse("<a>\n<b>\n</a>", "broken.xml"); }), StartsWith("broken.xml:3: "));
    EXPECT_THAT(MessageOf([] { Xml::Parse("", "empty.xml"); }), StartsWith("empty.xml:1: "));
    // A document has a single root, so the second one is reported at its own line.
    EXPECT_THAT(MessageOf([] { Xml::Parse("<a/>\n<b/>", "two.xml"); }), StartsWith("two.xml:2: <b>"));
    EXPECT_EQ(MessageOf([] { Xml::Parse("<a/>", "other.xml", "b"); }), "other.xml:1: <a>: expected <b>");
    const Xml root = Xml::Parse(Manifest, "manifest.xml");
    EXPECT_EQ(MessageOf([&] { root.Select("group/resource").Number("size"); }),
              "manifest.xml:6: <resource>: size=\"big\" is no number");
    EXPECT_THAT(MessageOf([&] { root.Select("[["); }), HasSubstr("no XPath"));
}

TEST(Xml, EditsAndPrints) {
    Xml root = Xml::Create("config");
    Xml entry = root.AddChild("entry");
    entry.SetAttribute("id", "1");
    // Replaces the first value, as a second attribute of the same name would not be valid XML.
    entry.SetAttribute("id", "2");
    entry.SetText("a < b");
    EXPECT_EQ(entry.Markup(), "<entry id=\"2\">a &lt; b</entry>");
    // Called on the child, it still prints from the root, with the given line ending also after
    // the last line.
    EXPECT_EQ(entry.DocumentText("\r\n"), "<config>\r\n  <entry id=\"2\">a &lt; b</entry>\r\n</config>\r\n");
}

enum class Diet { Grass = 1, Meat = 2 };
ENUM_NAMES(Diet, Grass, Meat)

TEST(Xml, KnowsEnumerations) {
    Xml lion = Xml::Create("lion");
    // The attribute does not exist yet, so the fallback is returned.
    EXPECT_EQ(lion.Member("diet", Diet::Grass), Diet::Grass);
    // An enum value is written as its number, 2, while reading takes the number as well as the
    // name.
    lion.SetAttribute("diet", Diet::Meat);
    lion.SetAttribute("weight", 190.5F);
    EXPECT_EQ(lion.Markup(), "<lion diet=\"2\" weight=\"190.5\"/>");
    EXPECT_EQ(lion.Member<Diet>("diet"), Diet::Meat);
    lion.SetAttribute("diet", "Grass");
    EXPECT_EQ(lion.Member<Diet>("diet"), Diet::Grass);
    // Names must match in case here, and a wrong one throws.
    lion.SetAttribute("diet", "grass");
    EXPECT_THROW(lion.Member<Diet>("diet"), XmlError);
}

}  // namespace
}  // namespace Engine
