/*
 * Runs the check of the layouts over everything that ships and expects no complaint, while sprites
 * are looked up in the shipped sheets.
 */
#include <gmock/gmock.h>

#include "engine/data/Files.h"
#include "engine/layout/Layouts.h"
#include "engine/widgets/Services.h"
#include "tests/Folders.h"

using namespace Engine;

// All layouts of the game, with its views and the art that ships.
TEST(ContentLayouts, HaveNoMistakes) {
    const std::string builtin = ContentFolder("builtin/");
    std::vector<std::shared_ptr<const Bundle>> sheets;
    for (const auto& file : ListFiles(builtin + "sheets")) {
        sheets.push_back(Bundle::Read(ReadFile(file).value(), file.string()));
    }
    // The function refers to the local sheets, so the former one must be back before they go. The
    // first sheet with the name wins.
    const auto others = std::exchange(Services().FindSprite, [&](const std::string& name) {
        SpritePointer found;
        for (const auto& sheet : sheets) found = found ? found : sheet->Find(name);
        return found;
    });
    EXPECT_THAT(Layouts(builtin + "layouts").Check(), testing::IsEmpty());
    Services().FindSprite = others;
}
