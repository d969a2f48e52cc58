#pragma once

#include <functional>
#include <map>
#include <string>

#include "engine/base/Event.h"
#include "engine/draw/Sprite.h"

namespace Engine {

class Font;

// What widgets ask for by name. The game puts its own functions here; without them a text stays its key.
struct InterfaceServices {
    std::function<std::string(const std::string& key)> Localize;
    std::function<SpritePointer(const std::string& name)> FindSprite;
    std::function<std::shared_ptr<const Font>(const std::string& name)> FindFont;
    std::function<void(const std::string& name)> PlaySound;
    std::map<std::string, Color, std::less<>> Colors;  // Of the skin.
    Event<> LanguageChanged;                           // Whoever changes the language raises it: texts are renewed.
};
InterfaceServices& Services();

std::string Localize(const std::string& key);
SpritePointer FindSprite(const std::string& name);  // Null when there is none.
std::shared_ptr<const Font> FindFont(const std::string& name);
void PlaySound(const std::string& name);

}  // namespace Engine
