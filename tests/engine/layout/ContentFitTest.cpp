/*
 * Tests the content that ships, in two ways. The layouts are built once in an application that
 * draws nothing, then measured in two languages on three screens, where FaultsOf gathers what does
 * not fit as sentences. The text files are read as sets of keys and compared with each other and
 * with the names that the source code asks for. Faults of the layouts are reported at the end, so
 * one run shows them all.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <set>

#include "engine/app/Application.h"
#include "engine/base/Contains.h"
#include "engine/data/Files.h"
#include "engine/data/Text.h"
#include "engine/data/TextFiles.h"
#include "engine/layout/Layouts.h"
#include "engine/scene/SceneObject.h"
#include "engine/widgets/Interface.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Services.h"
#include "tests/Folders.h"
#include "tests/TemporaryFolder.h"

using namespace Engine;

namespace {

const std::filesystem::path Content = ContentFolder("builtin");

// Takes a file or a whole folder. A key that stands twice is kept twice, on which the search for
// repeated keys depends. Of "a = b = c" the key is "a", and a line without the sign is passed
// over.
std::multiset<std::string> KeysOf(const std::filesystem::path& place) {
    std::multiset<std::string> keys;
    const bool isFile = std::filesystem::is_regular_file(place);
    for (const auto& file : isFile ? std::vector{place} : ListFiles(place)) {
        for (const std::string& line : Split(*ReadFile(file), '\n')) {
            if (const size_t sign = line.find(" = "); sign != line.npos) keys.insert(line.substr(0, sign));
        }
    }
    return keys;
}

// The texts that a call asks for by name, by what follows its bracket. Of names that it puts together nobody knows.
std::vector<std::string> KeysIn(std::string_view arguments) {
    // The text begins behind the opening bracket, so the closing one takes the depth to -1 and
    // ends the loop. From (open ? "a" : "b", 3) come "a" and "b": both may be asked for, and the
    // comma ends the first argument.
    std::vector<std::string> keys;
    int depth = 0;
    for (size_t at = 0; at < arguments.size() && depth >= 0; ++at) {
        const char letter = arguments[at];
        if (letter == '"') {
            const size_t end = arguments.find('"', at + 1);
            // A literal behind "== " is only compared with: kind == "x" ? "a" : "b" asks for "a"
            // and "b", not for "x".
            const bool isCompared = arguments.substr(0, at).ends_with("== ");
            if (depth == 0 && !isCompared) keys.emplace_back(arguments.substr(at + 1, end - at - 1));
            // Goes on behind the literal, so that brackets, commas and plus signs within it do not
            // count.
            at = end;
        }
        // "shop_" + name is no whole key, so what was found before is dropped as well.
        if (letter == '+') return {};
        if (letter == ',' && depth == 0) break;
        depth += Contains({'(', '{'}, letter) ? 1 : Contains({')', '}'}, letter) ? -1 : 0;
    }
    return keys;
}

// How large a text is drawn, as a share of the size that its style asks for.
float ShareOfItsSize(const Label& label) {
    TextStyle style = label.Style();
    Vector2 room = label.Size() + Vector2{0.5F, 0.5F};
    // Without this limit a label of one line in a high box would pass by breaking its text into
    // two.
    if (label.OneLine) room.y = std::min(room.y, TextLayout(" ", style).Size().y + 0.5F);
    const float full = style.Size;
    // The label's own fit would shrink or cut the text and so hide how much room it really needs.
    style.Fit = TextFit::Overflow;
    // Tries 1, 0.95, 0.9025 and so on, and gives the first share that fits. If even the last one,
    // about 0.397, is too large, the answer is 0.4.
    for (float share = 1; share > 0.38F; share *= 0.95F) {
        style.Size = full * share;
        const Vector2 size = TextLayout(label.Text(), style, room).Size();
        if (size.x <= room.x + 0.02F && size.y <= room.y + 0.02F) return share;
    }
    return 0.4F;
}

bool Inside(const Bounds& screen, const Bounds& widget) {
    // One unit of the interface, measured in the world. Widgets may stand out by that much.
    const float unit = (screen.High().y - screen.Low().y) / Interface::ScreenHeight;
    return widget.Low().x >= screen.Low().x - unit && widget.High().x <= screen.High().x + unit &&
           widget.Low().y >= screen.Low().y - unit && widget.High().y <= screen.High().y + unit;
}

// In a list or on a page: what stands out comes into view later.
bool IsCutOff(const SceneObject& object) {
    // Begins with the object itself, so a widget that cuts off its content is not held against the
    // screen either.
    for (const SceneObject* around = &object; around; around = around->Parent()) {
        const auto* widget = around->Get<Widget>();
        if (widget && widget->ClipArea()) return true;
    }
    return false;
}

bool IsUnknownKey(const Label& label) {
    const std::string& text = label.Text();
    // A key without a text comes back from Localize as it is, so "shop_title" shows up as its own
    // text. The underscore and the small letters keep a label that just says "Shop" from being
    // taken for one.
    return text == label.Key() && text.find('_') != std::string::npos && std::ranges::all_of(text, [](char letter) {
               return letter == '_' || std::islower(letter) || std::isdigit(letter);
           });
}

std::string Place(const SceneObject& object) {
    return (object.Parent() ? object.Parent()->Name() + "/" : "") + object.Name();
}

constexpr float SmallestLetters = 9 * Interface::ScreenHeight / 390;  // On a phone, 9 pixels high.

// What is wrong with what stands below an object.
std::set<std::string> FaultsOf(const SceneObject& host, const Bounds& screen) {
    std::set<std::string> faults;
    for (const auto* label : host.GetAllBelow<Label>()) {
        if (label->Text().empty() || !label->Running()) continue;
        if (IsUnknownKey(*label)) faults.insert("nobody knows the text " + label->Text());
        const float share = ShareOfItsSize(*label);
        // With steps of 5 percent this allows two of them: 0.9025 passes, 0.857 does not.
        if (share < 0.9F) faults.insert("too little room for \"" + label->Text() + "\"");
        // Also finds a text that has all its room but whose style asks for letters too small.
        if (share * label->Style().Size < SmallestLetters) faults.insert("too small: \"" + label->Text() + "\"");
    }
    for (const auto* widget : host.GetAllBelow<Widget>()) {
        if (!widget->Running() || IsCutOff(widget->Host()) || Inside(screen, widget->WorldBounds())) continue;
        const auto* around = widget->Host().Parent()->Get<Widget>();
        // If the parent stands out already, only the parent is named, not everything inside it.
        if (around && !Inside(screen, around->WorldBounds())) continue;  // Said already.
        faults.insert(Place(widget->Host()) + " stands out of the screen");
    }
    for (const auto* grid : host.GetAllBelow<Grid>()) {
        for (const SceneObject* item : grid->Host().Children()) {
            const auto* widget = item->Get<Widget>();
            // Only grids without a fixed number of rows are held to their right edge.
            if (!widget || !widget->Running() || grid->Rows > 0) continue;
            if (widget->WorldBounds().High().x < grid->WorldBounds().High().x + 0.002F) continue;
            faults.insert(Place(*item) + " stands out of its grid");
        }
    }
    return faults;
}

}  // namespace

// Every layout with its samples, on a phone, a long phone and a tablet.
TEST(ContentLayouts, FitEveryScreenInEveryLanguage) {
    const TemporaryFolder folder;
    Application app{{.ContentFolder = Content, .DataFolder = folder.Path}};
    app.GetRenderer().DrawsFrames = false;
    // Localize shares this map, so putting another language into it changes what the function
    // finds. The function also keeps the map alive if it outlasts the test.
    const auto texts = std::make_shared<Texts>();
    Services().Localize = [texts](const std::string& key) {
        const auto found = texts->find(key);
        return found == texts->end() ? key : found->second;
    };

    Layouts layouts(Content / "layouts", true);
    std::map<std::string, SceneObject*> previews;
    for (const std::string& name : layouts.Names()) {
        previews[name] = &app.GetInterface().Host().AddChild(name);
        previews[name]->Add<Panel>();
        layouts.Find(name).Instantiate(*previews[name]);
    }

    std::map<std::string, std::string> faults;  // With the first screen that shows them.
    for (const char* language : {"English", "German"}) {
        *texts = ReadTexts(Content / "texts", language);
        // Exchanging the map alone tells no label, so this has to come before measuring.
        Services().LanguageChanged();
        // The first pair names its type, from which the bare braces behind it get theirs.
        for (const auto& [width, height] : {std::pair{1280, 720}, {2340, 1080}, {1024, 768}}) {
            app.GetRenderer().Resize(width, height);
            // Two frames let the new texts and sizes settle before anything is measured.
            app.Step(1.0 / 30);
            app.Step(1.0 / 30);
            for (const auto& [name, preview] : previews) {
                for (const std::string& fault : FaultsOf(*preview, app.GetInterface().WorldBounds())) {
                    // An entry that exists is left alone, so a fault seen on all three screens is
                    // reported once.
                    faults.emplace(name + ": " + fault, std::string(language) + ", " + std::to_string(width));
                }
            }
        }
    }
    for (const auto& [fault, screen] : faults) ADD_FAILURE() << fault << " (" << screen << ")";
}

TEST(ContentLayouts, HaveNamesOfTheirOwn) {
    std::map<std::string, int> names;
    // The folder does not count: a/Shop.xml and b/Shop.xml both add to "Shop", and what has a 2
    // stays in the map to be reported.
    for (const auto& file : ListFiles(Content / "layouts")) ++names[file.stem().string()];
    std::erase_if(names, [](const auto& name) { return name.second == 1; });
    EXPECT_THAT(names, testing::IsEmpty());
}

TEST(ContentTexts, HaveAllThatTheCodeAsksFor) {
    const auto english = KeysOf(Content / "texts/English");
    size_t found = 0;
    for (const auto& file : ListFiles(SourceFolder())) {
        const std::string code = *ReadFile(file);
        for (const std::string call : {"Loca::Get(", "Loca::GetOr(", "TextButton(", "RemoveButton("}) {
            // Goes on one letter further, not behind the call, so a call inside the brackets of
            // another is found too.
            for (size_t at = code.find(call); at != code.npos; at = code.find(call, at + 1)) {
                for (const std::string& key : KeysIn(std::string_view(code).substr(at + call.size()))) {
                    EXPECT_TRUE(english.contains(key)) << key << " in " << file;
                    ++found;
                }
            }
        }
    }
    // If the calls were renamed, the search would find nothing and every check above would pass.
    // This number makes that fail.
    EXPECT_GT(found, 400U);
}

// A missing one would read English. What players agree to stands in more languages than the game.
TEST(ContentTexts, StandInEveryLanguageOnce) {
    const auto english = KeysOf(Content / "texts/English");
    const auto consent = KeysOf(Content / "texts/English/consent.txt");
    // A set drops repeated keys, so a key that stands twice makes it smaller than the list.
    EXPECT_EQ(english.size(), std::set(english.begin(), english.end()).size());
    for (const auto& language : std::filesystem::directory_iterator(Content / "texts")) {
        // A language with a single file has only the consent and is compared with that file alone.
        const bool complete = ListFiles(language.path()).size() > 1;
        EXPECT_THAT(KeysOf(language.path()), testing::ContainerEq(complete ? english : consent)) << language.path();
    }
}
