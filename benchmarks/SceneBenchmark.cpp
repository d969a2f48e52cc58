/*
 * Measures a synthetic park in two ways. Frame times whole steps of Park: clock, scene, tasks and
 * drawing. Draw leaves the park still, lets Record collect its triangles once through a Recorder,
 * and then times the renderer against a single SDL call with those triangles. Both rest on the
 * same Park, whose sprites share one texture so that one call can draw them all.
 */
#include <benchmark/benchmark.h>

#include <chrono>

#include "engine/base/Clock.h"
#include "engine/data/Files.h"
#include "engine/data/Random.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Device.h"
#include "engine/draw/Renderers.h"
#include "engine/draw/Stage.h"
#include "engine/scene/Scene.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Interface.h"
#include "tests/Folders.h"

// One frame of a park: 3,000 objects with sprites, 500 of them in view and 60 walking, below 300 widgets.
// All but rasterising (Frame) costs at most 15 % of a frame of 33 ms, and drawing it (Draw) at most 1.25 x what SDL
// needs for the same triangles in one call.
namespace Engine {
namespace {

// Keeps the triangles instead of drawing them.
class Recorder : public Canvas {
public:
    // Has to come before the drawables of a camera are drawn, since positions depend on this scale
    // and transform. Record calls it once for each camera.
    void Aim(const Camera& camera, int width, int height) {
        pixelsPerUnit = camera.PixelsPerUnit(height);
        toScreen = camera.ToPicture(width, height);
    }
    // Texture and blend mode are dropped, so what is recorded can be replayed faithfully only if
    // everything uses the same ones.
    void Triangles(const Texture*, std::span<const Vertex> newVertices, std::span<const int> newIndices, Blend,
                   float) override {
        // Taken before the insertion, because each batch counts its indices from 0. With 8
        // vertices already kept, the indices 0, 1, 2 become 8, 9, 10.
        const auto first = static_cast<int>(vertices.size());
        vertices.insert(vertices.end(), newVertices.begin(), newVertices.end());
        for (const int index : newIndices) indices.push_back(first + index);
    }
    std::vector<Vertex> vertices;
    std::vector<int> indices;
};

// Moves at one unit a second while its direction turns by one radian a second: a circle of radius
// 1, closed after about 6.3 seconds. Walkers therefore stay near their places, and about as many
// remain in view however long the benchmark runs.
struct Walker : Component {
    float phase = 0;
    void OnFrame(float gameSeconds) override {
        phase += gameSeconds;
        Host().SetLocalPosition(Host().LocalPosition() + Vector3{std::sin(phase), 0, std::cos(phase)} * gameSeconds);
    }
};

// The order of the members matters: tasks needs the clock, and scene needs the tasks. All of them,
// the sheet and the renderer included, exist before the constructor's body uses them.
struct Park {
    Park(int width, int height) : renderer(width, height) {
        for (const SpritePointer& sprite : sheet->Sprites) {
            const bool small = sprite->Area.width < 80 && sprite->Area.height < 80;
            // Sprites of other textures are left out, because Draw hands SDL a single texture for
            // all triangles.
            if (small && sprite->Source == sheet->Textures.front()) sprites.push_back(sprite);
        }
        const Quaternion facing = Quaternion::Euler({30, -45, 0});
        SceneObject& eye = scene.Add("camera");
        eye.SetLocalRotation(facing);
        // Fifty units back along its own turned axis, so that the origin lies in the middle of the
        // picture.
        eye.SetLocalPosition(facing.Rotate({0, 0, -50}));
        eye.Add<Camera>().SetSize(12);
        Random dice(19);
        for (int index = 0; index < 3000; ++index) {
            SceneObject& object = scene.Add("object");
            object.SetLocalRotation(facing);
            // Every sixth is in view; the others lie around.
            const float reach = index % 6 == 0 ? 10 : 100;
            // Indices 0, 6, 12 and so on, 500 in all, fall within 10 units of the origin on each
            // axis. The other 2,500 are spread from 50 to 250 on both axes, so the two groups
            // never mix.
            const float away = index % 6 == 0 ? 0 : 150;
            object.SetLocalPosition({dice.Between(-reach, reach) + away, 0, dice.Between(-reach, reach)});
            object.Add<SpriteRenderer>().SetSprite(sprites[static_cast<size_t>(index) % sprites.size()]);
            object.SetLocalScale({0.02F, 0.02F, 1});
            // 3000 / 50 = 60 walkers. Those whose index is also divisible by 6, every 150th, are
            // in view: 20 of them.
            if (index % 50 == 0) object.Add<Walker>();
        }
        Interface& interface = Interface::Create(scene, renderer);
        for (int index = 0; index < 300; ++index) {
            SceneObject& object = interface.Host().AddChild("widget");
            object.SetLocalPosition({dice.Between(-900.0F, 900.0F), dice.Between(-500.0F, 500.0F), 0});
            auto& image = object.Add<Image>();
            image.SetSprite(sprites[static_cast<size_t>(index) % sprites.size()]);
            image.Hints.Floating = true;
            // Only after SetSprite, as the size is read from the sprite.
            image.SetSize(image.GetSprite()->FullSize());
        }
    }
    // The clock goes first, because the scene is stepped by its frame time. Late steps come after
    // objects and tasks have moved and before the picture is drawn, end-of-frame tasks after it.
    // Destroyed objects are freed last, so that no earlier part of the frame loses one it still
    // holds.
    void Step() {
        clock.BeginFrame(1 / 30.0);
        scene.StepFrame(clock.FrameTime());
        tasks.StepFrame();
        scene.StepLate();
        renderer.DrawFrame();
        tasks.StepEndOfFrame();
        scene.FreeDestroyed();
    }

    std::shared_ptr<Bundle> sheet =
        Bundle::Read(ReadFile(ContentFolder("builtin/sheets/interface.zip")).value(), "interface");
    std::vector<SpritePointer> sprites;  // All of one texture.
    Clock clock;
    Tasks tasks{clock};
    Scene scene{tasks};
    Renderer renderer;
};

void Frame(benchmark::State& state) {
    Park park(16, 9);  // So small that rasterising costs nothing.
    for (auto _ : state) park.Step();
}
BENCHMARK(Frame)->Unit(benchmark::kMillisecond);

// Collects what the renderer draws for each camera, in the stage's order, so that later triangles
// cover earlier ones in the single call too. The size given to Aim must be that of the Park in
// Draw, or the two sides would fill different areas. The result stays valid because Draw never
// steps the park.
Recorder Record(Park& park) {
    park.renderer.DrawFrame();
    Recorder recorder;
    for (const Camera* camera : Stage::Current().Cameras()) {
        recorder.Aim(*camera, 1280, 720);
        for (const Stage::Entry& entry : Stage::Current().InOrder(camera->Sees, camera->Host().Rotation())) {
            const Drawable& drawable = Stage::Current().Get(entry);
            if (drawable.Visible()) drawable.Draw(recorder);
        }
    }
    for (Vertex& vertex : recorder.vertices) {
        // Moves a corner by at most half a pixel on each axis: 10.4 becomes 10, and 10.5 becomes
        // 11.
        vertex.position = {std::round(vertex.position.x), std::round(vertex.position.y)};
    }
    return recorder;
}

struct Stopwatch {
    // Starts far above any real time, so that the first run replaces it.
    double best = 1e9;  // Milliseconds: the quickest run is the one that the machine disturbed least.
    template <class Work>
    void Time(Work work) {
        const auto start = std::chrono::steady_clock::now();
        work();
        best =
            std::min(best, std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
    }
};

void Draw(benchmark::State& state) {
    Park park(1280, 720);
    Recorder all = Record(park);
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, 1280, 720, 32, SDL_PIXELFORMAT_RGBA32);
    const std::shared_ptr<SDL_Renderer> sdl(SDL_CreateSoftwareRenderer(surface), &SDL_DestroyRenderer);
    const Texture copy("copy", park.sheet->Textures.front()->Pixels());  // A texture belongs to one renderer.
    SDL_Texture* texture = copy.OnDevice(sdl, 1);
    SDL_SetTextureBlendMode(texture, SDL_BLENDMODE_BLEND);
    const auto drawInOneCall = [&] {
        // SDL reads position, colour and texture coordinates from the same array, starting in the
        // first vertex and advancing by the size of a whole Vertex. There must be at least one
        // vertex, since front() of an empty vector is undefined.
        const Vertex& first = all.vertices.front();
        constexpr int Step = sizeof(Vertex);
        SDL_RenderClear(sdl.get());
        SDL_RenderGeometryRaw(sdl.get(), texture, &first.position.x, Step,
                              reinterpret_cast<const SDL_Color*>(&first.color), Step, &first.texture.x, Step,
                              static_cast<int>(all.vertices.size()), all.indices.data(),
                              static_cast<int>(all.indices.size()), sizeof(int));
        // SDL may queue its commands until here; presenting inside the timed work makes sure that
        // the rasterising is counted.
        SDL_RenderPresent(sdl.get());
    };
    Stopwatch ours;
    Stopwatch oneCall;
    for (auto _ : state) {
        // Both are timed in turn within each iteration, so that a slow spell of the machine meets
        // both sides.
        ours.Time([&] { park.renderer.DrawFrame(); });
        oneCall.Time(drawInOneCall);
    }
    state.counters["ours_ms"] = ours.best;
    state.counters["one_call_ms"] = oneCall.best;
    // 2.5 ms against 2.0 ms gives 1.25.
    state.counters["ratio"] = ours.best / oneCall.best;
    SDL_FreeSurface(surface);
}
BENCHMARK(Draw)->Unit(benchmark::kMillisecond)->MinTime(3);

}  // namespace
}  // namespace Engine
