#pragma once

#include <vector>

#include "ui/ViewModelBehavior.h"

namespace Engine {
class Widget;
}

namespace Verantis::Pavilo {

// Clouds over the park, which part while the camera comes down. See LoadingScreenMessages.h.
class ZoomCloudsEffect : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override;
    void OnFrame(float gameSeconds) override;

protected:
    void OnAwake() override;

private:
    void Close(bool animated);
    void Part();
    void Open();
    void MoveClouds(float seconds);
    void MoveCamera(float seconds);

    Ref<Widget> sky;
    Template cloud;
    std::vector<Ref<Widget>> clouds;  // Row by row.
    float tweenDuration = 2;          // Seconds
    float zoomSpeed = 0.3F;           // The share of the way that the camera covers in a thirtieth of a second.
    float openness = 1;               // 0: nothing is seen of the park.
    bool opening = true;
    float zoomTarget = 0;    // 0: the camera is the player's.
    float sizeAtHome = 0;    // Of the view that awaits who comes back; 0 at home.
    bool isLoading = false;  // The next park that stands opens them.
};

}  // namespace Verantis::Pavilo
