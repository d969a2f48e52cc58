/*
 * Stores object layouts by id and derives layouts for ids that have none of their own. A derived
 * one comes from a generic layout with the open part filled in, and is remembered until a
 * definition is added.
 */
#include "park/definitions/DefinitionRepository.h"

#include <algorithm>

#include "engine/data/Text.h"

namespace Verantis::Pavilo {

namespace {

// Works on a copy, since the generic layout serves other ids as well.
GameObjectDefinitionPointer WithSkins(const GameObjectDefinition& generic, const std::string& replacement) {
    auto definition = std::make_shared<GameObjectDefinition>(generic);
    for (GameObjectComponentRef& component : definition->Components) {
        component.Skin = Replace(component.Skin, "#replacedParam#", replacement);
    }
    return definition;
}

// Runs of underscores become one: "__baby" turns into "_baby".
std::string WithoutEmptyParts(std::string id) {
    const auto ends = std::unique(id.begin(), id.end(), [](char a, char b) { return a == '_' && b == '_'; });
    id.erase(ends, id.end());
    return id;
}

}  // namespace

void GameObjectDefinitionRepository::AddDefinition(const std::string& id, GameObjectDefinitionPointer definition) {
    definitions[id] = std::move(definition);
    // A new definition may change what any id derives from, including ids that found nothing.
    derived.clear();
}

GameObjectDefinitionPointer GameObjectDefinitionRepository::GetDefinition(const std::string& id) const {
    const auto found = definitions.find(id);
    return found == definitions.end() ? nullptr : found->second;
}

GameObjectDefinitionPointer GameObjectDefinitionRepository::GetGenericDefinition(const std::string& id) const {
    const auto [known, isNew] = derived.try_emplace(id);
    // Null is remembered, too, so a vain search runs once.
    if (isNew) known->second = Derive(id);
    return known->second;
}

// Of "a_b_c" first the "a" is left open, then "a_b", then all of it.
GameObjectDefinitionPointer GameObjectDefinitionRepository::Derive(const std::string& id) const {
    // "polar_bear_baby" tries "_bear_baby", then "_baby", then nothing after the prefix; the
    // longest fixed ending wins.
    for (size_t end = id.find('_');; end = id.find('_', end + 1)) {
        const std::string rest = end == std::string::npos ? "" : id.substr(end);
        const auto generic = GetDefinition("#dynParam#" + WithoutEmptyParts(rest));
        if (generic) return WithSkins(*generic, id.substr(0, end));
        if (end == std::string::npos) return nullptr;
    }
}

}  // namespace Verantis::Pavilo
