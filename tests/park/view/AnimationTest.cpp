/*
 * Checks how animations are read, played and loaded, from XML markup up to an animal in a park
 * scene. The helpers build small sets of markup and give frames sprites that bear the frame's own
 * name, so a test can tell by name what is shown. Frames left without a sprite stand for pictures
 * that have not arrived. Time passes only through Advance, Step or Until, which makes each
 * expected frame a matter of counting.
 */
#include <gmock/gmock.h>

#include "engine/data/Random.h"
#include "engine/draw/Renderers.h"
#include "park/view/animation/AnimationRepository.h"
#include "park/view/animation/SetAnimator.h"
#include "park/view/animation/SpriteAnimator.h"
#include "tests/Folders.h"
#include "tests/core/content/Content.h"
#include "tests/park/view/ParkScene.h"

namespace Verantis::Pavilo {
namespace {

using testing::ElementsAre;

std::string Animation(const std::string& name, const std::string& attributes, const std::string& transitions = "") {
    return "<a name='" + name + "' " + attributes + "><transitions>" + transitions + "</transitions></a>";
}
// Without an atlas name the list of idle atlases stays empty; the special ones are empty in any
// case.
std::string Set(const std::string& attributes, const std::string& animations, const std::string& atlas = "") {
    return "<animationSet " + attributes + "><animations>" + animations + "</animations><idleAtlasses>" +
           (atlas.empty() ? "" : "<atlas name='" + atlas + "'/>") + "</idleAtlasses><specialAtlasses/></animationSet>";
}
AnimationSetPointer Read(const std::string& markup) {
    return std::make_shared<AnimationSet>(AnimationSet::Read(Engine::Xml::Parse(markup)));
}
// The sprites have a name but no texture, which is enough to count as loaded. The frames are held
// by pointer, so they can be filled through a const animation.
void FillIn(const SetAnimation& animation) {
    for (const auto& frame : animation.Frames) {
        frame->SetSprite(std::make_shared<Engine::Sprite>(Engine::Sprite{.Name = frame->Name}));
    }
}
// A set without a picture to show gives "nothing" instead of a null access.
std::string Shown(const AnimationSetInstance& instance) {
    return instance.Sprite() ? instance.Sprite()->Name : "nothing";
}

// Both ends of a range belong to it, and a start above the end counts down: 5 to 2 gives four
// frames. Names are made of the set's name and the number.
TEST(AnimationSetTest, ReadsNumberedFramesInBothDirections) {
    const std::pair<const char*, std::vector<std::string>> cases[] = {
        {"start='5' end='2'", {"m_5", "m_4", "m_3", "m_2"}},
        {"start='2' end='4'", {"m_2", "m_3", "m_4"}},
        {"start='3' end='3'", {"m_3"}},
    };
    for (const auto& [range, expected] : cases) {
        std::vector<std::string> names;
        const AnimationSetPointer set = Read(Set("name='m'", Animation("idle", range)));
        for (const auto& frame : set->Animations[0].Frames) names.push_back(frame->Name);
        EXPECT_EQ(names, expected) << range;
    }
}

class AnimationInstanceTest : public testing::Test {
protected:
    AnimationInstanceTest() {
        // A fixed seed makes random choices the same in each run.
        Engine::GameRandom() = Engine::Random(19);
        Engine::SetLogSilent(true);
    }
    // The switch is global, so it is turned back for the tests that follow.
    ~AnimationInstanceTest() override { Engine::SetLogSilent(false); }
    // Two idle frames, so that it always begins with the first one.
    const AnimationSetPointer set = [] {
        // At 10 fps a frame lasts 0.1 seconds. The walk has the hop as its only successor.
        AnimationSetPointer made = Read(Set("name='m' target='m' fps='10'",
                                            Animation("idle", "isIdle='true' start='0' end='1'") +
                                                Animation("walk", "start='10' end='12'", "<t target='hop' prob='1'/>") +
                                                Animation("hop", "start='20' end='21'")));
        // Only idle and walk get pictures; the hop stays without until a test fills it in.
        FillIn(made->Animations[0]);
        FillIn(made->Animations[1]);
        return made;
    }();
};

TEST_F(AnimationInstanceTest, StepsWholeFramesAndKeepsTheRest) {
    AnimationSetInstance instance(set);
    std::vector<std::string> shown{Shown(instance)};
    for (const float seconds : {0.1F, 0.05F, 0.1F, 0.2F}) {
        instance.Advance(seconds);
        shown.push_back(Shown(instance));
    }
    EXPECT_THAT(shown, ElementsAre("m_0", "m_0", "m_1", "m_0", "m_0"));
}

TEST_F(AnimationInstanceTest, PlaysWhatItsOwnerForces) {
    AnimationSetInstance instance(set);
    instance.SetForceAnimation("walk_forward");  // There is only one from behind.
    // A little more than one frame's time, because exactly 0.1 need not bring a step. The forced
    // animation appears with its first frame, not its second.
    instance.Advance(0.11F);
    EXPECT_EQ(Shown(instance), "m_10");
    // The walk lasts 0.3 seconds, so the first 5 end it; the second 5 show that it stays finished
    // and rests on its first frame.
    for (const float seconds : {5, 5}) instance.Advance(seconds);
    EXPECT_TRUE(instance.AnimationFinished());
    EXPECT_EQ(Shown(instance), "m_10");
    // With looping on, forcing the walk again clears the finished state, and even 5 seconds do not
    // bring it back.
    instance.LoopAnimation = true;
    instance.SetForceAnimation("walk");
    EXPECT_FALSE(instance.AnimationFinished());
    instance.Advance(0.11F);
    EXPECT_EQ(Shown(instance), "m_11") << "the time of its rest is not made up for";
    instance.Advance(5);
    EXPECT_FALSE(instance.AnimationFinished());
    instance.SetForceAnimation("dance");  // Unknown: it idles.
    instance.Advance(0.11F);
    // Either idle frame will do, since the test is only about falling back to idle.
    EXPECT_THAT(Shown(instance), testing::AnyOf("m_0", "m_1"));
}

TEST_F(AnimationInstanceTest, WandersOnlyToWhatIsLoaded) {
    AnimationSetInstance instance(set);
    instance.SetForceAnimation("walk");
    instance.Advance(0.11F);
    // An empty name lifts the force, so from here on the transitions decide what follows the walk.
    instance.SetForceAnimation("");
    instance.Advance(0.3F);  // At the end of the walk follows the hop, whose pictures are missing.
    EXPECT_EQ(Shown(instance), "m_0");
    // The instance shares the set with the test, so pictures that arrive later count for it too.
    FillIn(set->Animations[2]);
    instance.SetForceAnimation("walk");
    instance.Advance(0.1F);
    instance.SetForceAnimation("");
    instance.Advance(0.3F);
    EXPECT_EQ(Shown(instance), "m_20");
}

// A rate of zero or below keeps the first frame, even after 10 seconds. A set whose only animation
// has no frames must get through Advance as well and shows nothing.
TEST_F(AnimationInstanceTest, StandsStillWithoutRateOrFrames) {
    for (const char* attributes : {"fps='0'", "fps='-5'"}) {
        const AnimationSetPointer still =
            Read(Set(std::string("name='s' ") + attributes, Animation("idle", "isIdle='true' start='0' end='1'")));
        FillIn(still->Animations[0]);
        AnimationSetInstance instance(still);
        instance.Advance(10);
        EXPECT_EQ(Shown(instance), "s_0");
    }
    AnimationSetInstance empty(Read(Set("", "<a name='idle' isIdle='true'><frames/><transitions/></a>")));
    empty.Advance(1);
    EXPECT_EQ(Shown(empty), "nothing");
}

class AnimationRepositoryTest : public ContentClientTest {
protected:
    void Load(const std::string& sets) { client.Load("<animationSets>" + sets + "</animationSets>"); }
    // Start and end are the same, so each set has one image, named after the set and the number:
    // set "first" with frame 1 gives "first_1".
    static std::string Idle(int frame) {
        const std::string number = std::to_string(frame);
        return Animation("idle", "isIdle='true' start='" + number + "' end='" + number + "' atlas='zoo'");
    }
    ContentClient client{data};
    // Refers into the client, so it has to be declared after it.
    AnimationRepository& animations = client.Get<AnimationRepository>();
};

// An underscore with any digits after it is ignored, so "lion_12" and "lion_" both mean "lion".
// Letters after it are not, and a bare number or an empty name finds nothing.
TEST_F(AnimationRepositoryTest, FindsSetsWithoutTheirNumber) {
    Load(Set("target='lion' name='lion'", Idle(1)));
    const std::pair<const char*, bool> cases[] = {{"lion", true},    {"lion_12", true}, {"lion_", true},
                                                  {"lion_a", false}, {"12", false},     {"", false}};
    for (const auto& [name, known] : cases) EXPECT_EQ(animations.HasSet(name), known) << name;
    // Asking for an instance of an unknown target throws, so HasSet is the way to ask first.
    EXPECT_THROW(animations.GetSetInstance("tiger"), std::out_of_range);
}

// For target a the first set stays and the second is dropped. For target b the patch replaces the
// first, and the late set, which is no patch, does not replace the patch. The set without content
// at the end does not spoil those read before it.
TEST_F(AnimationRepositoryTest, KeepsTheFirstSetUnlessItIsPatched) {
    Load(Set("target='a' name='first'", Idle(1)) + Set("target='a' name='second'", Idle(1)) +
         Set("target='b' name='first'", Idle(2)) + Set("target='b' name='patch' isPatch='True'", Idle(2)) +
         Set("target='b' name='late'", Idle(2)) + "<animationSet target='broken'/>");
    const std::pair<const char*, bool> cases[] = {
        {"first_1", true}, {"second_1", false}, {"first_2", false}, {"patch_2", true}, {"late_2", false}};
    for (const auto& [name, known] : cases) EXPECT_EQ(animations.HasImage(name), known) << name;
}

TEST_F(AnimationRepositoryTest, LoadsAnAtlasOnceWhileThereIsMemory) {
    client.Load(R"(<resources><resource name="zoo" type="textureAtlas" loader="cdn" url="zoo" assetbundle="true"/>
        <resource name="broken" type="textureAtlas" loader="cdn" url="broken"/></resources>)");
    Load(Set("target='lion' name='lion_idle'", Idle(1), "nobody"));
    client.Files["http://content/broken"] = "this is no atlas";
    // The lion's bundle is served under the address that the client forms for the resource "zoo".
    client.Files["http://content/zoo_and.data"] = Engine::ReadFile(ContentFolder("cdn/bundles/lion_and.data")).value();
    // Taken before any request, as the measure for the checks below.
    const int before = animations.AvailableMemory();
    animations.GetSetInstance("lion");  // Nobody declares its atlas.
    animations.ConditionallyRequestAtlas("broken");
    // Only the atlas "broken" has been charged for, with a fixed guess, as its download has not
    // been handled yet.
    EXPECT_EQ(animations.AvailableMemory(), before - AnimationRepository::TextureAtlasGuess);
    client.Until([&] { return animations.AvailableMemory() == before; });  // Given back, however it ends.

    std::string arrived;
    SetAnimationFrame& image = animations.GetImage("lion_idle_1");
    // Asked for twice on purpose: the count of downloads at the end must still be one.
    animations.GetImage("lion_idle_1");
    // The names are appended, so a second call would show up as a doubled name in the comparison.
    image.AddInitializationTarget(&client.cache, [&](const auto& sprite) { arrived += sprite->Name; });
    client.Until([&] { return !arrived.empty(); });
    EXPECT_EQ(arrived, "lion_idle_1");
    // An atlas that did load goes on taking up memory, unlike the broken one.
    EXPECT_LT(animations.AvailableMemory(), before);
    EXPECT_EQ(std::ranges::count(client.Downloads, "http://content/zoo_and.data"), 1);
}

class SpriteAnimatorTest : public testing::Test {
protected:
    // Seven frames named after their index, so the name of the shown sprite tells its place in the
    // sheet. They share one small texture.
    static Core::SpriteArrayDefinition Sheet(const std::vector<Core::AnimationDefinition>& animations) {
        Core::SpriteArrayDefinition sheet{"sheet", {}, animations};
        const auto texture = std::make_shared<Engine::Texture>("white", Engine::Picture(8, 8));
        for (const char* name : {"0", "1", "2", "3", "4", "5", "6"}) {
            sheet.frames.push_back(std::make_shared<Engine::Sprite>(
                Engine::Sprite{.Name = name, .Source = texture, .Area = {0, 0, 8, 8}}));
        }
        return sheet;
    }
    SpriteAnimatorTest() : application({}) {
        application.Scene.Add("eye").Add<Engine::Camera>();
        object.SetLocalPosition({0, 0, 5});
        // The animator is added by the test, to the same object, and its sprites are read back
        // from this renderer.
        renderer = &object.Add<Engine::SpriteRenderer>();
    }
    Engine::Application application;
    Engine::SceneObject& object = application.Scene.Add("object");
    Engine::Ref<Engine::SpriteRenderer> renderer;
};

// The sheet has frames 0 to 6 only: "walk_forward" runs past the end, and "nothing" lies wholly
// outside.
TEST_F(SpriteAnimatorTest, PlaysThePartsOfASheet) {
    auto& animator = object.Add<SpriteAnimator>(
        Sheet({{"idle", 0, 0}, {"walk", 1, 5}, {"walk_forward", 6, 20}, {"nothing", 9, 12}}));
    EXPECT_EQ(renderer->GetSprite()->Name, "0");
    application.Step(0.01);  // Now it is seen.
    // Offset 3 in the range 1 to 5 is frame 4. Three whole frames later, by way of 5 and 1, the
    // loop shows 2; the extra 0.1 keeps rounding from losing a step.
    animator.Play("walk", true, 3);
    application.Step(3.1 / SpriteAnimator::MasterFps);
    EXPECT_EQ(renderer->GetSprite()->Name, "2");
    EXPECT_TRUE(animator.IsPlaying("walk"));
    // Idle goes in between, so that the next walk is a new start and not the one already running.
    animator.Play("idle", true, 0);
    // Without looping the walk stops on its last frame, 5, and no longer counts as playing; a
    // negative offset does not prevent this.
    animator.Play("walk", false, -2);
    application.Step(1);
    EXPECT_EQ(renderer->GetSprite()->Name, "5");
    EXPECT_FALSE(animator.IsPlaying("walk"));
    // An animation with no frames in the sheet leaves the last sprite in place.
    animator.Play("nothing", true, 0);
    EXPECT_EQ(renderer->GetSprite()->Name, "5");

    // Towards positive x or negative z "walk" plays its "_forward" variant, which begins at 6; the
    // opposite directions play the plain one, which begins at 1.
    const std::pair<Engine::Vector3, const char*> directions[] = {
        {{1, 0, 0}, "6"}, {{0, 0, -1}, "6"}, {{-1, 0, 0}, "1"}, {{0, 0, 1}, "1"}};
    for (const auto& [direction, expected] : directions) {
        animator.Play("idle", true, 0);
        // Set before Play, which then picks the variant; the sprite is right at once, without a
        // step.
        animator.SetDirection(direction);
        animator.Play("walk", true, 0);
        EXPECT_EQ(renderer->GetSprite()->Name, expected);
    }
}

TEST(SetAnimatorTest, MovesAnimals) {
    ParkScene scene;
    const GameEntityPointer lion = scene.AddObject("lion", 5, 5, false, "male");
    std::set<Engine::SpritePointer> seen;
    // The wait itself is the test: it ends when four different sprites have been seen, which a
    // lion with a still picture never reaches. The lion's object or its sprite may not be there
    // yet, hence the checks for null.
    scene.Until([&] {
        const Engine::SceneObject* object = scene.view->GetGameObjectByEntity(*lion);
        const auto* renderer = object ? object->GetBelow<Engine::SpriteRenderer>() : nullptr;
        if (renderer && renderer->GetSprite()) seen.insert(renderer->GetSprite());
        return seen.size() > 3;
    });
}

}  // namespace
}  // namespace Verantis::Pavilo
