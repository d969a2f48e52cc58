#pragma once

#include "engine/draw/Renderers.h"
#include "park/model/Cell.h"

namespace Verantis::Pavilo {

// Shade over the land around a park, and haze further out: the eye stays with the zoo. The picture "surroundings_haze"
// says from left to right what lies over the land from the park's edge on.
class HazeRenderComponent : public Component {
public:
    void OnCreated() override;
    void Cover(const Rectangle2D& newPark);  // All around it.

private:
    void Show();

    Rectangle2D park;
    Ref<MeshRenderer> renderer;
};

}  // namespace Verantis::Pavilo
