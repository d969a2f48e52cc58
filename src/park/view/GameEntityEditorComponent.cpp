/*
 * Shows a panel for the selected entity in which the placement of its pictures can be edited live.
 * Each Draw asks Choices anew for the pictures, outlines the chosen one on the ground and passes
 * it to DrawProperties. A text that differs after the fields were drawn goes to Change, which
 * replaces the component's definition in the repository and announces it, so that drawn entities
 * are rebuilt. Save writes the definition from the repository to the XML files. Choose empties
 * texts, which makes DrawProperties read them again.
 */
#include "park/view/GameEntityEditorComponent.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "engine/app/Application.h"
#include "engine/base/Contains.h"
#include "engine/data/Text.h"
#include "engine/draw/Renderers.h"
#include "engine/scene/SceneObject.h"
#include "engine/widgets/DeveloperGui.h"
#include "engine/widgets/Interface.h"
#include "park/model/CameraMessages.h"
#include "park/model/RenderModules.h"
#include "park/model/SpatialModule.h"
#include "park/view/DefinitionSource.h"
#include "park/view/Visuals.h"
#include "park/view/menu/ContextMenu.h"

namespace Verantis::Pavilo {

namespace {

// --- What can be changed

struct Edited {
    // These refer into one definition, so they must not outlive it or a change to its lists.
    GameObjectComponentDefinition& Component;
    VisualObjectDefinition& Visual;
    VisualElementDefinition& Element;
};

// One row of the panel. Values travel as text in both directions, so numbers, names and types
// share the same fields and the same comparison.
struct Property {
    const char* Name;
    std::function<std::string(const Edited&)> Read;
    std::function<void(const Edited&, const std::string&)> Write;  // What makes no sense there changes nothing.
    // Left empty for free text, where DrawProperties puts a blank label instead of the buttons.
    std::function<std::string(const std::string&, int steps)> Step = {};
};

// The field function returns a reference to the member, so one function serves for reading and
// writing, and the member's type decides the conversion.
template <class Field>
Property Number(const char* name, double step, Field field) {
    static constexpr double Farthest = 10'000;
    return {name, [field](const Edited& edited) { return NumberText(static_cast<float>(field(edited))); },
            [field](const Edited& edited, const std::string& text) {
                const auto number = ParseNumber(text);
                // Half-typed input leaves the definition as it was, while the text field keeps
                // what was typed.
                if (!number || !std::isfinite(*number)) return;
                auto& value = field(edited);
                // Clamped before the cast, since converting a double beyond the range of an int is
                // undefined. 20000 becomes 10000, and an int field cuts 2.7 down to 2.
                value = static_cast<std::decay_t<decltype(value)>>(std::clamp(*number, -Farthest, Farthest));
            },
            [step](const std::string& text, int steps) {
                // Text that is no number counts as 0, so one "+" with a step of 1 gives 1.
                const double sum = ParseNumber(text).value_or(0) + steps * step;
                // Rounding to hundredths keeps repeated steps of 0.05 free of trailing digits. It
                // also shortens typed values: 1.234 goes to 1.28.
                return NumberText(std::round(sum * 100) / 100);
            }};
}

template <class Field>
Property Text(const char* name, Field field) {
    // The field function must return a reference here: with a copy, the assignment would still
    // compile and change nothing. Any text is accepted, even an empty one.
    return {name, [field](const Edited& edited) { return field(edited); },
            [field](const Edited& edited, const std::string& text) { field(edited) = text; }};
}

// An unknown type gives the size of the list, 4, which callers must expect.
size_t TypeIndex(const std::string& type) {
    return static_cast<size_t>(std::ranges::find(ElementTypes, type) - ElementTypes.begin());
}

Property ElementType() {
    return {"Type", [](const Edited& edited) { return edited.Element.Type; },
            [](const Edited& edited, const std::string& text) {
                // While a name is being typed, as in "pref", the definition keeps its former type.
                if (TypeIndex(text) < ElementTypes.size()) edited.Element.Type = text;
            },
            [](const std::string& text, int steps) -> std::string {
                const int count = static_cast<int>(ElementTypes.size());
                // Adding the count keeps the sum from going negative before the remainder is
                // taken. From "image", one step back is 0 - 1 + 4 = 3, "colored". From an unknown
                // type, one step on is 4 + 1 + 4 = 9, which leads to 1, "movieclip".
                const int next = static_cast<int>(TypeIndex(text)) + steps + count;
                return ElementTypes.at(static_cast<size_t>(next % count));
            }};
}

const std::vector<Property>& Properties() {
    // The position in this list is the row in the panel, the index into texts and the property
    // number that Change takes.
    static const std::vector<Property> properties{
        Number("XOffset", 1, [](const Edited& edited) -> int& { return edited.Element.OffsetX; }),
        Number("YOffset", 1, [](const Edited& edited) -> int& { return edited.Element.OffsetY; }),
        Number("Scale", 0.05, [](const Edited& edited) -> float& { return edited.Element.Scale; }),
        Number("Cell X", 1, [](const Edited& edited) -> int& { return edited.Element.Place.X; }),
        Number("Cell Y", 1, [](const Edited& edited) -> int& { return edited.Element.Place.Y; }),
        ElementType(),
        Text("Suffix", [](const Edited& edited) -> std::string& { return edited.Element.Suffix; }),
        Text("Object id", [](const Edited& edited) -> std::string& { return edited.Visual.Id; }),
        Text("Component type", [](const Edited& edited) -> std::string& { return edited.Component.Type; })};
    return properties;
}

// --- Lines on the ground

constexpr Color HalfWhite{1, 1, 1, 0.5F}, HalfRed{1, 0, 0, 0.5F};

// Adds a flat strip as one quad. From (0, 0, 0) to (1, 0, 0) the side is (0, 0, 0.03), so the
// strip is 0.06 wide. The ends must differ in x or z, or the division is by zero.
void AddLine(Mesh& mesh, Vector3 from, Vector3 to) {
    constexpr float HalfWidth = 0.03F;
    const Vector3 way = to - from;
    const Vector3 side = Vector3{-way.z, 0, way.x} * (HalfWidth / std::hypot(way.x, way.z));
    for (const Vector3 corner : {from + side, to + side, to - side, from - side}) {
        // Taken before the vertex is added, so the size is the index that the vertex will get.
        mesh.Quads.push_back(static_cast<int>(mesh.Vertices.size()));
        mesh.Vertices.push_back(corner);
        mesh.TextureCoordinates.emplace_back();
    }
}

void AddOutline(Mesh& mesh, Cell cell) {
    const std::array<Cell, 4> corners{cell, cell + Cell{1, 0}, cell + Cell{1, 1}, cell + Cell{0, 1}};
    for (size_t index = 0; index < corners.size(); ++index) {
        // The remainder closes the ring: corner 3 leads back to corner 0.
        AddLine(mesh, corners.at(index).ToVector3(), corners.at((index + 1) % corners.size()).ToVector3());
    }
}

MeshRenderer& MakeLines(SceneObject& host, int order) {
    auto& renderer = host.AddChild("lines").Add<MeshRenderer>();
    renderer.SetRenderQueue(Drawable::Overlay);
    renderer.SetSortingOrder(order);
    return renderer;
}

GameComponentRepository& Components() { return *Service<GameComponentRepository>(); }

}  // namespace

void GameEntityEditorComponent::OnCreated() {
    occupied = &MakeLines(Host(), 1);
    // The higher order puts the red cell over the white outlines.
    own = &MakeLines(Host(), 2);
    DeveloperGui::Of(Application::Current().GetInterface()).Drawing.Connect(this, &GameEntityEditorComponent::Draw);
    // What opens its menu is what the player means; other things, such as visitors, are only seen under the finger.
    auto& bus = *Service<IMessageBus>();
    bus.Subscribe<HitTestMessage>(this, [this](const HitTestMessage& message) {
        if (!message.Result.Handled && !message.Result.Entities.empty()) Select(message.Result.Entities.front());
    });
    bus.Subscribe<ShowContextMenuMessage>(this, [this](const auto& message) { Select(message.Entity); });
}

void GameEntityEditorComponent::Select(const GameEntityPointer& entity) {
    // Held weakly, so the selection does not keep a removed entity alive. A null entity empties
    // the panel and the outlines.
    selected = entity;
    notice.clear();
    Choose(0);
}

// --- The pictures of the object

std::vector<GameEntityEditorComponent::Choice> GameEntityEditorComponent::Choices() const {
    // Choices name the component by id and the picture by indexes, because Change replaces the
    // definition and pointers into the old one could not be relied on.
    std::vector<Choice> choices;
    const GameEntityPointer entity = selected.lock();
    if (!entity || entity->Disposed()) return choices;
    std::vector<const VisualElementDefinition*> known;  // A fence repeats its pieces.
    for (const VisualPiece& piece : PiecesOf(*entity, Components())) {
        // Compared by address: a repeated element is listed once, with the offset and flip of its
        // first piece.
        if (Contains(known, piece.Element)) continue;
        known.push_back(piece.Element);
        const auto& visuals = piece.Component->VisualObjects;
        for (size_t visual = 0; visual < visuals.size(); ++visual) {
            const auto& elements = visuals[visual].Elements;
            for (size_t element = 0; element < elements.size(); ++element) {
                if (&elements[element] != piece.Element) continue;
                choices.push_back(
                    {piece.Component->Id, visual, element, piece.Offset, piece.SpriteName, piece.Flipped});
            }
        }
    }
    return choices;
}

void GameEntityEditorComponent::Choose(size_t index) {
    chosen = index;
    texts.clear();
}

// The checked access throws when the indexes no longer fit the definition.
static Edited At(GameObjectComponentDefinition& component, size_t visual, size_t element) {
    VisualObjectDefinition& object = component.VisualObjects.at(visual);
    return {component, object, object.Elements.at(element)};
}

void GameEntityEditorComponent::Change(const Choice& choice, size_t property, const std::string& text) {
    // The edit is made in a copy, so whoever still holds the present definition does not see it
    // change underneath.
    const auto changed = std::make_shared<GameObjectComponentDefinition>(*Components().GetEntry(choice.Component));
    Properties().at(property).Write(At(*changed, choice.Visual, choice.Element), text);
    Components().AddDefinition(changed->Id, changed);
    notice = "Not saved yet";
    // Published only after the repository has the new definition, because the rebuild that follows
    // reads it from there.
    Service<IMessageBus>()->Publish(ComponentEditedMessage(this, changed->Id));
}

void GameEntityEditorComponent::Save() {
    const std::vector<Choice> choices = Choices();
    // The entity may have gone or lost pictures since it was chosen.
    if (chosen >= choices.size()) return;
    const std::string& id = choices[chosen].Component;
    try {
        const int files = SaveComponent(*Components().GetEntry(id), folder);
        notice = files ? "Saved" : "No xml file containing " + id + " found";
        if (!files) Logger::Log(notice, LogLevel::Error);
    } catch (const std::exception& error) {
        // A failed write ends as a notice in the panel. The edit stays in the repository, so
        // saving can be tried again.
        notice = std::string("Not saved: ") + error.what();
    }
}

// --- The panel

void GameEntityEditorComponent::Draw(DeveloperGui& gui) {
    const std::vector<Choice> choices = Choices();
    // Called before the check for empty choices, because it also clears the lines when nothing is
    // selected any more.
    Outline(choices);
    if (choices.empty()) return;
    if (chosen >= choices.size()) Choose(0);

    const GameEntityPointer entity = selected.lock();
    gui.ScrollArea({10, 130, 330, 124}, scrolled, [&] {
        gui.Label(entity->Renderer->SpriteName + " " + entity->Spatial->Anchor().ToString());
        for (size_t index = 0; index < choices.size(); ++index) {
            const Color ink = index == chosen ? Color{1, 0.9F, 0.3F, 1} : Color{1, 1, 1, 1};
            // A click takes effect in this same frame: DrawProperties below sees the new index and
            // the emptied texts.
            if (gui.Button(choices[index].SpriteName + " (" + choices[index].Component + ")", 320, ink)) Choose(index);
        }
    });
    DrawProperties(gui, choices[chosen]);
}

void GameEntityEditorComponent::DrawProperties(DeveloperGui& gui, const Choice& choice) {
    const std::vector<Property>& properties = Properties();
    if (texts.empty()) {
        // Edited needs writable references, so the values are read from a copy.
        GameObjectComponentDefinition component = *Components().GetEntry(choice.Component);
        for (const Property& property : properties) {
            texts.push_back(property.Read(At(component, choice.Visual, choice.Element)));
        }
    }
    const float top = 258;
    // Nine properties give 9 * 23 + 6 = 213, which puts the save area at 258 + 213 + 4 = 475.
    const float height = 23 * static_cast<float>(properties.size()) + 6;
    // Kept from before the buttons and fields are drawn, since both write straight into texts.
    const std::vector<std::string> before = texts;
    const auto steps = [&](const char* sign, int count) {
        for (size_t index = 0; index < properties.size(); ++index) {
            if (!properties[index].Step) {
                // Fills the row, so that the buttons below stay level with their fields.
                gui.Label("");
            } else if (gui.Button(sign)) {
                texts[index] = properties[index].Step(texts[index], count);
            }
        }
    };
    gui.Area({10, top, 130, height}, [&] {
        for (const Property& property : properties) gui.Label(property.Name);
    });
    gui.Area({140, top, 30, height}, [&] { steps("-", -1); });
    gui.Area({170, top, 140, height}, [&] {
        for (std::string& text : texts) gui.TextField(text);
    });
    gui.Area({310, top, 30, height}, [&] { steps("+", 1); });
    for (size_t index = 0; index < texts.size(); ++index) {
        // Each call starts from the definition now in the repository, so two changes in one frame
        // both last. The texts are not read back: 20000 stays in the field although 10000 was
        // stored.
        if (texts[index] != before[index]) Change(choice, index, texts[index]);
    }
    gui.Area({10, top + height + 4, 330, 52}, [&] {
        if (gui.Button("Save")) Save();
        gui.Label(notice);
    });
}

void GameEntityEditorComponent::Outline(const std::vector<Choice>& choices) const {
    Mesh white, red;
    const GameEntityPointer entity = selected.lock();
    // Choices are empty without a live entity, so this test also guards the entity used below.
    if (chosen < choices.size()) {
        for (const Cell cell : entity->Spatial->OccupiedCells()) AddOutline(white, cell);
        const Choice& choice = choices[chosen];
        const auto& visual = Components().GetEntry(choice.Component)->VisualObjects.at(choice.Visual);
        const Cell place = visual.Elements.at(choice.Element).Place;
        // A flipped piece swaps the axes of its place. With anchor (5, 5), no offset and place (1,
        // 2), the cell is (7, 6) instead of (6, 7).
        const Cell cell = entity->Spatial->Anchor() + choice.Offset + (choice.Flipped ? Cell{place.Y, place.X} : place);
        AddOutline(red, cell);
        // Both diagonals cross out the cell, which tells it from the others that the entity
        // occupies.
        AddLine(red, cell.ToVector3(), (cell + Cell{1, 1}).ToVector3());
        AddLine(red, (cell + Cell{1, 0}).ToVector3(), (cell + Cell{0, 1}).ToVector3());
    }
    occupied->Show(white, {.MainTexture = nullptr, .TextureOffset = {}, .Tint = HalfWhite});
    own->Show(red, {.MainTexture = nullptr, .TextureOffset = {}, .Tint = HalfRed});
}

}  // namespace Verantis::Pavilo
