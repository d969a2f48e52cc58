#pragma once

#include "engine/widgets/Image.h"

namespace Engine {

// A picture that wanders through its frame and comes in again on the other side: clouds, waves, stripes.
//
//     <AnimateUITexture sprite="clouds" stepX="0.001"/>
class AnimateUITexture : public Image {
public:
    Vector2 Step;  // In each frame, as a share of the picture: to the left, and downwards.

    void ListAttributes(Attributes& has) override;
    void OnFrame(float gameSeconds) override;
    void Draw(Canvas& canvas) const override;

private:
    Vector2 offset;
};

}  // namespace Engine
