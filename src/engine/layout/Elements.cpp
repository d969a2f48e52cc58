/*
 * Tells what a tag or a view's name stands for: a function that adds a widget to an object, or the
 * description of a view. Widgets come from a fixed table, views from one that grows with each call
 * of RegisterViewClass. The reader of layouts asks both, and takes from KnownElements the names to
 * suggest when a lookup fails. A view must be registered before a layout that names it is read.
 */
#include <map>

#include "engine/draw/Canvas.h"
#include "engine/layout/LayoutNode.h"
#include "engine/scene/SceneObject.h"
#include "engine/widgets/AnimateUITexture.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/DropDown.h"
#include "engine/widgets/Flow.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Interface.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/PageView.h"
#include "engine/widgets/PlayAnimation.h"
#include "engine/widgets/ProgressBar.h"
#include "engine/widgets/ScrollView.h"
#include "engine/widgets/TextInput.h"

// The elements that a layout may use, beside the layout files themselves and the views of the game.
namespace Engine {

namespace {

template <class T>
Widget& Add(SceneObject& object) {
    return object.Add<T>();
}

// Stands where a layout is broken: impossible to overlook.
class Broken : public Widget {
public:
    void Draw(Canvas& canvas) const override {
        canvas.Quad(Host().ToWorld(), LocalArea(), nullptr, {}, Color::FromHex(0xE0007FFF));
    }

protected:
    Vector2 Measure(float) const override { return {100, 100}; }
};

const std::map<std::string, AddWidget, std::less<>>& WidgetClasses() {
    // A tag needn't be the name of its class: "Input" adds a TextInput, "Space" a bare Widget.
    static const std::map<std::string, AddWidget, std::less<>> classes{
        {"AnimateUITexture", Add<AnimateUITexture>},
        {"Broken", Add<Broken>},
        {"Button", Add<Button>},
        {"Column", Add<Column>},
        {"DropDown", Add<DropDown>},
        {"Flow", Add<Flow>},
        {"Grid", Add<Grid>},
        {"Image", Add<Image>},
        {"Input", Add<TextInput>},
        {"Label", Add<Label>},
        {"PageView", Add<PageView>},
        {"Panel", Add<Panel>},
        {"Row", Add<Row>},
        {"SafeArea", Add<SafeArea>},
        {"ProgressBar", Add<ProgressBar>},
        {"ScrollBar", Add<ScrollBar>},
        {"ScrollView", Add<ScrollView>},
        {"Slider", Add<Slider>},
        {"Space", Add<Widget>},
        {"Stack", Add<Stack>},
        {"Table", Add<Table>},
        {"Toggle", Add<Toggle>},
    };
    return classes;
}

std::map<std::string, ViewClass, std::less<>>& ViewClasses() {
    // Made at the first call, so it is there even for a registration that runs before main from
    // another source file. A map keeps its entries in place as it grows, which lets a LayoutNode
    // hold plain pointers to them.
    static std::map<std::string, ViewClass, std::less<>> classes;
    return classes;
}

template <class Map>
auto* Look(const Map& map, const std::string& name) {
    const auto found = map.find(name);
    return found == map.end() ? nullptr : &found->second;
}

}  // namespace

static const Views<PlayAnimation> knownElements;

AddWidget FindWidgetClass(const std::string& tag) {
    const AddWidget* found = Look(WidgetClasses(), tag);
    return found ? *found : nullptr;
}

const ViewClass* FindViewClass(const std::string& name) { return Look(ViewClasses(), name); }

void RegisterViewClass(ViewClass view) {
    // Copied first, because the call below moves the view away while the message still needs the
    // name.
    const std::string name = view.Name;
    if (!ViewClasses().try_emplace(name, std::move(view)).second) {
        throw std::logic_error("Two views are called " + name + ": layouts can't tell them apart.");
    }
}

std::vector<std::string_view> KnownElements() {
    // The reader handles these two tags itself, so neither table has them. The result points into
    // the keys of the tables and copies no text.
    std::vector<std::string_view> names{"Slot", "Template"};
    for (const auto& [name, add] : WidgetClasses()) names.emplace_back(name);
    for (const auto& [name, view] : ViewClasses()) names.emplace_back(name);
    return names;
}

}  // namespace Engine
