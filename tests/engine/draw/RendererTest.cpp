#include "engine/draw/Renderer.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>

#include "engine/base/Clock.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Renderers.h"
#include "engine/scene/Scene.h"

namespace Engine {
namespace {

// One letter per pixel, so that small pictures read as text.
constexpr std::pair<char, uint32_t> Inks[] = {{'.', 0x000000FF}, {'r', 0xFF0000FF}, {'g', 0x00FF00FF},
                                              {'b', 0x0000FFFF}, {'w', 0xFFFFFFFF}, {'y', 0xFFFF00FF}};

Picture Paint(const std::vector<std::string>& rows) {
    Picture picture(static_cast<int>(rows.front().size()), static_cast<int>(rows.size()));
    std::byte* pixel = picture.Pixels.data();
    for (const std::string& row : rows) {
        for (const char letter : row) {
            for (const auto& [ink, rgba] : Inks) {
                if (ink != letter) continue;
                for (int channel = 0; channel < 4; ++channel) pixel[channel] = std::byte(rgba >> (24 - 8 * channel));
            }
            pixel += 4;
        }
    }
    return picture;
}

std::vector<std::string> Read(const Picture& picture) {
    std::vector<std::string> rows(picture.Height, std::string(picture.Width, '?'));
    for (int index = 0; index < picture.Width * picture.Height; ++index) {
        uint32_t rgba = 0;
        for (int channel = 0; channel < 4; ++channel) {
            rgba = rgba << 8 | std::to_integer<uint32_t>(picture.Pixels[size_t{4} * index + channel]);
        }
        for (const auto& [ink, known] : Inks) {
            if (known == rgba) rows[index / picture.Width][index % picture.Width] = ink;
        }
    }
    return rows;
}

SpritePointer MakeSprite(const std::vector<std::string>& rows, Vector2 pivot = {0, 0}) {
    return Sprite::Whole(std::make_shared<Texture>("test", Paint(rows)), pivot);
}

// A scene of 8 × 4 pixels in which one unit is one pixel and (0, 0) the lower left corner.
class RendererTest : public testing::Test {
protected:
    RendererTest() {
        renderer.Background = {0, 0, 0, 1};
        SceneObject& eye = scene.Add("camera");
        eye.SetLocalPosition({4, 2, -10});
        eye.Add<Camera>().SetSize(2);
    }
    SpriteRenderer& Add(const SpritePointer& sprite, Vector3 position) {
        SceneObject& object = scene.Add("sprite");
        object.SetLocalPosition(position);
        auto& shown = object.Add<SpriteRenderer>();
        shown.SetSprite(sprite);
        return shown;
    }
    std::vector<std::string> Draw() {
        renderer.DrawFrame();
        return Read(renderer.Screenshot());
    }

    Clock clock;
    Tasks tasks{clock};
    Scene scene{tasks};
    Renderer renderer{Renderer::Output::Memory, 8, 4};
};

using Rows = std::vector<std::string>;

TEST_F(RendererTest, DrawsSpritesAtTheirPlaceAndMirrorsThem) {
    const SpritePointer corner = MakeSprite({"rg", "bw"});
    Add(corner, {1, 1, 0});
    EXPECT_EQ(Draw(), (Rows{"........", ".rg.....", ".bw.....", "........"}));
    Add(corner, {7, 1, 0}).Host().SetLocalScale({-1, 1, 1});
    EXPECT_EQ(Draw(), (Rows{"........", ".rg..gr.", ".bw..wb.", "........"}));
}

}  // namespace
}  // namespace Engine
