/*
 * Stores loaded content under its name and adds what the content itself does not carry: animations
 * for sprite sheets, and a mesh shape for textures. The frames and the animations of a sheet may
 * come in either order, so each setter keeps the half that the other has stored. Content that
 * arrives goes through Add, which also publishes a ResourceMessage.
 */
#include "core/content/Repositories.h"

#include "core/ServiceManager.h"
#include "engine/data/Text.h"

namespace Verantis::Core {

static const Offer<SpriteArrayRepository> offerSpriteArrayRepository;
static const Offer<TextureRepository> offerTextureRepository;
static const Offer<SoundRepository> offerSoundRepository;
static const Offer<PrefabRepository> offerPrefabRepository;

namespace {

// "0-11", in an element that is named like the animation.
AnimationDefinition ReadAnimation(const Xml& node) {
    // "0-11" splits into "0" and "11" and gives frames 0 to 11. A lone "5" has no end and is
    // refused.
    const std::vector<std::string> frames = Split(node.Text(), '-');
    const auto start = ParseWhole(frames[0]);
    const auto end = frames.size() > 1 ? ParseWhole(frames[1]) : std::nullopt;
    if (!start || !end) node.Fail("an animation is two numbers joined by a hyphen");
    return {node.Name(), static_cast<int>(*start), static_cast<int>(*end)};
}

struct EnclosureShape {
    std::string_view Name;
    float X, Y, Z, UvX, UvY;
};
constexpr EnclosureShape EnclosureShapes[] = {
    {"enclosures.enc_gras_outer_corner_s", 2, 1, 2, 0, 0.2F},
    {"enclosures.enc_gras_outer_corner_w", 2, 1, 2, 0.4F, 0},
    {"enclosures.enc_gras_edge_nw", 0.1F, 1, 4, 0, 0},
    {"enclosures.enc_gras_edge_se", 0.1F, 1, 4, 0, 0},
};
constexpr EnclosureShape UsualEnclosure = {"", 2, 1, 2, 0, 0};

// Goes by the start of the name: "grounds" gives a ground tile, "enclosures" a box with a size,
// and other names the default, a box of size 0.
SpriteDefinition ShapeOf(const std::string& name) {
    if (name.starts_with("grounds")) return {.meshType = MeshType::GroundTile};
    if (!name.starts_with("enclosures")) return {};
    EnclosureShape shape = UsualEnclosure;
    for (const EnclosureShape& special : EnclosureShapes) {
        // Only the full name matches. An enclosure that is not in the table keeps the usual 2 by 1
        // by 2 without an offset.
        if (special.Name == name) shape = special;
    }
    return {{}, MeshType::RenderBox, shape.X, shape.Y, shape.Z, shape.UvX, shape.UvY};
}

}  // namespace

void SpriteArrayRepository::SetSprites(const std::string& name, std::vector<SpritePointer> sprites) {
    SpriteArrayDefinition definition{name, {}, {{"idle", 0, static_cast<int>(sprites.size())}}};
    // An entry that exists replaces the default as a whole, so its animations survive and only the
    // frames change.
    if (Contains(name)) definition = GetEntry(name);
    definition.frames = std::move(sprites);
    Add(name, std::move(definition));
}

void SpriteArrayRepository::SetAnimationDefinitions(const std::string& name,
                                                    std::vector<AnimationDefinition> animations) {
    SpriteArrayDefinition definition{name, {}, {}};
    if (Contains(name)) definition = GetEntry(name);
    definition.animations = std::move(animations);
    // AddDefinition instead of Add: no sprites have come, so no message goes out.
    AddDefinition(name, std::move(definition));
}

void SpriteArrayRepository::Load(const Xml& section) {
    for (const Xml& sheet : section.Children("spritesheet")) {
        std::vector<AnimationDefinition> animations;
        if (const Xml list = sheet.Child("animations")) {
            for (const Xml& node : list.Children()) animations.push_back(ReadAnimation(node));
        }
        SetAnimationDefinitions(sheet.Attribute("id"), std::move(animations));
    }
}

void TextureRepository::Add(const std::string& name, std::vector<TexturePointer> textures) {
    SpriteDefinition definition = ShapeOf(name);
    definition.Textures = std::move(textures);
    // Qualified, because the Add of this class hides the inherited one, which stores the
    // definition and publishes the message.
    Repository::Add(name, std::move(definition));
}

}  // namespace Verantis::Core
