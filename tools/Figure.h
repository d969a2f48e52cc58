#pragma once

#include <boost/json/fwd.hpp>
#include <pugixml.hpp>
#include <string>
#include <vector>

#include "tools/Sprites.h"

namespace Tools {

// A drawing taken apart, so that the client can move its pieces by themselves (Engine::Skeleton). A part is an element
// that names itself, data-part="tail" or by its id with a data-joint="x y" about which it turns; without one it turns
// about the place of its transform="translate(x y)". What lies between two parts is a piece too.
class Figure {
public:
    // The drawing stays as long as the figure. Only what lies in the group of that id belongs to it, unless it's empty.
    Figure(const pugi::xml_document& drawing, std::string name, const std::string& group = "");

    bool Moves() const { return bones.size() > 1; }
    // One for each piece; without any visible pixel it is left out. Scale: pixels per unit of the drawing.
    std::vector<Sprite> Render(float scale) const;
    Sprite RenderWhole(float scale) const;

    // What the client reads. The movements are elements <move part="tail" turn="-8 8" phase=".3"/>: values that follow
    // each other in a cycle. Only sprites that are known become pieces.
    boost::json::object Describe(const std::vector<std::string>& sprites) const;
    boost::json::array Tracks(const pugi::xml_node& movement) const;

private:
    struct Bone {
        std::string Part;
        int Parent;
        float X, Y, Phase;
    };
    void TakeApart(pugi::xml_node parent, int bone);
    int AddBone(const pugi::xml_node& part, int parent);
    void AddTo(pugi::xml_node element, int bone);
    Sprite RenderPicture(const pugi::xml_document& shown, const std::string& pictureName, float scale) const;
    std::string PieceName(size_t piece) const { return name + "." + std::to_string(piece); }

    std::string name;
    pugi::xml_document drawing;
    float originX = 0, originY = 0;
    std::vector<Bone> bones;
    std::vector<int> pieces;  // The bone of each.
};

}  // namespace Tools
