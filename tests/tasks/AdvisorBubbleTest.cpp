/*
 * Tests the advisor's speech bubble and the tutorial button as widgets built from short markup. A
 * tap closes the bubble unless it holds an active button, while a drag moves the list below and
 * leaves the bubble open. The tutorial button puts its message off until the frame ends.
 */
#include "tasks/AdvisorBubble.h"

#include "engine/widgets/ScrollView.h"
#include "tasks/tutorial/TutorialMessages.h"
#include "tests/ui/ScreenTest.h"
#include "ui/parts/TutorialButton.h"

namespace Verantis::Pavilo {
namespace {

class AdvisorBubbleTest : public ScreenTest {};

TEST_F(AdvisorBubbleTest, LetsTheListBelowItBeDragged) {
    auto& list = Show<ScrollView>(R"(
<ScrollView width="700" height="500">
  <Column><Image sprite="speech_bubble" height="2000"/></Column>
</ScrollView>)");
    auto& bubble = Show<AdvisorBubble>("<AdvisorBubble width='600'/>");
    bubble.Host().SetIndex(1);
    bubble.Say("Hello", "There is more below.");
    Wait(1);
    const Engine::SceneObject& fold = *bubble.Host().FindBelow("Fold");
    // This link to the list is what lets a drag on the fold reach it.
    bubble.Host().FindBelow("Fold")->Add<AdvisorBubbleDragItem>().List = &list;
    Drag(fold, {0, 100});
    EXPECT_GT(list.Offset().y, 50);
    EXPECT_TRUE(bubble.IsOpen());
    Tap(fold);
    EXPECT_FALSE(bubble.IsOpen());
}

TEST_F(AdvisorBubbleTest, StaysOpenWithAButton) {
    auto& bubble = Show<AdvisorBubble>("<AdvisorBubble width='600'><Button name='Next'/></AdvisorBubble>");
    bubble.Say("Hello", "This is the way.");
    Wait(1);
    Tap(*bubble.Host().FindBelow("Text"));
    EXPECT_TRUE(bubble.IsOpen());
    // An inactive button no longer keeps the bubble open, so the same tap on the text now closes
    // it.
    bubble.Host().FindBelow("Next")->SetActive(false);
    Wait(1);
    Tap(*bubble.Host().FindBelow("Text"));
    EXPECT_FALSE(bubble.IsOpen());
}

class TutorialButtonTest : public ScreenTest {};

TEST_F(TutorialButtonTest, TellsOfAClickAtTheEndOfTheFrame) {
    auto& button = Show<TutorialButton>("<Button view='TutorialButton' tutorial='shop'/>");
    std::vector<std::string> clicked;
    bus->Subscribe<TutorialButtonClickedMessage>(&button, [&](const auto& message) { clicked.push_back(message.Id); });
    // Nothing may arrive before Step has run one frame of 1/30 second.
    button.PublishDelayed();
    EXPECT_TRUE(clicked.empty());
    application.Step(1.0 / 30);
    EXPECT_EQ(clicked, std::vector<std::string>{"shop"});
}

}  // namespace
}  // namespace Verantis::Pavilo
