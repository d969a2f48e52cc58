/*
 * Passes requests for texts, sprites, fonts and sounds to functions set in one shared object;
 * where none is set, a text stays its key.
 */
#include "engine/widgets/Services.h"

namespace Engine {

InterfaceServices& Services() {
    static InterfaceServices services;
    return services;
}

std::string Localize(const std::string& key) { return Services().Localize ? Services().Localize(key) : key; }

SpritePointer FindSprite(const std::string& name) {
    return Services().FindSprite && !name.empty() ? Services().FindSprite(name) : nullptr;
}

// Unlike sprites and sounds, an empty name is passed on.
std::shared_ptr<const Font> FindFont(const std::string& name) {
    return Services().FindFont ? Services().FindFont(name) : nullptr;
}

void PlaySound(const std::string& name) {
    if (Services().PlaySound && !name.empty()) Services().PlaySound(name);
}

}  // namespace Engine
