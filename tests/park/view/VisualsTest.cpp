/*
 * Tests how an entity's definition, state and layer decide which sprites and effects it shows. The
 * fixture loads a small set of components and one entity; a test adds a definition with Define and
 * reads the outcome of PiecesOf through Names or of ParticlesOf directly. The state lives in the
 * entity's renderer and stays until it is set again.
 */
#include <gmock/gmock.h>

#include "park/definitions/ObjectDefinition.h"
#include "park/model/BorderModule.h"
#include "park/model/RenderModules.h"
#include "park/model/SpatialModule.h"
#include "park/view/Visuals.h"

namespace Verantis::Pavilo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

class VisualsTest : public testing::Test {
protected:
    VisualsTest() {
        // "stall" has two pictures, one with a suffix; "broken" has an element without an image;
        // "fence" names just three of its pieces.
        components.Load(Engine::Xml::Parse(R"(<gamecomponents>
            <gamecomponent id="stall">
                <visualobject id="house"><element><image offsetX="0" offsetY="16"/></element></visualobject>
                <visualobject id="flag"><element><image suffix="red" offsetX="1" offsetY="2"/></element></visualobject>
            </gamecomponent>
            <gamecomponent id="broken"><visualobject id="house"><element/></visualobject></gamecomponent>
            <gamecomponent id="fence">
                <visualobject id="edge_nw"><element><image offsetX="0" offsetY="0"/></element></visualobject>
                <visualobject id="outer_corner_n"><element cellY="-1"><image offsetX="0" offsetY="0"/></element>
                    <element cellX="1" cellY="-1"><image suffix="long" offsetX="0" offsetY="0"/></element></visualobject>
                <visualobject id="outer_corner_s"><element cellY="7"><image offsetX="0" offsetY="0"/></element></visualobject>
            </gamecomponent></gamecomponents>)"));
        entity->Renderer = std::make_shared<SpriteRenderModule>();
        entity->Renderer->Layer = RenderLayer::GameObject;
        entity->Spatial = std::make_shared<SpatialModule>(*entity);
        // The entity covers three by three cells, which leaves one cell between the corners on
        // each side of a fence.
        entity->Spatial->Init(5, 5, {0, 0, 3, 3});
    }
    void Define(const std::string& component) {
        entity->AddModule(GameObjectDefinition::Read(Engine::Xml::Parse("<gameobject>" + component + "</gameobject>")));
    }
    // Sets the state before it collects the pieces, so a call without an argument also puts the
    // entity back to no state.
    std::vector<std::string> Names(const std::string& state = "") {
        entity->Renderer->State = state;
        std::vector<std::string> names;
        for (const VisualPiece& piece : PiecesOf(*entity, components)) {
            names.push_back(piece.SpriteName + " " + piece.Offset.ToString());
        }
        return names;
    }
    GameComponentRepository components;
    GameEntityPointer entity = std::make_shared<GameEntity>();
};

TEST_F(VisualsTest, TheStateSaysWhatIsSeen) {
    // Without a state the construction site is left out; under construction it replaces the base,
    // while the roof stays. A piece is named after the skin, or after its visual object if there
    // is none, with the suffix behind: "flag_red", but "roof_red". The odd type and the broken
    // component add nothing to either list.
    Define(R"(<component id="base" type="object" compref="stall"/>
              <component id="constructionsite" type="object" compref="stall" skin="site"/>
              <component id="roof" type="animatedobject" compref="stall" skin="roof" state="neutral"/>
              <component id="base" type="odd" compref="stall" skin="odd" state="neutral"/>
              <component id="base" type="object" compref="broken" state="neutral"/>)");
    EXPECT_THAT(Names(), ElementsAre("house [0:0]", "flag_red [0:0]", "roof [0:0]", "roof_red [0:0]"));
    EXPECT_THAT(Names("under_construction"),
                ElementsAre("site [0:0]", "site_red [0:0]", "roof [0:0]", "roof_red [0:0]"));
    // On the agent layer neither neutral components nor those without a state stand in for
    // "walking".
    entity->Renderer->Layer = RenderLayer::Agent;
    EXPECT_THAT(Names("walking"), IsEmpty());
}

TEST_F(VisualsTest, EffectsStandWhereTheirDefinitionSays) {
    Define(R"(<component id="steam" type="particle" compref="stall" skin="steam"/>)");
    EXPECT_THAT(Names(), IsEmpty());
    const std::vector<ParticlePiece> effects = ParticlesOf(*entity, components);
    // One effect for each of the stall's two images, and none of them among the pieces.
    ASSERT_EQ(effects.size(), 2U);
    EXPECT_EQ(effects[0].Effect, "steam");
    // Offsets are hundredths of a unit: 16 becomes 0.16.
    EXPECT_EQ(effects[0].Place, (Engine::Vector3{0, 0.16F, 0}));
    entity->Spatial->Flip();
    // Flipping turns the sideways offset into depth: the flag's 1 becomes -0.01 in z, while its
    // height of 2 stays 0.02.
    EXPECT_EQ(ParticlesOf(*entity, components)[1].Place, (Engine::Vector3{0, 0.02F, -0.01F}));
    entity->Renderer->State = "under_construction";
    EXPECT_THAT(ParticlesOf(*entity, components), IsEmpty());
}

TEST_F(VisualsTest, AFenceGoesAroundOnceWhateverItsDefinitionSays) {
    Define(R"(<component id="base" type="fence" compref="fence" skin="wood" state="neutral"/>)");
    // The definition alone draws no fence; the border module is what brings it up.
    EXPECT_THAT(Names(), IsEmpty());
    // The edge appears once, at [0:1], the middle cell of its side. The order of the pieces is
    // left open.
    entity->AddModule<BorderModule>();
    // The long corner also covers the edge beside it; one corner misses its own tile, and the other pieces are missing.
    EXPECT_THAT(Names(), UnorderedElementsAre("wood_outer_corner_n [0:1]", "wood_outer_corner_n_long [0:1]",
                                              "wood_outer_corner_s [2:1]", "wood_edge_nw [0:1]"));
}

}  // namespace
}  // namespace Verantis::Pavilo
