#pragma once

#include <map>
#include <string>
#include <vector>

#include "core/IConfig.h"
#include "core/content/Resource.h"
#include "engine/base/Object.h"

namespace Verantis::Core {

// Sheets that come as a texture with a ".txa" file, without the manifest:
//
//     sheets->LoadAnimalType("lion");
//     if (!sheets->Loading()) Show(sheets->GetSprites("lion"));
class SpriteSheetLoader : public Object, public IConfigurable {
public:
    void Configure(const IConfig& config) override;

    // Of what ships with the client: Spritesheets/lion/lion.png and lion.txa. Throws std::runtime_error without them.
    void LoadSpritesFromResources(const std::string& typeName);
    void LoadAnimalType(const std::string& name);  // A bundle of the content server.
    bool Loading() const { return underWay > 0; }
    float Progress() const { return progress * 100; }

    const std::vector<SpritePointer>& GetSprites(const std::string& animalType) const;  // Throws std::out_of_range.

private:
    Task Download(std::string name);

    std::map<std::string, std::vector<SpritePointer>> sprites;
    std::string baseUrl;
    float progress = 0;  // Of the latest download.
    int underWay = 0;
};

}  // namespace Verantis::Core
