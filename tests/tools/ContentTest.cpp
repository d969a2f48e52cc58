#include "tools/Content.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/draw/Sprite.h"
#include "tools/Build.h"
#include "tools/Files.h"

using namespace Tools;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

class ContentTest : public testing::Test {
protected:
    const std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / "content-test";

    void SetUp() override {
        std::filesystem::remove_all(folder);
        Write("art/sheets.xml", R"(<sheets><sheet name="park" scale="2" pixelsPerUnit="90"/>
                                   <sheet name="skin" builtin="true"/></sheets>)");
        Draw("park/tree", "green");
        Draw("park/rock", "grey");
        Draw("skin/button", "blue");
    }
    void Write(const std::string& name, const std::string& text) const { WriteFile(folder / "source" / name, text); }
    void Draw(const std::string& name, const std::string& color) const {
        Write("art/" + name + ".svg", R"(<svg xmlns="http://www.w3.org/2000/svg" width="20" height="10">
            <rect x="5" width="10" height="10" fill=")" +
                                          color + R"("/></svg>)");
    }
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
    const auto parkTime = last_write_time(folder / "built/cdn/bundles/park_and.data");
    EXPECT_EQ(Run()->RenderedDrawings, 0U);

    Draw("skin/button", "red");
    EXPECT_EQ(Run()->RenderedDrawings, 1U);
    EXPECT_EQ(last_write_time(folder / "built/cdn/bundles/park_and.data"), parkTime);
    EXPECT_EQ(Run("a new tool")->RenderedDrawings, 3U);
}

TEST_F(ContentTest, RemovesWhatHasNoSourceAnyMore) {
    Run();
    EXPECT_TRUE(Exists("builtin/sheets/skin.zip"));
    std::filesystem::remove_all(folder / "source/art/skin");
    EXPECT_THAT(Run()->Errors, testing::IsEmpty());
    EXPECT_FALSE(Exists("builtin/sheets/skin.zip"));
}

TEST_F(ContentTest, ReportsEveryBrokenDrawingInOneLine) {
    Write("art/park/broken.svg", "<svg width='10' height='10'><path");
    Write("art/skin/empty.svg", "");
    EXPECT_THAT(Run()->Errors, ElementsAre(HasSubstr("park/broken.svg: "), HasSubstr("skin/empty.svg: ")));
}

TEST_F(ContentTest, AliasesMustNameOnePicture) {
    Write("art/skin/aliases.xml", R"(<aliases><alias name="knob" of="button"/></aliases>)");
    EXPECT_THAT(Run()->Errors, testing::IsEmpty());
    Write("art/skin/aliases.xml", R"(<aliases><alias name="knob" of="lever"/></aliases>)");
    EXPECT_THAT(Run()->Errors, ElementsAre(HasSubstr("knob names the missing picture lever")));
}
