/*
 * Covers the way from an edited picture definition back to its XML, and the preview of a card.
 * SaveComponent runs on files in a temporary folder, where its return value and the exact markup
 * show what it rewrites. The played park then goes through the interface: open an entity, tap to
 * move its picture, tap to save, and compare the file with the repository. The preview is given
 * card ids and watched until its image has sprites.
 */
#include "engine/app/Application.h"
#include "engine/data/Files.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Interface.h"
#include "park/definitions/ObjectDefinition.h"
#include "park/model/ParkObjectDataProvider.h"
#include "park/view/DefinitionSource.h"
#include "park/view/GameEntityEditorComponent.h"
#include "park/view/GameEntityPreview.h"
#include "park/view/ParkView.h"
#include "park/view/VisualElementComponent.h"
#include "tests/TemporaryFolder.h"
#include "tests/park/PlayedPark.h"

namespace Verantis::Pavilo {
namespace {

using Engine::ReadFile;
using Engine::WriteFile;
using Engine::Xml;

TEST(DefinitionSourceTest, PicturesGoWhereTheirIdsStand) {
    const TemporaryFolder folder;
    // The file that does not parse and the one without the component have to be passed over. The
    // match lies one folder deeper, so the search must go into subfolders.
    WriteFile(folder.Path / "broken.xml", "<manifest>");
    WriteFile(folder.Path / "other.xml", "<manifest><gamecomponents/></manifest>");
    WriteFile(folder.Path / "below/stalls.xml", R"(<manifest><!-- Stalls --><gamecomponents>
        <GameComponent id="stall">
            <visualobject id="gone"><element><image offsetX="9" offsetY="9" zOffset="-2"/></element></visualobject>
            <visualobject id="roof"><element><image scale="2" suffix="red" offsetX="1" offsetY="2"/></element></visualobject>
            <visualobject id="sign"><element><image offsetX="1" offsetY="2"/></element><element/></visualobject>
            <visualobject id="left over"/>
        </GameComponent>
        <gamecomponent id="other"/></gamecomponents></manifest>)");

    const VisualElementDefinition plain{.Place = {1, -2}, .Type = "image", .OffsetX = 3, .OffsetY = -4};
    VisualElementDefinition moving = plain;
    moving.Type = "movieclip";
    moving.Scale = 0.5F;
    const GameObjectComponentDefinition stall{
        "stall", "", {{"sign", {moving}}, {"new", {plain}}, {"roof", {plain}}}, {}, {}};
    EXPECT_EQ(SaveComponent(stall, folder.Path), 1);

    const std::string text = ReadFile(folder.Path / "below/stalls.xml").value();
    EXPECT_NE(text.find("<!-- Stalls -->"), std::string::npos);
    const Xml saved = Xml::Parse(text);
    EXPECT_TRUE(saved.Select("//gamecomponent[@id='other']"));
    // The new id takes over the element of the vanished one, which is why its zOffset of -2
    // survives while both offsets change from 9. Roof and sign keep their order from the file, not
    // the one of the definition. Scale and suffix of the roof go because the definition does not
    // set them, and the surplus element and object are dropped.
    EXPECT_EQ(
        saved.Select("//GameComponent").Markup(),
        R"(<GameComponent id="stall">)"
        R"(<visualobject id="new"><element cellX="1" cellY="-2"><image offsetX="3" offsetY="-4" zOffset="-2"/></element></visualobject>)"
        R"(<visualobject id="roof"><element cellX="1" cellY="-2"><image offsetX="3" offsetY="-4"/></element></visualobject>)"
        R"(<visualobject id="sign"><element cellX="1" cellY="-2"><movieclip scale="0.5" offsetX="3" offsetY="-4"/></element></visualobject>)"
        R"(</GameComponent>)");
    // No file holds this id, so nothing is written and the count is 0.
    EXPECT_EQ(SaveComponent({"unknown", "", {}, {}, {}}, folder.Path), 0);
}

using DefinitionEditorTest = PlayedPark;

TEST_F(DefinitionEditorTest, APictureIsMovedAndSaved) {
    const TemporaryFolder folder;
    const auto file = folder.Path / "components.xml";
    Start();
    auto& application = Engine::Application::Current();
    application.Scene.Add("Editor").Add<GameEntityEditorComponent>(folder.Path);
    const GameEntityPointer tree = First<ParkObjectDataProvider>(GameEntityType::Decorations).GetEntity();
    const std::string component = tree->GetModule<GameObjectDefinition>()->Components.front().CompRef;
    // The file starts with nothing but the component's id, so the picture read at the end must
    // have been written by the editor.
    WriteFile(file, "<manifest><gamecomponent id=\"" + component + "\"/></manifest>");

    // Looks the object up anew at each call, so the comparison does not depend on the same object
    // surviving the edit.
    const auto place = [&] {
        const auto* object = application.Scene.FindComponent<ParkView>()->GetGameObjectByEntity(*tree);
        return object->GetBelow<VisualElementComponent>()->WorldPosition();
    };
    const Engine::Vector3 before = place();
    Open(tree.get());
    game.TapAt({325, 720 - 271});  // The offset to the right is one more,
    EXPECT_GT(place().x, before.x);
    game.TapAt({100, 720 - 485});  // and saved.
    // The expected value comes from the repository, so the edit has to reach both the definition
    // in memory and the file.
    const auto saved =
        game.Service<GameComponentRepository>().GetEntry(component)->VisualObjects.front().Elements.front();
    const Xml image = Xml::Parse(ReadFile(file).value()).Select("//" + saved.Type);
    ASSERT_TRUE(image);
    EXPECT_EQ(image.Whole("offsetX"), saved.OffsetX);
}

TEST_F(DefinitionEditorTest, ACardIsPreviewed) {
    Start();
    auto& host = Engine::Application::Current().GetInterface().Host().AddChild("Preview");
    auto& image = host.Add<Engine::Image>();
    auto& preview = host.Add<GameEntityPreview>();
    const auto show = [&](GameEntityType type) {
        preview.SetData(First<ParkObjectDataProvider>(type).CardId());
        game.Until("its picture", [&] { return image.GetSprite() != nullptr; });
        return image.GetSprite();
    };
    const Engine::SpritePointer animal = show(GameEntityType::Animals);
    // No other card is set in between: the preview of an animal has to go on to another sprite by
    // itself.
    game.Until("another picture", [&] { return image.GetSprite() != animal; });
    show(GameEntityType::Buildings);
    preview.SetData(-1);
    EXPECT_FALSE(image.Shown());
}

}  // namespace
}  // namespace Verantis::Pavilo
