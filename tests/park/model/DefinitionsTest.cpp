/*
 * Checks what definitions of objects and their components look like once they are read from XML,
 * and how far the damage goes when the XML is broken. An unreadable offset falls back to zero, a
 * senseless footprint throws, and a broken component is left out while its siblings are kept. The
 * last test covers generic definitions, which a repository adapts to the id it is asked for.
 */
#include <gmock/gmock.h>

#include "park/definitions/DefinitionRepository.h"

namespace Verantis::Pavilo {
namespace {

using Engine::Xml;
using testing::ElementsAre;

TEST(ObjectDefinitionTest, ReadsTheLayoutOfAKind) {
    const auto definition = GameObjectDefinition::Read(Xml::Parse(R"(
        <gameobject id="kiosk" type="building" newsOffsetX="3" newsOffsetY="high" pinOffsetX="4" pinOffsetY="-5">
            <occupation><cell x="1" y="0"/><cell x="0" y="7"/><rect x="0" y="0" width="2" height="1"/></occupation>
            <influence spotrange="5"><cell x="-1" y="0"/></influence>
            <highlighter offsetX="1" offsetY="2"/>
            <component id="base" compref="picture" skin="kiosk"/>
            <component id="constructionsite" compref="picture" skin="site"/>
            <include_path path_x_offset="1" forcedDirection="north,east"><path x="0" y="0"/><path x="1"/></include_path>
        </gameobject>)"));
    // The rectangle comes first although it stands last in the XML, and {1, 0}, which is named by
    // both a cell and the rectangle, appears once.
    EXPECT_THAT(definition->Occupation, ElementsAre(Cell{0, 0}, Cell{1, 0}, Cell{0, 7}));
    EXPECT_THAT(definition->Influence, ElementsAre(Cell{-1, 0}));
    EXPECT_EQ(definition->SpotRange, 5);
    // A highlighter without a size is accepted and covers nothing, but both offsets are required:
    // the next test expects an error when offsetY is missing.
    EXPECT_TRUE(definition->Highlighter.Empty());
    EXPECT_TRUE(definition->PlacementExtraOccupation.Empty());
    // One unreadable coordinate spoils the pair, so the valid 3 for X is dropped too.
    EXPECT_EQ(definition->NewsOffset, (Engine::Vector2{0, 0}));
    EXPECT_EQ(definition->PinOffset, (Engine::Vector2{4, -5}));
    EXPECT_EQ(definition->PinIcon, "PinStar");
    EXPECT_EQ(definition->Components[0].State, "");
    // The state follows from the component's id; the one called base gets none.
    EXPECT_EQ(definition->Components[1].State, "under_construction");
    EXPECT_EQ(definition->IncludePaths->Offset, (Cell{1, 0}));
    EXPECT_THAT(definition->IncludePaths->ForcedDirections, ElementsAre("north", "east"));
    // Each path cell grows to a block of two by two, here X 0 to 1 and X 1 to 2, and the shared
    // column is listed once. The offset of {1, 0} is not included, and the missing y of the second
    // path counts as 0.
    EXPECT_THAT(definition->IncludePaths->FullPaths(),
                ElementsAre(Cell{0, 0}, Cell{1, 0}, Cell{0, 1}, Cell{1, 1}, Cell{2, 0}, Cell{2, 1}));
}

TEST(ObjectDefinitionTest, RefusesFootprintsThatMakeNoSense) {
    // In turn: a missing height, a height that is no number, an area of ten billion cells, and an
    // x at the top of the 32-bit range, where adding the width would overflow.
    for (const char* rect :
         {R"(x="0" y="0" width="2")", R"(x="0" y="0" width="2" height="big")",
          R"(x="0" y="0" width="100000" height="100000")", R"(x="2147483647" y="0" width="1" height="1")"}) {
        const Xml node =
            Xml::Parse("<gameobject><occupation><rect " + std::string(rect) + "/></occupation></gameobject>");
        EXPECT_THROW(GameObjectDefinition::Read(node), Engine::XmlError) << rect;
    }
    EXPECT_THROW(GameObjectDefinition::Read(Xml::Parse("<gameobject><highlighter offsetX='1'/></gameobject>")),
                 Engine::XmlError);
}

TEST(ComponentDefinitionTest, LosesOnlyWhatIsBroken) {
    GameComponentRepository repository;
    repository.Load(Xml::Parse(R"(
        <gamecomponents>
            <gamecomponent id="empty"><visualobject><element/></visualobject></gamecomponent>
            <gamecomponent id="unplaced"><visualobject><element><image/></element></visualobject></gamecomponent>
            <gamecomponent id="tank">
                <visualobject id="glass"><element cellX="1"><image offsetX="2" offsetY="3" colorA="0.5"/></element></visualobject>
                <layers max_depth="9"><element depth="4" name="water"/></layers>
                <positions><element id="fish" suffix="2" offsetX="0.5" offsetY="1"/></positions>
                <alphas><element id="water" alpha="0.5"/></alphas>
            </gamecomponent>
        </gamecomponents>)"));
    // The first component has an element without a picture and the second an image without
    // offsets. Both are dropped, and loading goes on to the tank.
    EXPECT_THAT(repository.GetKeys(), ElementsAre("tank"));
    const GameObjectComponentDefinition& tank = *repository.GetEntry("tank");
    const VisualElementDefinition& glass = tank.VisualObjects.at(0).Elements.at(0);
    // The missing cellY counts as 0. In the same way the tint below gets 1 for the colour channels
    // that are not given.
    EXPECT_EQ(glass.Place, (Cell{1, 0}));
    EXPECT_EQ(glass.Type, "image");
    EXPECT_EQ(glass.Tint, (Engine::Color{1, 1, 1, 0.5F}));
    EXPECT_EQ(tank.Layers.at(0).LayerElements.at(0).Type, "default");
    EXPECT_EQ(tank.Positions.at(0).Suffix, 2);
    EXPECT_EQ(tank.Alphas.at(0).Alpha, 0.5F);
}

TEST(DefinitionRepositoryTest, KindsCanShareALayout) {
    const auto generic = std::make_shared<GameObjectDefinition>();
    generic->Components.push_back({.Skin = "#replacedParam#_picture"});
    // Uses a fresh repository for each pair, so the keys of earlier cases cannot match. The part
    // of the id that stands at #dynParam# in the key replaces #replacedParam# in the skin.
    const auto skinOf = [&](const std::string& key, const std::string& id) -> std::string {
        GameObjectDefinitionRepository repository;
        repository.AddDefinition(key, generic);
        const auto found = repository.GetGenericDefinition(id);
        return found ? found->Components[0].Skin : "none";
    };
    EXPECT_EQ(skinOf("#dynParam#_baby", "lion_baby"), "lion_picture");
    EXPECT_EQ(skinOf("#dynParam#_baby", "polar_bear_baby"), "polar_bear_picture");
    EXPECT_EQ(skinOf("#dynParam#", "polar_bear"), "polar_bear_picture");
    // The surplus underscore does not become part of the name; otherwise the skin would be
    // a__picture.
    EXPECT_EQ(skinOf("#dynParam#_b", "a__b"), "a_picture");
    EXPECT_EQ(skinOf("#dynParam#_baby", "lion"), "none");
    // The shared layout keeps its placeholder, so the replacement must be made in a copy and the
    // next kind can start from the same definition.
    EXPECT_EQ(generic->Components[0].Skin, "#replacedParam#_picture");
}

}  // namespace
}  // namespace Verantis::Pavilo
