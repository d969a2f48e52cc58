/*
 * Checks two parts that layouts attach to controls: one passes pointer events on to a view's
 * commands, the other fills placeholders in a label. The events are collected as words in a
 * string, so that their order is tested along with their number.
 */
#include "engine/layout/Bindings.h"
#include "engine/layout/Views.h"
#include "tests/ui/ScreenTest.h"
#include "ui/parts/LocalizedLabel.h"

namespace Verantis::Core {
namespace {

// The layout's "Write click" calls the bound Write with "click", which adds the word and a blank
// to Seen.
class PointerDiary : public View {
public:
    std::string Seen;
    void Bind(Bindings& bind) override { bind("Write", &PointerDiary::Write); }
    void Write(SceneObject&, const std::string& what) { Seen += what + " "; }
};
// Lets layouts create the view by its tag.
static const Views<PointerDiary> knownViewPartsTest;

TEST_F(ScreenTest, AnyControlTellsWhatThePointerDoes) {
    auto& diary = Show<PointerDiary>(R"(<PointerDiary>
        <Space name="Bell" align="center" width="100" height="100" view="BubblingAction" onClick="Write click"
            onDoubleClick="Write double" onMouseOver="Write over" onMouseOut="Write out" onRelease="Write release"/>
    </PointerDiary>)");
    Input& input = application.GetInput();
    const Vector2 place = PlaceOf(*Find("Bell"));
    input.Move(place);
    Wait(0.1);
    input.Press(place);
    Wait(0.1);
    EXPECT_EQ(diary.Seen, "over ");
    input.Release(place);
    // This second tap follows closely on the first, so "double" comes after its own release and
    // click.
    Tap(*Find("Bell"));
    input.Move({5, 5});
    Wait(0.1);
    EXPECT_EQ(diary.Seen, "over release click release click double out ");
}

TEST_F(ScreenTest, ALabelFillsInItsPlaceholders) {
    Show<Widget>(R"(<Stack><Label name="Offer" text="$count for $price" view="LocalizedLabel"
        parameters="price=250"/></Stack>)");
    auto& label = Need(Find("Offer")->Get<LocalizedLabel>());
    // A placeholder without a value stays in the text as it is.
    EXPECT_EQ(Read("Offer"), "$count for 250");
    int complete = 0;
    label.OnComplete.Connect([&] { ++complete; });
    label.UpdateParams("count", "two");
    label.UpdateParams("price", "300");
    EXPECT_EQ(Read("Offer"), "two for 300");
    // The first update supplies the missing count and completes the text, the second changes a
    // complete one; each reports once.
    EXPECT_EQ(complete, 2);
}

}  // namespace
}  // namespace Verantis::Core
