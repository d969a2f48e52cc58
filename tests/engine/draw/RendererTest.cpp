/*
 * Draws small scenes and compares the resulting pixels with rows of letters. Paint turns letters
 * into a picture and Read turns a screenshot back into letters, so a test states both its sprites
 * and its expected screen as text. The fixture's scene holds one camera, and its renderer needs no
 * window; one test opens a window of its own. Beyond plain drawing, the tests cover sorting,
 * visibility, textures that are freed and decoded again, and pictures kept while a camera stands
 * still.
 */
#include "engine/draw/Renderer.h"

#include <gtest/gtest.h>
#include <zlib.h>

#include <cstdlib>
#include <cstring>
#include <fstream>
#include <thread>

#include "engine/base/Clock.h"
#include "engine/data/Settings.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Device.h"
#include "engine/draw/Renderers.h"
#include "engine/draw/Stage.h"
#include "engine/draw/Window.h"
#include "engine/scene/Scene.h"
#include "tests/TemporaryFolder.h"

namespace Engine {
namespace {

// One letter per pixel, so that small pictures read as text.
constexpr std::pair<char, uint32_t> Inks[] = {{'.', 0x000000FF}, {'r', 0xFF0000FF}, {'g', 0x00FF00FF},
                                              {'b', 0x0000FFFF}, {'w', 0xFFFFFFFF}, {'y', 0xFFFF00FF}};

// The first row sets the width, so rows must be equally long and there must be at least one. The
// channels are taken from the highest byte down: 'r', 0xFF0000FF, becomes the bytes FF, 00, 00,
// FF. An unknown letter leaves its pixel as the new picture had it.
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

// The inverse of Paint. A colour that matches no ink exactly stays '?', so blended or slightly
// wrong pixels show up. In a picture 8 wide, index 10 is row 1, column 2.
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

// The default pivot is the lower left corner, so a sprite's position names its lowest left pixel.
SpritePointer MakeSprite(const std::vector<std::string>& rows, Vector2 pivot = {0, 0}) {
    return Sprite::Whole(std::make_shared<Texture>("test", Paint(rows)), pivot);
}

// A scene of 8 × 4 pixels in which one unit is one pixel and (0, 0) the lower left corner.
class RendererTest : public testing::Test {
protected:
    // The camera's size is half the height it sees: 2 gives 4 units for 4 pixels. Centred on (4,
    // 2), it covers x from 0 to 8 and y from 0 to 4.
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
    Renderer renderer{8, 4};
};

using Rows = std::vector<std::string>;

TEST_F(RendererTest, DrawsSpritesAtTheirPlaceAndMirrorsThem) {
    const SpritePointer corner = MakeSprite({"rg", "bw"});
    Add(corner, {1, 1, 0});
    EXPECT_EQ(Draw(), (Rows{"........", ".rg.....", ".bw.....", "........"}));
    // The mirroring turns about the pivot at x = 7, so the sprite now covers columns 5 and 6.
    Add(corner, {7, 1, 0}).Host().SetLocalScale({-1, 1, 1});
    EXPECT_EQ(Draw(), (Rows{"........", ".rg..gr.", ".bw..wb.", "........"}));
}

// Everything stands on one spot; letters come in the order of drawing, so the last one is seen on top.
TEST_F(RendererTest, KeepsTheDrawingOrder) {
    struct Thing {
        char ink;
        int queue, sortingOrder;
        float z;
    };
    const std::vector<Thing> cases[] = {
        {{'r', 3000, 0, 5}, {'g', 3000, 0, 1}},                      // Far ones first,
        {{'r', 3000, 0, 1}, {'g', 3000, 0, 1}},                      // then the older one;
        {{'r', 3000, -1, 1}, {'g', 3000, 0, 5}},                     // the sorting order goes before,
        {{'r', 2500, 0, 1}, {'g', 3000, 0, 5}},                      // and so does the queue;
        {{'r', 3000, 1, 1}, {'g', 2500, 2, 5}},                      // but not before the sorting order.
        {{'r', 2000, 9, 1}, {'g', 2001, 9, 5}, {'b', 2500, -9, 5}},  // The ground lies below all else.
    };
    for (const std::vector<Thing>& things : cases) {
        // Making the things in reverse order as well shows that the result follows from their
        // values and not from their age.
        for (const bool youngestFirst : {false, true}) {
            // At equal depth the age is what decides, so reversing it would change the expected
            // result.
            if (youngestFirst && things[0].z == things[1].z) continue;
            SceneObject& all = scene.Add("all");
            std::vector<Thing> made = things;
            if (youngestFirst) std::reverse(made.begin(), made.end());
            for (const Thing& thing : made) {
                SpriteRenderer& sprite = Add(MakeSprite({std::string(1, thing.ink)}), {0, 0, thing.z});
                sprite.SetRenderQueue(thing.queue);
                sprite.SetSortingOrder(thing.sortingOrder);
                sprite.Host().SetParent(&all);
            }
            // The lower left pixel, where all of them lie.
            EXPECT_EQ(Draw().back()[0], things.back().ink);
            // Takes its children along, so the next case starts on an empty spot.
            all.Destroy();
        }
    }
}

TEST_F(RendererTest, SortsInWhatChanges) {
    SpriteRenderer& red = Add(MakeSprite({"r"}), {0, 0, 1});
    SpriteRenderer& green = Add(MakeSprite({"g"}), {0, 0, 2});
    const auto top = [this] { return Draw().back()[0]; };
    EXPECT_EQ(top(), 'r');
    // From z = 2 to 0, which brings it in front of red at z = 1.
    green.Host().SetLocalPosition({0, 0, 0});
    EXPECT_EQ(top(), 'g');
    red.SetSortingOrder(1);
    EXPECT_EQ(top(), 'r');
    red.SetEnabled(false);
    EXPECT_EQ(top(), 'g');
    red.SetEnabled(true);
    EXPECT_EQ(top(), 'r');
    // The fixture's camera does not show this layer, so red vanishes although it is still enabled.
    red.Host().SetLayer(Layer::Preview);
    EXPECT_EQ(top(), 'g');
    green.Host().Destroy();
    // Destroyed objects are freed here, so the next frame is drawn after the green renderer is
    // gone.
    scene.FreeDestroyed();
    EXPECT_EQ(top(), '.');
}

TEST_F(RendererTest, KnowsWhatTheCamerasSee) {
    // Covers x from -1 to 1, so half of it is on the screen. The other one ends at -0.5, just
    // beyond the left edge.
    SpriteRenderer& inside = Add(MakeSprite({"rr"}), {-1, 0, 0});
    SpriteRenderer& outside = Add(MakeSprite({"rr"}), {-2.5F, 0, 0});
    // Nothing counts as visible before a first frame has been drawn.
    EXPECT_FALSE(inside.Visible());
    renderer.DrawFrame();
    EXPECT_TRUE(inside.Visible());
    EXPECT_FALSE(outside.Visible());
    inside.Host().SetLocalPosition({20, 0, 0});
    // Twice as wide, it now reaches from -2.5 to 1.5 and so into the screen.
    outside.SetSprite(MakeSprite({"rrrr"}));
    renderer.DrawFrame();
    EXPECT_FALSE(inside.Visible());
    EXPECT_TRUE(outside.Visible());
    // Deactivating shows at once, without another frame.
    outside.Host().SetActive(false);
    EXPECT_FALSE(outside.Visible());
}

// Fields of 4 × 4 pixels, read in their middle.
TEST_F(RendererTest, DecodesTexturesInTheBackground) {
    // Made from an encoded file, so it has to be decoded first; Prepare returns false until that
    // is done.
    const auto texture = std::make_shared<Texture>("test", Paint({"rg", "bw"}).EncodePng());
    while (!texture->Prepare()) std::this_thread::yield();
    scene.Add("sprite").Add<SpriteRenderer>().SetSprite(Sprite::Whole(texture, {0, 0}));
    EXPECT_EQ(Draw().back().substr(0, 2), "bw");
    EXPECT_TRUE(texture->Prepare());
    // Two rounds with no drawing in between. Whatever they free, the next Draw must show the
    // sprite again.
    for (int time = 0; time < 2; ++time) texture->FreeUnlessDrawn();
    EXPECT_EQ(Draw().back().substr(0, 2), "bw");
}

TEST_F(RendererTest, ShowsARoughPictureUntilItIsDecodedAgain) {
    // Declared before the device that draws into it, so that it is freed after the device.
    const std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> screen(
        SDL_CreateRGBSurfaceWithFormat(0, 8, 4, 32, SDL_PIXELFORMAT_RGBA32), &SDL_FreeSurface);
    const std::shared_ptr<SDL_Renderer> device(SDL_CreateSoftwareRenderer(screen.get()), &SDL_DestroyRenderer);
    const Texture texture("test", Picture(1024, 1024).EncodePng());
    texture.LetComeLate();
    EXPECT_NE(texture.OnDevice(device, 1), nullptr);
    for (int time = 0; time < 2; ++time) texture.FreeUnlessDrawn();
    // The decoded picture may be gone by now, but there must still be something to draw at once.
    EXPECT_NE(texture.OnDevice(device, 1, true), nullptr);

    const SDL_Texture* ofCards = texture.OnDevice(device, 2);
    // After the same two rounds, the very texture handed out before must come back.
    for (int time = 0; time < 2; ++time) texture.FreeUnlessDrawn();
    EXPECT_EQ(texture.OnDevice(device, 2, true), ofCards) << "sharp at once";
}

// Its checksums are right, so that only decoding it tells.
TEST_F(RendererTest, ShowsAPlaceholderForABrokenPicture) {
    std::string file = Picture(8, 4).EncodePng();
    const size_t pixels = file.find("IDAT");
    const size_t end = file.find("IEND") - 8;  // A checksum and the next length.
    // Four letters of the chunk's name and two bytes of zlib header come first, so this is the
    // first byte of compressed data. Its lowest bit marks the last block, and flipping it spoils
    // the stream.
    file[pixels + 6] ^= 1;
    // A PNG checksum covers the chunk's name and data but not its length, and is stored with the
    // highest byte first.
    const auto sum = crc32(0, reinterpret_cast<const Bytef*>(&file[pixels]), static_cast<uInt>(end - pixels));
    for (int byte = 0; byte < 4; ++byte) file[end + byte] = static_cast<char>(sum >> (24 - 8 * byte));
    for (const bool mayComeLate : {false, true}) {
        const auto texture = std::make_shared<Texture>("test", file);
        if (mayComeLate) texture->LetComeLate();
        Add(Sprite::Whole(texture, {0, 0}), {0, 0, 0});
        // The placeholder's colours are none of the inks, hence the question marks.
        EXPECT_EQ(Draw().front(), "????????");
    }
}

TEST_F(RendererTest, RepeatsTexturesOnMeshes) {
    // The camera still sees 4 units in height, so a unit is now 4 pixels and the mesh of 8 × 4
    // units fills the screen.
    renderer.Resize(32, 16);
    Mesh mesh;
    mesh.Vertices = {{0, 0, 0}, {0, 4, 0}, {8, 4, 0}, {8, 0, 0}};
    // The range from -1 to 3 repeats the texture four times across, and 0 to 2 twice down.
    // Starting below 0 checks that negative coordinates wrap too. The upper corners have the
    // smaller second coordinate, as picture rows count from the top.
    mesh.TextureCoordinates = {{-1, 2}, {-1, 0}, {3, 0}, {3, 2}};
    mesh.Quads = {0, 1, 2, 3};
    auto& ground = scene.Add("ground").Add<MeshRenderer>();
    Material material;
    material.MainTexture = MakeSprite({"rrrrgggg", "rrrrgggg", "rrrrgggg", "rrrrgggg",  //
                                       "bbbbwwww", "bbbbwwww", "bbbbwwww", "bbbbwwww"})
                               ->Source;
    material.Repeat = true;
    ground.Show(mesh, material);
    const Rows drawn = Draw();
    Rows fields(4);
    for (size_t row = 0; row < 4; ++row) {
        // Each repeat is 8 pixels wide and holds two fields of 4. Sampling at 2, 6, 10 and so on
        // stays clear of their edges.
        for (size_t column = 2; column < 32; column += 4) fields[row] += drawn[4 * row + 2][column];
    }
    EXPECT_EQ(fields, (Rows{"rgrgrgrg", "bwbwbwbw", "rgrgrgrg", "bwbwbwbw"}));
}

TEST_F(RendererTest, TakesPicturesOfAnySize) {
    Add(MakeSprite({"rg", "bw"}), {3, 1, 0});
    const Camera& camera = *scene.FindComponent<Camera>();
    // A square picture keeps the height of 4 units and narrows the view to x from 2 to 6, so the
    // sprite at 3 lands in column 1.
    EXPECT_EQ(Read(camera.Capture(4, 4)), (Rows{"....", ".rg.", ".bw.", "...."}));
    EXPECT_EQ(Draw().size(), 4);
    renderer.Resize(4, 4);
    EXPECT_EQ(Draw(), (Rows{"....", ".rg.", ".bw.", "...."}));
}

TEST_F(RendererTest, AStillCameraShowsWhatItSawUntilItMoves) {
    auto& camera = *scene.FindComponent<Camera>();
    SpriteRenderer& sprite = Add(MakeSprite({"rg"}), {0, 0, 0});
    camera.Still = true;
    EXPECT_EQ(Draw().back(), "rg......");
    sprite.SetSprite(MakeSprite({"bw"}));
    EXPECT_EQ(Draw().back(), "rg......");
    // The view now begins at x = -1, which moves the sprite to column 1 and lets its new picture
    // be seen.
    camera.Host().SetLocalPosition({3, 2, -10});
    EXPECT_EQ(Draw().back(), ".bw.....");
    sprite.SetSprite(MakeSprite({"yy"}));
    camera.Still = false;
    EXPECT_EQ(Draw().back(), ".yy.....");
}

// Such frames are drawn only when something has changed.
TEST_F(RendererTest, AWindowShowsWhateverChangesAboveAStillPicture) {
    const TemporaryFolder folder;
    Settings settings(folder.Path / "settings.json");
    // After the window: other tests play without one.
    const std::shared_ptr<void> video(nullptr, [](void*) { SDL_QuitSubSystem(SDL_INIT_VIDEO); });
    // Declared after video and therefore destroyed before it. A shared_ptr given a deleter runs it
    // even for a null pointer, so SDL's video part is shut down last.
    Renderer shown(std::make_unique<Window>("test", 8, 4, settings));
    shown.Background = renderer.Background;
    const auto lastRow = [&] {
        // Several frames, so that the picture must also hold when nothing has changed since the
        // last one.
        for (int frame = 0; frame < 3; ++frame) shown.DrawFrame();
        // The conversion puts the bytes in the order red, green, blue, alpha, as Picture has them.
        // Four bytes per pixel leave no padding between rows, so they can be copied in one piece.
        const Surface surface{
            SDL_ConvertSurfaceFormat(SDL_GetWindowSurface(shown.GetWindow()->Sdl()), SDL_PIXELFORMAT_RGBA32, 0),
            &SDL_FreeSurface};
        Picture picture(surface->w, surface->h);
        std::memcpy(picture.Pixels.data(), surface->pixels, picture.Pixels.size());
        return Read(picture).back();
    };
    Camera& park = *scene.FindComponent<Camera>();
    // Stands where the first camera stands but sees only the Preview layer, so its sprite can
    // change while the first camera is still.
    SceneObject& eye = scene.Add("second camera");
    eye.SetLocalPosition({4, 2, -10});
    eye.Add<Camera>().SetSize(2);
    eye.Get<Camera>()->Sees = Layer::Preview;
    Add(MakeSprite({"rr"}), {0, 0, 0});
    SpriteRenderer& above = Add(MakeSprite({"g"}), {1, 0, 0});
    above.Host().SetLayer(Layer::Preview);
    EXPECT_EQ(lastRow(), "rg......");
    park.Still = true;
    EXPECT_EQ(lastRow(), "rg......");
    above.SetSprite(MakeSprite({"b"}));
    EXPECT_EQ(lastRow(), "rb......");
    above.Host().SetLocalPosition({3, 0, 0});
    // Moving the blue pixel away has to uncover the red one beneath it, so the still picture must
    // not have taken it in.
    EXPECT_EQ(lastRow(), "rr.b....");
    park.Still = false;
    above.Host().SetActive(false);
    EXPECT_EQ(lastRow(), "rr......");
}

// Grey haze over a red ground: pictures show both once the camera stands still.
TEST_F(RendererTest, KeepsPicturesOfTheGroundUntilTheyAreLost) {
    // Adds a mesh of one colour over the left half of the screen. The local renderer is the mesh's
    // component and hides the fixture's member of the same name.
    const auto show = [this](const char* color, int queue) {
        Mesh mesh;
        mesh.Vertices = {{0, 0, 0}, {0, 4, 0}, {4, 4, 0}, {4, 0, 0}};
        mesh.TextureCoordinates = {{0, 1}, {0, 0}, {1, 0}, {1, 1}};
        mesh.Quads = {0, 1, 2, 3};
        auto& renderer = scene.Add("ground").Add<MeshRenderer>();
        renderer.SetRenderQueue(queue);
        renderer.Show(mesh, {.MainTexture = MakeSprite({color})->Source, .TextureOffset = {}});
        return Ref<MeshRenderer>(&renderer);
    };
    const auto lastFrame = [this] {
        // More than one frame, because pictures of the ground come into play only while the camera
        // stands still.
        for (int frame = 0; frame < 5; ++frame) renderer.DrawFrame();
        return Read(renderer.Screenshot()).back();
    };
    const Ref<MeshRenderer> ground = show("r", Drawable::Ground);
    Add(MakeSprite({"gg"}), {2, 0, 0});
    EXPECT_EQ(lastFrame(), "rrgg....");
    const Ref<MeshRenderer> haze = show("b", HazeQueue);
    // The haze covers the green sprite as well as the ground.
    EXPECT_EQ(lastFrame(), "bbbb....");
    // SDL reports with the first event that the contents of render targets are lost, and with the
    // second that the textures are too. Kept pictures have to be made anew after either.
    for (const SDL_EventType loss : {SDL_RENDER_TARGETS_RESET, SDL_RENDER_DEVICE_RESET}) {
        SDL_Event event{.type = loss};
        SDL_PushEvent(&event);
        EXPECT_EQ(lastFrame(), "bbbb....");
    }
    haze->Host().SetActive(false);
    EXPECT_EQ(lastFrame(), "rrgg....");
}

TEST_F(RendererTest, CamerasLeadFromTheScreenToTheWorldAndBack) {
    const Camera& camera = *scene.FindComponent<Camera>();
    EXPECT_EQ(camera.WorldToScreen({1, 1, 0}), (Vector2{1, 1}));
    // The upper right corner of the view is (1, 1). The third value is the distance from the
    // camera, which stands at z = -10.
    EXPECT_EQ(camera.WorldToViewport({8, 4, 0}), (Vector3{1, 1, 10}));
    EXPECT_EQ(camera.ViewportToWorld({0, 0, 10}), (Vector3{0, 0, 0}));
    EXPECT_EQ(camera.ScreenRay({3, 1}).At(10), (Vector3{3, 1, 0}));
}

// Every other pixel is black and transparent. Drawn smaller, white on white must stay white.
TEST_F(RendererTest, SmallerVersionsKeepTheColourOfEdges) {
    Picture picture(16, 8);
    // Eight bytes are two pixels: the first becomes opaque white, the second is skipped.
    for (size_t pixel = 0; pixel < picture.Pixels.size(); pixel += 8) {
        std::fill_n(picture.Pixels.begin() + static_cast<ptrdiff_t>(pixel), 4, std::byte{255});
    }
    renderer.Background = {1, 1, 1, 1};
    Add(Sprite::Whole(std::make_shared<Texture>("fringe", picture), {0, 0}, 2), {0, 0, 0});
    renderer.DrawFrame();
    // Averaging the colours without regard to alpha would give a grey of about 127 at half
    // opacity, which comes to about 191 on white. The limit of 250 leaves room for rounding only.
    for (const std::byte channel : renderer.Screenshot().Pixels) EXPECT_GE(std::to_integer<int>(channel), 250);
}

}  // namespace
}  // namespace Engine
