#pragma once

#include <filesystem>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/Sprite.h"

namespace Engine {

class Audio;
class AudioClip;
class Font;

// What ships with the client, by name. Each thing is read when it is first asked for; what is broken is logged once.
class Library {
public:
    Library(std::filesystem::path folder, const Audio& audio);

    SpritePointer FindSprite(std::string_view name);                      // Of any sheet; null when there is none.
    std::shared_ptr<const Texture> FindTexture(const std::string& name);  // Likewise.
    std::shared_ptr<const AudioClip> FindSound(const std::string& name);  // Likewise.
    std::shared_ptr<const Font> FindFont(const std::string& name);        // Likewise.

    // Treats a texture that came later like the sheets: it takes memory only while somebody sees it. Frames don't wait
    // for it.
    std::shared_ptr<const Texture> Adopt(std::shared_ptr<const Texture> texture);
    // Those of an animal, of which one is enough to see it: its other poses come at any moment.
    void AdoptTogether(const std::vector<std::shared_ptr<const Texture>>& textures);

    // Pictures and sounds that nobody holds, and sheets of sprites that nobody has drawn since the last call. Whatever
    // is asked for later is read again.
    void UnloadUnused();

    // A file by its path in the folder; nothing when it is missing or the path leads out of the folder.
    std::optional<std::string> ReadFile(const std::string& path) const;
    std::vector<std::string> Files(const std::string& subfolder) const;  // Paths of all below it, in stable order.

private:
    void ReadSheets();

    const std::filesystem::path folder;
    const Audio& audio;
    std::vector<std::vector<std::weak_ptr<const Texture>>> sheets;  // And what was adopted, by what is seen together.
    std::map<std::string, SpritePointer, std::less<>> sprites;
    std::map<std::string, std::shared_ptr<const Texture>, std::less<>> textures;
    std::map<std::string, std::shared_ptr<const AudioClip>, std::less<>> sounds;
    std::map<std::string, std::shared_ptr<const Font>, std::less<>> fonts;
    bool sheetsRead = false;
};

}  // namespace Engine
