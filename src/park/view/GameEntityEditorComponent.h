#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "core/MessageBus.h"
#include "engine/scene/Component.h"
#include "park/model/Cell.h"
#include "park/model/GameEntity.h"

namespace Engine {
class DeveloperGui;
class MeshRenderer;
}  // namespace Engine

namespace Verantis::Pavilo {

// Whoever shows the component puts its pictures up anew.
struct ComponentEditedMessage : MessageBase {
    std::string Component;
};

// For those who draw: shows how the pictures of a tapped object are placed, lets them be changed, and writes them back
// into the definitions. All objects of the component change at once.
class GameEntityEditorComponent : public Component {
public:
    explicit GameEntityEditorComponent(std::filesystem::path definitions) : folder(std::move(definitions)) {}
    void OnCreated() override;

    void Select(const GameEntityPointer& entity);
    void Save();

private:
    // One picture within its component.
    struct Choice {
        std::string Component;
        size_t Visual = 0;
        size_t Element = 0;
        Cell Offset;
        std::string SpriteName;
        bool Flipped = false;
    };
    std::vector<Choice> Choices() const;
    void Choose(size_t index);
    void Change(const Choice& choice, size_t property, const std::string& text);

    void Draw(DeveloperGui& gui);
    void DrawProperties(DeveloperGui& gui, const Choice& choice);
    void Outline(const std::vector<Choice>& choices) const;

    const std::filesystem::path folder;
    std::weak_ptr<GameEntity> selected;
    size_t chosen = 0;
    std::vector<std::string> texts;  // Of the chosen picture's properties, as they are being typed.
    std::string notice;
    float scrolled = 0;
    Ref<MeshRenderer> occupied, own;
};

}  // namespace Verantis::Pavilo
