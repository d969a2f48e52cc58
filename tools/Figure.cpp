/*
 * Takes a drawing apart into bones and the pieces that hang on them, so that it can be moved
 * without being drawn anew for each frame. The constructor walks through its own copy of the
 * drawing, lists the bones and marks each element with the number of its piece. Render then draws
 * each piece alone by removing the others, Describe tells which bone carries which picture, and
 * Tracks turns the moves of a rig into keys for the bones. Bones and pieces are known by their
 * index, so their order must stay as the constructor found it.
 */
#include "tools/Figure.h"

#include <algorithm>
#include <boost/json.hpp>
#include <cmath>
#include <cstring>
#include <stdexcept>

#include "engine/base/Contains.h"
#include "tools/Svg.h"

namespace Tools {

namespace json = boost::json;

namespace {

constexpr const char* PieceMark = "data-piece";

bool IsPart(const pugi::xml_node& element) { return element.attribute("data-part") || element.attribute("data-joint"); }
// Looks only below the element; whether it is a part itself doesn't matter.
bool HasParts(const pugi::xml_node& element) { return static_cast<bool>(element.find_node(IsPart)); }

// Where the part is put, when it doesn't say about which point it turns.
std::vector<float> JointOf(const pugi::xml_node& part) {
    // A joint that is given comes first, then the start of a translate, then x and y, which count
    // as 0 when missing. For "translate(12,30)" the text "12 30)" is left for Numbers.
    if (const auto joint = part.attribute("data-joint")) return Numbers(joint.value());
    constexpr std::string_view Translate = "translate(";
    std::string transform = part.attribute("transform").value();
    if (!transform.starts_with(Translate)) return {part.attribute("x").as_float(), part.attribute("y").as_float()};
    std::ranges::replace(transform, ',', ' ');
    return Numbers(transform.substr(Translate.size()).c_str());
}

// Leaves nothing but the piece, the groups around it, and what is only used by others.
bool KeepPiece(pugi::xml_node parent, int piece) {
    bool found = false;
    for (auto node = parent.first_child(); node;) {
        // Taken before the node may be removed, as a removed node can't lead to its neighbour.
        const auto next = node.next_sibling();
        const auto mark = node.attribute(PieceMark);
        const bool isDefinition = std::strcmp(node.name(), "defs") == 0;
        // A marked element is kept or dropped whole. A group without a mark stays only if the
        // piece is somewhere inside it. Definitions stay too, but don't count as a find.
        const bool isHere = !isDefinition && (mark ? mark.as_int() == piece : KeepPiece(node, piece));
        if (!isHere && !isDefinition) parent.remove_child(node);
        found = found || isHere;
        node = next;
    }
    return found;
}

bool IsEmpty(const Sprite& sprite) {
    return std::ranges::all_of(sprite.Pixels, [](uint32_t pixel) { return pixel >> 24 == 0; });
}

}  // namespace

Figure::Figure(const pugi::xml_document& source, std::string name, const std::string& group) : name(std::move(name)) {
    drawing.reset(source);
    const auto root = drawing.document_element();
    if (const auto origin = Numbers(root.attribute("data-origin").value()); origin.size() == 2) {
        originX = origin[0], originY = origin[1];
    }
    // Bone 0 has no parent and carries all that belongs to no part. A move for the part "all"
    // therefore moves the whole figure.
    bones.push_back({"all", -1, 0, 0, 0});
    const auto chosen = group.empty() ? root : root.find_child_by_attribute("id", group.c_str());
    if (!chosen) throw std::runtime_error("there is no group " + group);
    // With a group, only what is inside it gets marks, so Render leaves out the rest of the
    // drawing. RenderWhole still shows everything.
    TakeApart(chosen, 0);
}

void Figure::TakeApart(pugi::xml_node parent, int bone) {
    for (const auto& element : parent.children()) {
        if (element.type() != pugi::node_element || std::strcmp(element.name(), "defs") == 0) continue;
        const int own = IsPart(element) ? AddBone(element, bone) : bone;
        // An element with parts inside is opened, and its children are marked one by one; any
        // other is marked as a whole. Marking the outer one would draw its parts along with it.
        HasParts(element) ? TakeApart(element, own) : AddTo(element, own);
    }
}

int Figure::AddBone(const pugi::xml_node& part, int parent) {
    const std::vector<float> joint = JointOf(part);
    if (joint.size() < 2)
        throw std::runtime_error(std::string("the part ") + part.attribute("id").value() + " needs data-joint=\"x y\"");
    const auto named = part.attribute("data-part");
    // Joints are measured from the origin, with y going up: the joint "30 40" and the origin 10,
    // 100 give 20, 60. They are not relative to the parent. A parent is added before its children
    // and so has the smaller index.
    bones.push_back({(named ? named : part.attribute("id")).value(), parent, joint[0] - originX, originY - joint[1],
                     part.attribute("data-phase").as_float()});
    return static_cast<int>(bones.size()) - 1;
}

// Neighbours that belong to one part are one piece.
void Figure::AddTo(pugi::xml_node element, int bone) {
    // Only the last piece is compared, because pieces are also the order of painting. Body, tail,
    // body makes three pieces: joined, the second body part would slip behind the tail.
    if (pieces.empty() || pieces.back() != bone) pieces.push_back(bone);
    element.append_attribute(PieceMark) = static_cast<int>(pieces.size()) - 1;
}

std::vector<Sprite> Figure::Render(float scale) const {
    std::vector<Sprite> sprites;
    for (size_t piece = 0; piece < pieces.size(); ++piece) {
        pugi::xml_document alone;
        // A fresh copy for each piece, since KeepPiece destroys what it doesn't need.
        alone.reset(drawing);
        KeepPiece(alone.document_element(), static_cast<int>(piece));
        Sprite sprite = RenderPicture(alone, PieceName(piece), scale);
        // Pieces without a visible pixel are dropped, but the others keep their numbers. Describe
        // needs the names of the remaining sprites to leave out the same ones.
        if (!IsEmpty(sprite)) sprites.push_back(std::move(sprite));
    }
    return sprites;
}

Sprite Figure::RenderWhole(float scale) const { return RenderPicture(drawing, name, scale); }

Sprite Figure::RenderPicture(const pugi::xml_document& shown, const std::string& pictureName, float scale) const {
    const auto box = Numbers(shown.document_element().attribute("viewBox").value());
    if (box.size() != 4) throw std::runtime_error("the viewBox needs four numbers");
    // Size and pivot come from the whole viewBox even for a single piece, so that all pieces fit
    // together. The viewBox "-50 -100 100 120" at scale 2 with the origin 0, 0 gives 200 x 240
    // pixels and the pivot 100, 200.
    Picture picture{.Name = pictureName, .Detail = scale};
    picture.Width = static_cast<int>(std::lround(box[2] * scale));
    picture.Height = static_cast<int>(std::lround(box[3] * scale));
    picture.PivotX = (originX - box[0]) * scale;
    picture.PivotY = (originY - box[1]) * scale;
    // The drawing may name another size, at which it is shown elsewhere.
    pugi::xml_document sized;
    sized.reset(shown);
    for (const auto& [side, size] : {std::pair("width", picture.Width), std::pair("height", picture.Height)}) {
        auto root = sized.document_element();
        root.remove_attribute(side);
        root.append_attribute(side) = size;
    }
    Paint(sized, picture);
    return MakeSprite(picture, true);
}

json::object Figure::Describe(const std::vector<std::string>& sprites) const {
    json::array joints;
    for (const Bone& bone : bones) joints.push_back({{"parent", bone.Parent}, {"x", bone.X}, {"y", bone.Y}});
    json::array looks;
    for (size_t piece = 0; piece < pieces.size(); ++piece) {
        if (!Engine::Contains(sprites, PieceName(piece))) continue;
        looks.push_back({{"bone", pieces[piece]}, {"picture", PieceName(piece)}});
    }
    return {{"name", name}, {"bones", joints}, {"pieces", looks}};
}

json::array Figure::Tracks(const pugi::xml_node& movement) const {
    struct Kind {
        const char* Attribute;
        const char* Motion;
        float Factor;  // The client's y goes up, and so do its angles.
    };
    // "scale" stands here twice and so makes two tracks, one for each direction. With the factor
    // -1, turn="-8 8" becomes the keys 8 and -8.
    constexpr Kind Kinds[] = {{"x", "X", 1},           {"y", "Y", -1},           {"turn", "Turn", -1},
                              {"scale", "ScaleX", 1},  {"scale", "ScaleY", 1},   {"scaleX", "ScaleX", 1},
                              {"scaleY", "ScaleY", 1}, {"opacity", "Opacity", 1}};
    json::array tracks;
    for (const auto& move : movement.children("move")) {
        for (size_t bone = 0; bone < bones.size(); ++bone) {
            // Several bones may bear the same part name, and each gets tracks of its own. A move
            // for a part that this figure lacks gives none.
            if (bones[bone].Part != move.attribute("part").value()) continue;
            for (const Kind& kind : Kinds) {
                std::vector<float> keys = Numbers(move.attribute(kind.Attribute).value());
                if (keys.empty()) continue;
                for (float& key : keys) key *= kind.Factor;
                // The phases of the move and the bone add up: 0.25 and 0.5 make 0.75. Bones that
                // share one move can thus be out of step, like the legs of a walking animal.
                tracks.push_back({{"bone", bone},
                                  {"motion", kind.Motion},
                                  {"keys", json::value_from(keys)},
                                  {"phase", move.attribute("phase").as_float() + bones[bone].Phase}});
            }
        }
    }
    return tracks;
}

}  // namespace Tools
