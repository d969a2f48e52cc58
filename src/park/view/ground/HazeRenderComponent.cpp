/*
 * Lays a flat mesh around the park, with a hole where the park is, and colours it by distance: the
 * further out a vertex, the further right it reads in the picture. Cover keeps the park and shows
 * the mesh at once if the picture is loaded; otherwise it asks for it, and the ResourceMessage
 * leads to Show. OnCreated has to come before both, since it sets the renderer.
 */
#include "park/view/ground/HazeRenderComponent.h"

#include <algorithm>
#include <cmath>

#include "core/ServiceLocator.h"
#include "core/content/Repositories.h"
#include "core/content/ResourceManager.h"
#include "engine/draw/Stage.h"
#include "engine/scene/SceneObject.h"

namespace Verantis::Pavilo {

namespace {

constexpr const char* Picture = "surroundings_haze";
constexpr float Distances[] = {0, 2, 4, 7, 11, 16, 22, 30, 42, 60, 100};  // Cells from the park, where the mesh bends.

// Where it bends along one axis, from far before the park to far behind it.
std::vector<float> Bends(int first, int end) {
    // In ascending order: for a park from 0 to 40 they run -100, -60 … -2, 0, 40, 42 … 140.
    std::vector<float> bends;
    for (const float distance : Distances) bends.push_back(static_cast<float>(first) - distance);
    std::reverse(bends.begin(), bends.end());
    for (const float distance : Distances) bends.push_back(static_cast<float>(end) + distance);
    return bends;
}

float Outside(float place, int first, int end) {
    // 0 within the park, so beside it only the other axis counts.
    return std::max({0.0F, static_cast<float>(first) - place, place - static_cast<float>(end)});
}

Mesh Around(const Rectangle2D& park) {
    const std::vector<float> across = Bends(park.X, park.X2());
    const std::vector<float> down = Bends(park.Y, park.Y2());
    Mesh mesh;
    for (const float y : down) {
        for (const float x : across) {
            const float distance = std::hypot(Outside(x, park.X, park.X2()), Outside(y, park.Y, park.Y2()));
            mesh.Vertices.push_back({x, 0, -y});
            // At 30 cells this is 0.3. Diagonally the distance reaches about 141, hence the limit
            // of 1.
            mesh.TextureCoordinates.push_back({std::min(1.0F, distance / *std::rbegin(Distances)), 0.5F});
        }
    }
    // From here on the name means this number, 22, and no longer the function.
    constexpr int Bends = 2 * std::size(Distances);
    // Bend 10 is the park's near edge and bend 11 its far edge, so the quad between them is the
    // hole.
    constexpr int Middle = Bends / 2 - 1;  // There lies the park.
    for (int row = 0; row + 1 < Bends; ++row) {
        for (int column = 0; column + 1 < Bends; ++column) {
            if (row == Middle && column == Middle) continue;
            const int corner = row * Bends + column;
            // Around the quad, not row by row: the first one is 0, 1, 23, 22.
            mesh.Quads.insert(mesh.Quads.end(), {corner, corner + 1, corner + Bends + 1, corner + Bends});
        }
    }
    return mesh;
}

}  // namespace

void HazeRenderComponent::OnCreated() {
    renderer = &Host().Add<MeshRenderer>();
    renderer->SetSortingOrder(1);  // Over whatever grows there.
    renderer->SetRenderQueue(HazeQueue);
    auto& bus = *Service<IMessageBus>();
    bus.Subscribe<ResourceMessage>(this, [this](const auto& message) {
        if (message.SpriteName == Picture) Show();
    });
}

void HazeRenderComponent::Cover(const Rectangle2D& newPark) {
    // The same park again needs no new mesh.
    if (park == newPark) return;
    park = newPark;
    if (Service<TextureRepository>()->Contains(Picture)) return Show();
    Service<IResourceManager>()->LoadResource(Picture);
}

void HazeRenderComponent::Show() {
    const auto& textures = *Service<TextureRepository>();
    if (textures.Contains(Picture))
        renderer->Show(Around(park), {.MainTexture = textures.GetEntry(Picture).Textures.front(), .TextureOffset = {}});
}

}  // namespace Verantis::Pavilo
