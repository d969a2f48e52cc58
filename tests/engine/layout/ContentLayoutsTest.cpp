#include <gmock/gmock.h>

#include "engine/data/Files.h"
#include "engine/layout/Layouts.h"
#include "engine/widgets/Services.h"

using namespace Engine;

// All layouts of the game, with its views and the art that ships.
TEST(ContentLayouts, HaveNoMistakes) {
    const std::string builtin = CONTENT_FOLDER "/builtin/";
    const std::string sheet = builtin + "sheets/interface.zip";
    const auto art = Bundle::Read(ReadFile(sheet).value(), sheet);
    const auto others = std::exchange(Services().FindSprite, [&](const std::string& name) { return art->Find(name); });
    EXPECT_THAT(Layouts(builtin + "layouts").Check(), testing::IsEmpty());
    Services().FindSprite = others;
}
