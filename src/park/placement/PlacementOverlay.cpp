/*
 * Draws the ground aids of placement as flat meshes, one Layer for each picture and tint. Bus
 * messages and input signals set what a layer shows, Show stores that mesh, and Draw hands it to
 * the renderer or asks for the missing picture and runs again when a ResourceMessage brings it.
 * The arrows share one frame: ShowArrows sets it, OnFrame swings the arrows around it, and
 * AnswerTap tests taps against it and publishes a move. An empty frame turns both the swinging and
 * the tapping off.
 */
#include "park/placement/PlacementOverlay.h"

#include <algorithm>
#include <cmath>

#include "core/ServiceLocator.h"
#include "core/content/Repositories.h"
#include "core/content/ResourceManager.h"
#include "engine/scene/SceneObject.h"
#include "park/model/CameraMessages.h"
#include "park/model/CellSet.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkMessages.h"
#include "park/placement/PathPlan.h"
#include "park/placement/PlacementMessages.h"
#include "park/view/InputManager.h"

namespace Verantis::Pavilo {

namespace {

constexpr Color GridTint{1, 1, 1, 1};
constexpr Color ValidTint{0.45F, 0.95F, 0.35F, 0.9F};
constexpr Color InvalidTint{1, 0.3F, 0.22F, 0.9F};
constexpr float GridTextureCells = 8;

// A piece of the ground, its picture turned so that its top looks into the direction.
void AddPiece(Mesh& mesh, Vector2 from, Vector2 size, Cell direction = {0, -1}, Vector2 repeats = {1, 1}) {
    // Taken before any vertex is added, so the indices of this piece stay right when the mesh
    // already holds others.
    const int first = static_cast<int>(mesh.Vertices.size());
    const Vector2 to = from + size;
    // Cells count Y upwards while the world goes along negative z, hence the minus signs.
    const std::array<Vector3, 4> corners{
        {{from.x, 0, -from.y}, {to.x, 0, -from.y}, {to.x, 0, -to.y}, {from.x, 0, -to.y}}};
    std::array<Vector2, 4> texture{{{0, repeats.y}, {repeats.x, repeats.y}, {repeats.x, 0}, {0, 0}}};
    constexpr int AsDrawn = 1;  // Of Directions.
    const auto turned = std::ranges::find(Directions, direction) - Directions.begin();
    // Turns the picture by quarter turns. Entry 1 of Directions gives (1 + 4 - 1) % 4 = 0, no
    // turn; entry 3 gives 2, upside down.
    std::ranges::rotate(texture, texture.begin() + (AsDrawn + 4 - turned) % 4);
    for (size_t corner = 0; corner < corners.size(); ++corner) {
        mesh.Vertices.push_back(corners[corner]);
        mesh.TextureCoordinates.push_back(texture[corner]);
        mesh.Quads.push_back(first + static_cast<int>(corner));
    }
}

// A size below 1 leaves the square at the low corner of its cell, it isn't centred.
Mesh Squares(const std::vector<Cell>& cells, float size = 1) {
    Mesh mesh;
    for (const Cell cell : cells) {
        AddPiece(mesh, {static_cast<float>(cell.X), static_cast<float>(cell.Y)}, {size, size});
    }
    return mesh;
}

// The shorter side in cells, kept within limits: a frame of 1 by 3 gets 1.6, 2 by 2 gets 2, and 5
// by 4 gets 2.4.
float ArrowSize(Rectangle2D framed) {
    constexpr float Smallest = 1.6F;
    constexpr float Largest = 2.4F;
    return std::clamp(static_cast<float>(std::min(framed.Width, framed.Height)), Smallest, Largest);
}

// Beside the middle of its side.
Vector2 ArrowPlace(Rectangle2D framed, Cell direction) {
    // One axis at a time. With X = 10 and a 3 by 3 frame the size is 2.4: the arrow to the right
    // starts at 13, the left one at 7.6, and those above and below at 10.3.
    const auto along = [&](int step, int low, int length) {
        const float size = ArrowSize(framed);
        if (step > 0) return static_cast<float>(low + length);
        if (step < 0) return static_cast<float>(low) - size;
        return static_cast<float>(low) + (static_cast<float>(length) - size) / 2;
    };
    return {along(direction.X, framed.X, framed.Width), along(direction.Y, framed.Y, framed.Height)};
}

constexpr int BehindWhatIsHeld = 2;

void PutOnGround(MeshRenderer& renderer) {
    renderer.SetRenderQueue(Drawable::GroundBorder + 1);
    renderer.SetSortingOrder(0);
}

void PutOnTop(MeshRenderer& renderer, int order) {
    renderer.SetRenderQueue(Drawable::Overlay);
    renderer.SetSortingOrder(order);
}

}  // namespace

void PlacementOverlay::OnCreated() {
    grid = MakeLayer("overlay_grid", GridTint);
    valid = MakeLayer("overlay_cell", ValidTint);
    invalid = MakeLayer("overlay_cell", InvalidTint);
    paths = MakeLayer("overlay_path", {1, 1, 1, 1});
    PutOnTop(*invalid.Renderer, RedCells);  // An object may cover all of its cells.
    PutOnTop(*paths.Renderer, Obstacles);
    for (size_t index = 0; index < arrows.size(); ++index) {
        // Arrows towards negative X or Y get the lower sorting order, the other two the one of the
        // signs.
        const bool isBehind = Directions[index].X < 0 || Directions[index].Y < 0;
        arrows[index] = MakeLayer("overlay_arrow", {1, 1, 1, 1});
        PutOnTop(*arrows[index].Renderer, isBehind ? BehindWhatIsHeld : ArrowsAndSigns);
    }

    auto& bus = *Service<IMessageBus>();
    bus.Subscribe<ShowGridMessage>(this, [this](const auto&) { ShowGrid(true); });
    const Service<InputManager> input;
    // Runs on both signals, because either the hands or the mode may be the last to return to
    // rest. The grid goes only when both have.
    const auto rest = [this, input] {
        if (input->IsDefaultInputMode() && !input->HandsAreFull()) ShowGrid(false);
    };
    input->OnHandsChanged.Connect(this, rest);
    input->OnInputModeChanged.Connect(this, rest);  // One that finds nothing to do never fills the hands.
    // Builds a visible grid anew for the changed area; a hidden one stays hidden.
    bus.Subscribe<ParkResizeMessage>(this, [this](const auto&) { ShowGrid(!grid.Shown.Quads.empty()); });
    bus.Subscribe<ShowValidCellsMessage>(this, [this](const ShowValidCellsMessage& message) {
        // The layer is moved before it is drawn, as each message may place the green cells
        // differently.
        message.InFront ? PutOnTop(*valid.Renderer, BehindWhatIsHeld) : PutOnGround(*valid.Renderer);
        Show(valid, Squares(message.Cells));
    });
    bus.Subscribe<ShowInvalidCellsMessage>(this,
                                           [this](const auto& message) { Show(invalid, Squares(message.Cells)); });
    bus.Subscribe<ShowObstaclesMessage>(this,
                                        [this](const auto& message) { Show(paths, Squares(message.Paths, PathSize)); });
    bus.Subscribe<ShowMoveArrowsMessage>(this, [this](const auto& message) { ShowArrows(message.Cells); });
    bus.Subscribe<HitTestMessage>(this, &PlacementOverlay::AnswerTap);
    bus.Subscribe<ResourceMessage>(this, [this](const ResourceMessage& message) {
        // Several layers share a picture, such as the green and red cells, so the search doesn't
        // stop at the first match. Layers with nothing to show just stay disabled.
        for (const Layer* layer : {&grid, &valid, &invalid, &paths, &arrows[0], &arrows[1], &arrows[2], &arrows[3]}) {
            if (layer->Picture == message.SpriteName) Draw(*layer);
        }
    });
}

PlacementOverlay::Layer PlacementOverlay::MakeLayer(const char* picture, Color tint) {
    auto& renderer = Host().AddChild(picture).Add<MeshRenderer>();
    PutOnGround(renderer);
    return {picture, tint, {}, &renderer};
}

void PlacementOverlay::Show(Layer& layer, Mesh mesh) {
    layer.Shown = std::move(mesh);
    Draw(layer);
}

// Needs the member itself and not a copy, since the grid is recognised by its address and is the
// one layer whose texture repeats.
void PlacementOverlay::Draw(const Layer& layer) const {
    const auto& textures = *Service<TextureRepository>();
    layer.Renderer->SetEnabled(!layer.Shown.Quads.empty());
    if (layer.Shown.Quads.empty()) return;
    if (!textures.Contains(layer.Picture)) {
        // Nothing is lost by leaving here: Shown keeps the mesh until the picture is there.
        return Service<IResourceManager>()->LoadResource(layer.Picture);
    }
    layer.Renderer->Show(layer.Shown, {.MainTexture = textures.GetEntry(layer.Picture).Textures.front(),
                                       .TextureOffset = {},
                                       .Tint = layer.Tint,
                                       .Repeat = &layer == &grid});
}

void PlacementOverlay::ShowGrid(bool shown) {
    Mesh mesh;
    if (shown) {
        const Rectangle2D park = Service<IInstanceManager>()->Own().Park->ParkData().Area();
        const Vector2 size{static_cast<float>(park.Width), static_cast<float>(park.Height)};
        // One repeat covers 8 cells, so a park 40 cells wide repeats the picture 5 times and the
        // lines stay on the cells.
        AddPiece(mesh, {static_cast<float>(park.X), static_cast<float>(park.Y)}, size, {0, -1},
                 size * (1 / GridTextureCells));
    }
    Show(grid, std::move(mesh));
}

// --- Arrows

void PlacementOverlay::ShowArrows(const std::vector<Cell>& cells) {
    framed = CellSet(cells).Bounds();
    // The other methods take an area of 0 as "no arrows", so this doesn't depend on the bounds of
    // an empty set.
    if (cells.empty()) framed = {};
    seconds = 0;
    for (size_t index = 0; index < arrows.size(); ++index) {
        Mesh mesh;
        const float size = ArrowSize(framed);
        if (!cells.empty()) AddPiece(mesh, ArrowPlace(framed, Directions[index]), {size, size}, Directions[index]);
        // Also called with an empty mesh, which is what hides the arrows.
        Show(arrows[index], std::move(mesh));
    }
}

// They swing outwards and back.
void PlacementOverlay::OnFrame(float gameSeconds) {
    if (framed.Area() == 0) return;
    constexpr float Pace = 4;
    seconds += gameSeconds;
    // Up to 0.15 of the arrow's size, so 0.3 cells for a size of 2. The absolute sine never pulls
    // an arrow into the frame, and one swing takes pi / 4, about 0.8 seconds.
    const float swing = std::abs(std::sin(seconds * Pace)) * 0.15F * ArrowSize(framed);
    for (size_t index = 0; index < arrows.size(); ++index) {
        const Cell way = Directions[index];
        arrows[index].Renderer->Host().SetLocalPosition(
            {static_cast<float>(way.X) * swing, 0, -static_cast<float>(way.Y) * swing});
    }
}

// On its picture, wherever that swings: beside it the player means the ground.
bool PlacementOverlay::IsOnArrow(Vector3 ground, size_t index) const {
    constexpr float ShaftEnds = -0.1F;  // Shares of its size from its middle, with a little room for the finger.
    constexpr float HalfShaft = 0.2F;
    const Cell way = Directions.at(index);
    // Local coordinates take the swing out again, so the resting place from ArrowPlace can be
    // used.
    const Vector3 point = arrows.at(index).Renderer->Host().WorldToLocal(ground);
    const Vector2 place = Vector2{point.x, -point.z} - ArrowPlace(framed, way);
    const Vector2 fromMiddle = place * (1 / ArrowSize(framed)) - Vector2{0.5F, 0.5F};
    // Along the arrow, from -0.5 at its tail to 0.5 at its tip; aside is the distance across it.
    const float ahead = fromMiddle.x * static_cast<float>(way.X) + fromMiddle.y * static_cast<float>(way.Y);
    const float aside = fromMiddle.x * static_cast<float>(way.Y) - fromMiddle.y * static_cast<float>(way.X);
    // The shaft is 0.2 wide to each side. The head begins at 0.06 + 0.6 / 2 = 0.36 and narrows to
    // 0.06 at the tip.
    const float halfWidth = ahead < ShaftEnds ? HalfShaft : 0.06F + (0.5F - ahead) / 2;
    return std::abs(ahead) <= 0.5F && std::abs(aside) <= halfWidth;
}

void PlacementOverlay::AnswerTap(const HitTestMessage& message) {
    if (framed.Area() == 0 || message.Result.Handled) return;
    for (size_t index = 0; index < arrows.size(); ++index) {
        if (!IsOnArrow(message.Ray.OnGround(), index)) continue;
        // Set before publishing, so the tap already counts as answered when listeners react to the
        // move.
        message.Result.Handled = true;
        return Service<IMessageBus>()->Publish(MoveArrowClickedMessage(this, Directions.at(index)));
    }
}

}  // namespace Verantis::Pavilo
