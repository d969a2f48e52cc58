#pragma once

#include <array>
#include <string>
#include <vector>

#include "engine/draw/Renderers.h"
#include "engine/scene/Component.h"
#include "park/model/Cell.h"

namespace Verantis::Pavilo {

struct HitTestMessage;

// What the park shows on the ground while the player places something: a grid, the cells that the object takes, green
// or red, and four arrows around it, which move it when they are tapped.
class PlacementOverlay : public Component {
public:
    void OnCreated() override;
    void OnFrame(float gameSeconds) override;

private:
    struct Layer {
        std::string Picture;
        Color Tint;
        Mesh Shown = {};
        Ref<MeshRenderer> Renderer = {};
    };
    Layer MakeLayer(const char* picture, Color tint);
    void Show(Layer& layer, Mesh mesh);
    void Draw(const Layer& layer) const;
    void ShowGrid(bool shown);
    void ShowArrows(const std::vector<Cell>& cells);
    bool IsOnArrow(Vector3 ground, size_t index) const;
    void AnswerTap(const HitTestMessage& message);

    Layer grid, valid, invalid, paths;
    std::array<Layer, 4> arrows;
    Rectangle2D framed;  // By the arrows; empty: there are none.
    float seconds = 0;
};

}  // namespace Verantis::Pavilo
