#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace Tools {

class Build;

struct Drawing {
    std::filesystem::path File, Rendered;  // Its source and the rendered sprites.
    std::vector<std::string> Pictures;     // The names of its sprites.
    std::string Rig;                       // The animations that it follows, if any.
};

// Another name for a picture: <aliases><alias name="icon_xp" of="icon_star"/></aliases> in the folder's aliases.xml.
struct Alias {
    std::string Name, Of;
};

// The drawings of one folder below content/art, as sheets.xml describes it.
struct Sheet {
    std::string Name;
    float Scale = 1;          // Pixels per unit of the drawing.
    float PixelsPerUnit = 1;  // Pixels per unit of the scene.
    bool Builtin = false;     // Ships with the client; the content server has the others.
    bool Packed = true;       // All on common textures. Others are textures of their own, because they repeat.
    std::string Folder;  // Of the content server, where each picture is a file that clients ask for by its address.
    std::string Ending = ".png";  // Of these files; or ".jpg", for large pictures without transparency.
    bool Split = false;           // Each drawing gets a sheet of its own, loaded only when the client shows it.
    bool Cards = false;           // With split: cards show the still pictures, from a sheet with no more than these.
    int LargestTexture = 2048;    // Pixels along a side.
    std::vector<Drawing> Drawings;
    std::vector<Alias> Aliases;
};

// Renders the drawings that changed and writes the sheets that hold them: "builtin/sheets/NAME.zip" or
// "cdn/bundles/NAME_and.data"; pictures that are not packed become "builtin/textures/PICTURE.png", or
// "cdn/FOLDER/PICTURE.png".
std::vector<Sheet> BuildSheets(Build& build);

}  // namespace Tools
