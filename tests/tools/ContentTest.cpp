/*
 * Runs the whole content build on a small source folder and checks what it writes, what it renders
 * again and which errors it reports. SetUp provides two sheets with three drawings, and each test
 * adds or breaks files before it calls Run. Since all runs of a test share the same folders, a
 * second run shows how the build deals with the results of the first. Errors are collected in the
 * Build rather than ending it, and they name the file and, for XML, the line.
 */
#include "tools/Content.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/base/Clock.h"
#include "engine/data/Archive.h"
#include "engine/device/Audio.h"
#include "engine/draw/Sprite.h"
#include "tests/TemporaryFolder.h"
#include "tools/Build.h"
#include "tools/Files.h"

using namespace Tools;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

class ContentTest : public testing::Test {
protected:
    const TemporaryFolder temporary;
    const std::filesystem::path& folder = temporary.Path;

    // "park" becomes a bundle for download and "skin" a sheet that is built in. The tests count on
    // exactly these three drawings.
    void SetUp() override {
        Write("art/sheets.xml", R"(<sheets><sheet name="park" scale="2" pixelsPerUnit="90"/>
                                   <sheet name="skin" builtin="true"/></sheets>)");
        Draw("park/tree", "green");
        Draw("park/rock", "grey");
        Draw("skin/button", "blue");
    }
    void Write(const std::string& name, const std::string& text) const { WriteOutput(folder / "source" / name, text); }
    void Draw(const std::string& name, const std::string& color) const {
        Write("art/" + name + ".svg", R"(<svg xmlns="http://www.w3.org/2000/svg" width="20" height="10">
            <rect x="5" width="10" height="10" fill=")" +
                                          color + R"("/></svg>)");
    }
    // Each call makes a new Build on the same two folders, like another start of the tool. The
    // Build is returned for its counters and errors.
    std::unique_ptr<Build> Run(const std::string& version = "") const {
        auto build = std::make_unique<Build>(folder / "source", folder / "built", version);
        BuildContent(*build);
        return build;
    }
    bool Exists(const std::string& name) const { return std::filesystem::exists(folder / "built" / name); }
};

}  // namespace

TEST_F(ContentTest, RendersOnlyWhatChanged) {
    EXPECT_EQ(Run()->RenderedDrawings, 3U);
    // Kept to show that a change in "skin" leaves the finished bundle of "park" untouched, not
    // merely its drawings.
    const auto parkTime = last_write_time(folder / "built/cdn/bundles/park_and.data");
    EXPECT_EQ(Run()->RenderedDrawings, 0U);

    Draw("skin/button", "red");
    EXPECT_EQ(Run()->RenderedDrawings, 1U);
    EXPECT_EQ(last_write_time(folder / "built/cdn/bundles/park_and.data"), parkTime);
    // No drawing has changed, but another version of the tool makes all three outdated.
    EXPECT_EQ(Run("a new tool")->RenderedDrawings, 3U);
}

TEST_F(ContentTest, RemovesWhatHasNoSourceAnyMore) {
    Run();
    EXPECT_TRUE(Exists("builtin/sheets/skin.zip"));
    // The sheet is still listed in sheets.xml. A sheet without drawings is no error, but its old
    // output has to go.
    std::filesystem::remove_all(folder / "source/art/skin");
    EXPECT_THAT(Run()->Errors, testing::IsEmpty());
    EXPECT_FALSE(Exists("builtin/sheets/skin.zip"));
}

TEST_F(ContentTest, ReportsEveryBrokenDrawingInOneLine) {
    Write("art/park/broken.svg", "<svg width='10' height='10'><path");
    Write("art/skin/empty.svg", "");
    // Both errors come from a single run, so the first broken drawing must not stop the build.
    EXPECT_THAT(Run()->Errors, ElementsAre(HasSubstr("park/broken.svg: "), HasSubstr("skin/empty.svg: ")));
}

TEST_F(ContentTest, NamesOfPicturesAreUnique) {
    Write("art/sheets.xml",
          "<sheets><sheet name='park'/><sheet name='more'/><sheet name='skin' builtin='true'/></sheets>");
    // The name "tree" is now in "park" and in the built-in sheet, which is allowed. Only a second
    // one among the sheets for download, as in "more", is an error.
    Draw("skin/tree", "green");
    EXPECT_THAT(Run()->Errors, testing::IsEmpty());
    Draw("more/tree", "green");
    EXPECT_THAT(Run()->Errors, ElementsAre(HasSubstr("more/tree.svg: the picture tree is in ")));
}

TEST_F(ContentTest, PicturesHaveFurtherNames) {
    Write("art/park/aliases.xml", R"(<aliases><alias name="stone" of="rock"/></aliases>)");
    EXPECT_THAT(Run()->Errors, testing::IsEmpty());
    EXPECT_TRUE(ReadXml(folder / "built/cdn/manifest.xml").Select("//frame[@name='stone']"));
    const Engine::Archive bundle(folder / "built/cdn/bundles/park_and.data");
    // The further name has to be in the bundle's own table as well as in the manifest.
    EXPECT_THAT(bundle.Read("table.json", 1 << 20), HasSubstr("\"name\":\"stone\""));

    // The line break puts the alias on the second line, which the message must name.
    Write("art/park/aliases.xml", "<aliases>\n<alias name='stone' of='bottom'/></aliases>");
    EXPECT_THAT(Run()->Errors, ElementsAre(HasSubstr("park/aliases.xml:2: <alias>: there is no picture \"bottom\"")));
}

TEST_F(ContentTest, ManifestListsAnimationsAndResources) {
    Write("art/rigs/cat.xml", R"(<rig fps="8"><animation name="idle" frames="1" hold="2"/>
        <animation name="play" frames="1" chance="0.25"/></rig>)");
    Write("art/park/lion.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9" data-rig="cat"
        data-variants="baby"><circle r="5"/></svg>)");
    Write("sounds/lion.xml", "<sounds><sound name='lion_sound'><voice>C4:0.1</voice></sound></sounds>");
    EXPECT_THAT(Run()->Errors, testing::IsEmpty());

    const Engine::Xml manifest = ReadXml(folder / "built/cdn/manifest.xml");
    // Splits a path at its last "/@": the part before it selects the element, the part behind it
    // is the attribute. The "[@name=" of a filter has no slash before it and so doesn't disturb.
    // Each path must contain a "/@".
    const auto attribute = [&](const std::string& path) {
        const size_t name = path.rfind("/@");
        return manifest.Select(path.substr(0, name)).Attribute(path.substr(name + 2));
    };
    EXPECT_EQ(attribute("animationSets/animationSet[@target='lion_baby']/@fps"), "8");
    // XPath counts from 1, so frame[2] is the picture with the number 1. The animation has a
    // single frame, and it is there twice because of hold="2".
    EXPECT_EQ(attribute("//animationSet[@target='lion']//animation[@name='idle']//frame[2]/@name"), "lion_idle_1");
    EXPECT_EQ(attribute("//animationSet[@target='lion']//animation[@name='idle']//transition/@target"), "play");
    EXPECT_EQ(attribute("//animationSet[@target='park.pictures']//frame[@name='tree']/@atlas"), "park");
    // The address leaves out the ending "_and.data" that the file on the disk has.
    EXPECT_EQ(attribute("resources/resource[@name='park']/@url"), "bundles/park");
    EXPECT_EQ(attribute("resources/resource[@name='lion_sound']/@preload"), "true");

    const auto bundle = Engine::Bundle::Read(ReadSource(folder / "built/cdn/bundles/park_and.data"), "park");
    EXPECT_EQ(bundle->Find("lion_idle_1")->Area, bundle->Find("lion_idle_0")->Area);  // Equal frames share their place.
}

TEST_F(ContentTest, DrawingsOfASplitFolderHaveSheetsOfTheirOwn) {
    // With split="true" each drawing gets a bundle named after itself, and none is written for the
    // folder.
    Write("art/sheets.xml", "<sheets><sheet name='park' split='true'/><sheet name='skin' builtin='true'/></sheets>");
    EXPECT_THAT(Run()->Errors, testing::IsEmpty());
    EXPECT_TRUE(Exists("cdn/bundles/tree_and.data") && Exists("cdn/bundles/rock_and.data"));
    EXPECT_FALSE(Exists("cdn/bundles/park_and.data"));
}

TEST_F(ContentTest, DefinitionsMustNameWhatExists) {
    Write("definitions/objects.xml", R"(<manifest>
<gamecomponents><gamecomponent id="still"><visualobject id="base"><element>
<image offsetX="0" offsetY="0"/></element></visualobject></gamecomponent></gamecomponents>
<gameobjects><gameobject id="tree" type="decoration"><occupation>
<rect x="0" y="0" width="2" height="2"/></occupation>
<component id="base" type="object" compref="still" skin="tree"/>
<component id="base" type="object" compref="still" skin="palm"/>
<component id="base" type="object" compref="moving" skin="tree"/>
</gameobject><gameobject id="x" type="deco"><occupation>
<rect x="0" y="0" width="wide" height="2"/></occupation></gameobject></gameobjects></manifest>)");
    // One run must find all four, in whatever order. The first component is correct and must not
    // appear.
    EXPECT_THAT(Run()->Errors, testing::UnorderedElementsAre(
                                   HasSubstr("objects.xml:7: <component>: there is no picture \"palm\""),
                                   HasSubstr("objects.xml:8: <component>: there is no component \"moving\""),
                                   HasSubstr("objects.xml:9: <gameobject>: there is no object type \"deco\""),
                                   HasSubstr("objects.xml:10: <rect>: width must be a number")));
}

TEST_F(ContentTest, LoopsAreAsLongAsTheirNotesAndWrongNotesAreNamed) {
    Write("sounds/tune.xml", R"(<sounds><sound name="tune" tempo="120" loop="true" echo="0.2 0.5">
        <voice release="0.4">C4:1 E4+G4 | -:2</voice></sound></sounds>)");
    EXPECT_THAT(Run()->Errors, testing::IsEmpty());
    const Engine::Clock clock;
    // The silent output lets the test measure the sound without playing it.
    const Engine::Audio audio(clock, Engine::Audio::Output::Silent);
    // At tempo 120 a beat lasts half a second. The note, the chord and the rest of two beats make
    // four beats, so 2 seconds. Neither the release nor the echo may lengthen a loop, or it would
    // fall out of time.
    EXPECT_EQ(audio.Stream("tune", folder / "built/builtin/sounds/tune.ogg")->Seconds(), 2);

    Write("sounds/tune.xml", "<sounds><sound name='tune'>\n<voice>H4:1</voice></sound></sounds>");
    EXPECT_THAT(Run()->Errors, ElementsAre(HasSubstr("tune.xml:2: <voice>: \"H4\" is no note")));
}
