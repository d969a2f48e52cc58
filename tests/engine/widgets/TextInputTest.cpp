/*
 * Types into text fields through the same Input that moves the pointer, and checks value, focus,
 * cursor, selection and undo steps. Type and Press run a frame before they return the value, so
 * the field has handled the keys by then. The fixture gathers what Changed and Submitted tell, and
 * lends the services a font from the system, which the tests also use to measure letters. The last
 * tests take the developer tools and a label, which need that font or the field, too.
 */
#include "engine/widgets/TextInput.h"

#include "engine/data/Files.h"
#include "engine/device/Clipboard.h"
#include "engine/draw/Font.h"
#include "engine/widgets/Attributes.h"
#include "engine/widgets/DeveloperGui.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Services.h"
#include "engine/widgets/View.h"
#include "tests/engine/widgets/InterfaceTest.h"

namespace Engine {
namespace {

std::shared_ptr<const Font> TestFont() {
    return std::make_shared<Font>(ReadFile("/usr/share/fonts/truetype/dejavu/DejaVuSans-Bold.ttf").value());
}

class TextInputTest : public InterfaceTest {
protected:
    // The font has to be in the services before the style asks for its face. The first frame lays
    // the field out, so that At finds it.
    TextInputTest() {
        Services().FindFont = [font = TestFont()](const std::string&) { return font; };
        field.SetSize({300, 50});
        field.SetStyle({.Face = FindFont("")});
        field.Hints.Horizontal = field.Hints.Vertical = Align::Center;
        field.Changed.Connect([this](const std::string& value) { changes.push_back(value); });
        field.Submitted.Connect([this](const std::string& value) { submitted = value; });
        Frames();
    }
    // The services outlive the test; without this the next one would find the font of this one.
    ~TextInputTest() override { Services().FindFont = nullptr; }

    std::string Type(const std::string& text) {
        input.Type(text);
        Frames();
        return field.Value();
    }
    // All keys go down before the first goes up, so a modifier that is named first is held for
    // those after it. A key named twice counts as held and repeated: Control, V, V pastes twice.
    std::string Press(std::initializer_list<Key> keys) {
        for (const Key key : keys) input.KeyDown(key);
        for (const Key key : keys) input.KeyUp(key);
        Frames();
        return field.Value();
    }

    TextInput& field = Add<TextInput>(root, "field");
    std::vector<std::string> changes;
    std::string submitted;
};

TEST_F(TextInputTest, TakesWhatIsTypedOnlyWhileItHasTheFocus) {
    EXPECT_EQ(Type("a"), "");
    Click(At(field));
    EXPECT_EQ(Type("Zoë"), "Zoë");
    // One letter goes, though it takes two bytes in UTF-8.
    EXPECT_EQ(Press({Key::Backspace}), "Zo");
    EXPECT_EQ(Press({Key::Return}), "Zo");
    EXPECT_EQ(submitted, "Zo");
    submitted.clear();
    input.KeyDown(Key::Return);
    Frames();
    // Taking the value out lets the next check see whether the repeated key submits again.
    EXPECT_EQ(std::exchange(submitted, ""), "Zo");
    input.KeyDown(Key::Return);  // It is held, and repeated.
    Frames();
    EXPECT_EQ(submitted, "");
    Click({5, 5});
    EXPECT_EQ(Type("x"), "Zo");
    // Three letters typed in one go are one change, and what was typed without the focus is none.
    EXPECT_EQ(changes, (std::vector<std::string>{"Zoë", "Zo"}));
    field.SetUsable(false);
    Click(At(field));
    EXPECT_FALSE(field.Focused());
}

TEST_F(TextInputTest, OneThatIsAwaitedTakesWhatIsTypedAtOnce) {
    const std::vector<GivenAttribute> given{{"awaited", "true", ""}};
    Attributes has(field.Host(), given, {});
    field.ListAttributes(has);
    // The field was active before it got its attribute. Switched off and on with its parent, it
    // starts anew and takes the focus without a click.
    root.SetActive(false);
    root.SetActive(true);
    EXPECT_EQ(Type("a"), "a");
}

TEST_F(TextInputTest, TheTabulatorLeadsToTheOtherFieldsOfTheView) {
    SceneObject& form = root.AddChild("form");
    form.Add<View>();
    auto& name = Add<TextInput>(form, "name");
    // It can't be used, so the tabulator passes over it.
    Add<TextInput>(form, "fixed").SetUsable(false);
    auto& password = Add<TextInput>(form, "password");
    name.SetFocused(true);
    Press({Key::Tab});
    EXPECT_TRUE(password.Focused());
    // After the last field comes the first, and with Shift the other way round.
    Press({Key::Tab});
    EXPECT_TRUE(name.Focused());
    Press({Key::Shift, Key::Tab});
    EXPECT_TRUE(password.Focused());
    // This field lies outside the form and its view, so the fields in there are none of its
    // neighbours.
    field.SetFocused(true);
    Press({Key::Tab});
    EXPECT_TRUE(field.Focused()) << "it stands alone";
}

TEST_F(TextInputTest, CodeRaisesChangesOnlyForAnotherValue) {
    field.Changed.Connect([this](const std::string&) { field.SetValue("12"); });  // Corrects what was typed.
    field.SetValue("12");
    field.SetValue("12");
    field.SetValue("99");
    // The handler of the fixture was connected first and notes a value before the other one
    // corrects it. "99" is noted, then the correction to "12" raises a second change; setting "12"
    // once more within that raises none, which ends the chain.
    EXPECT_EQ(changes, (std::vector<std::string>{"12", "99", "12"}));
}

TEST_F(TextInputTest, CursorAndSelectionFollowTheKeys) {
    field.SetFocused(true);
    Type("wolf");
    Press({Key::Home});
    EXPECT_EQ(Type("a "), "a wolf");
    EXPECT_EQ(Press({Key::Delete}), "a olf");
    Press({Key::Shift, Key::End});
    EXPECT_EQ(Type("bear"), "a bear");
    // Two steps left from the end of "a bear" the cursor stands behind the e, which goes.
    EXPECT_EQ(Press({Key::Left, Key::Left, Key::Backspace}), "a bar");
    Press({Key::Control, Key::A});
    EXPECT_EQ(Press({Key::Control, Key::X}), "");
    EXPECT_EQ(ReadClipboard(), "a bar");
    EXPECT_EQ(Press({Key::Control, Key::V, Key::V}), "a bara bar");
}

TEST_F(TextInputTest, WordsGoAndComeBack) {
    field.SetFocused(true);
    Type("two ");
    Type("w");
    Type("o");
    Type("lves");
    Press({Key::Home});
    Press({Key::Backspace});  // There is nothing: it is no step.
    // From the start of "two wolves" the word goes, but not the space behind it.
    EXPECT_EQ(Press({Key::Control, Key::Delete}), " wolves");
    EXPECT_EQ(Press({Key::Control, Key::Z}), "two wolves");
    Press({Key::End});
    // Control is still held for the second key: the cursor goes before "wolves", and Backspace
    // takes the whole "two " with it.
    EXPECT_EQ(Press({Key::Control, Key::Left, Key::Backspace}), "wolves");
    // The first step back returns "two ", the second takes "lves". The single letters w and o were
    // joined into one step, so the next one takes both.
    EXPECT_EQ(Press({Key::Control, Key::Z, Key::Z}), "two wo");
    EXPECT_EQ(Press({Key::Control, Key::Z}), "two ") << "letters that were typed in one go";
    EXPECT_EQ(Press({Key::Backspace, Key::Backspace, Key::Backspace, Key::Backspace}), "");
    field.SetValue("");
    EXPECT_EQ(Press({Key::Control, Key::Z}), "") << "whoever comes next doesn't get it back";
}

TEST_F(TextInputTest, ClicksSelectAWordThenAll) {
    field.SetFocused(true);
    Type("mmmm mm");
    // The field is 300 units wide, so this is 10 units from its left edge, on the first word.
    const Vector2 start = At(field) - Vector2{140, 0};
    Click(start);
    Click(start);
    EXPECT_EQ(Type("x"), "x mm");
    for (int click = 0; click < 3; ++click) Click(start);
    EXPECT_EQ(Type("y"), "y");
}

TEST_F(TextInputTest, APointerPlacesTheCursorAndSelects) {
    field.SetFocused(true);
    Type("mmmm");
    const float letter = TextLayout("m", {.Face = FindFont("")}).Size().x;
    const Vector2 start = At(field) - Vector2{150, 0};
    // A little more than two letters from the left edge, the nearest gap is the one behind the
    // second letter.
    Click(start + Vector2{letter * 2.1F, 0});
    EXPECT_EQ(Type("-"), "mm-mm");
    Drag(start, {letter * 2, 0});
    Release();
    EXPECT_EQ(Type(""), "-mm");
}

TEST_F(TextInputTest, FiltersFollowEachOther) {
    // A filter drops a letter by returning 0, and those after it don't get to see that letter.
    field.AddFilter([](std::u32string_view, size_t, char32_t letter) { return letter == U'x' ? 0 : letter; });
    field.AddFilter([](std::u32string_view, size_t position, char32_t letter) {
        EXPECT_NE(letter, U'x');
        return position == 0 && letter == U'a' ? U'A' : letter;
    });
    field.SetFocused(true);
    // The first x is dropped, so the first a stands at position 0 and becomes A; the second a is
    // at position 1 and stays. The line break goes, too, as the field has one line.
    EXPECT_EQ(Type("xaxa\nb"), "Aab");
    field.SetValue("x");  // Code may write what it likes.
    EXPECT_EQ(field.Value(), "x");
}

TEST(TextEditingTest, NumbersTakeDigitsOnly) {
    TextEditing number;
    number.Digits = true;
    // The last one is an Arabic digit: it is a digit in Unicode, but just 0 to 9 are taken.
    number.Insert(U"-1x2 ٣");
    EXPECT_EQ(number.Text(), U"12");
}

TEST_F(TextInputTest, DeveloperToolsStandAboveEverything) {
    auto& gui = DeveloperGui::Of(interface);
    std::string command;
    int runs = 0;
    float position = 0;
    // The tools are described anew whenever they are drawn; the text and the scroll position live
    // in the variables of the test.
    gui.Drawing.Connect([&](DeveloperGui& tools) {
        tools.Area({10, 10, 400, 50}, [&] {
            tools.TextField(command);
            if (tools.Button("Okay", 60)) ++runs;
        });
        tools.ScrollArea({760, 440, 400, 200}, position, [&] {
            for (int line = 0; line < 100; ++line) tools.Label("line");
        });
    });
    Frames(2);
    // The tools measure from the top of the screen, the pointer from the bottom. 20 units down is
    // the text field, 45 units down the button, which ends 60 units from the left edge of the
    // area.
    Click({30, 1080 - 20});
    Type("guild");
    Click({30, 1080 - 45});
    Frames(3);
    EXPECT_EQ(command, "guild");
    EXPECT_EQ(runs, 1);
    Click({150, 1080 - 45});  // Beside the button.
    EXPECT_EQ(runs, 1);
    // The list spans 760 to 1160 and 440 to 640, around the field in the middle of the screen.
    Click(At(field));  // The list covers it.
    EXPECT_FALSE(field.Focused());
    input.Scroll(At(field), -2);
    Frames();
    EXPECT_GT(position, 0);
}

TEST_F(TextInputTest, ALabelTakesNoMoreLinesThanItIsDrawnIn) {
    auto& label = Add<Label>(root, "label");
    label.SetStyle({.Face = FindFont("")});
    label.SetText("Lions and bears");
    // A layout may round a width down a little; 0.4 units less must not send the last word to a
    // second line.
    EXPECT_EQ(label.PreferredSize(label.WidthOf(label.Text()) - 0.4F).y, label.PreferredSize().y);
}

}  // namespace
}  // namespace Engine
