#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/base/Event.h"
#include "park/definitions/ObjectDefinition.h"
#include "park/objects/EnclosureDataProvider.h"

namespace Verantis::Pavilo {

class VivariumAnimalDataProvider;
class VivariumEnclosureContainerModul;
class VivariumEnclosureObjectDataProvider;

// A tank of a vivarium house: an enclosure that is never seen in the park, but from the side in the house's window. It
// looks like the habitat of the animals in it.
class VivariumDataProvider : public EnclosureDataProvider {
public:
    static constexpr const char* Normal = "normal";  // The type of an empty tank.
    using Layers = std::vector<LayerElementDefinition>;
    using EnclosureDataProvider::EnclosureDataProvider;

    void SetGameObjectDefinition(const GameObjectDefinition& definition);
    const std::vector<GameObjectComponentRef>& Components() const { return components; }
    virtual std::string VivariumCategory() const { return "empty"; }  // The folder of its pictures.

    const std::string& VivariumType() const { return vivariumType; }
    void SetVivariumType(const std::string& type);  // With the layers of that type.
    const Layers& SortedLayers() const { return sortedLayers; }

    VivariumEnclosureContainerModul* Container() const;
    std::vector<VivariumAnimalDataProvider*> Animals() const;
    std::vector<VivariumEnclosureObjectDataProvider*> EnclosureObjects() const;

    // --- For the window that shows it
    void PreInitView();  // Everybody takes a place, and the tank the looks of its animals.
    Event<> Changed;     // Somebody or something has come in, or a thing has gone.
    Event<VivariumAnimalDataProvider&> AnimalLeft;

    int Size() const override { return 0; }
    bool HasJob(JobType) const override { return false; }  // Keepers look after the house.
    void DoJob(JobType) override {}

private:
    void ShowLayersOf(const std::string& type);

    std::string vivariumType = Normal;
    std::vector<GameObjectComponentRef> components;
    std::map<std::string, Layers> typeSortedLayers;
    Layers sortedLayers;
};

class TerrariumDataProvider : public VivariumDataProvider {
public:
    using VivariumDataProvider::VivariumDataProvider;
    std::string VivariumCategory() const override { return "terrarium"; }
};

class AquariumDataProvider : public VivariumDataProvider {
public:
    using VivariumDataProvider::VivariumDataProvider;
    std::string VivariumCategory() const override { return "aquarium"; }
};

class AviaryDataProvider : public VivariumDataProvider {
public:
    using VivariumDataProvider::VivariumDataProvider;
    std::string VivariumCategory() const override { return "aviary"; }
};

}  // namespace Verantis::Pavilo
