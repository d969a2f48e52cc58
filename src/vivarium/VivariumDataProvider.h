#pragma once

#include <map>
#include <string>
#include <vector>

#include "park/definitions/ObjectDefinition.h"
#include "park/objects/EnclosureDataProvider.h"
#include "vivarium/IVivariumView.h"

namespace Verantis::Pavilo {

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
    bool IsVivariumLayer(const std::string& name) const;

    VivariumEnclosureContainerModul* Container() const;
    std::vector<VivariumAnimalDataProvider*> Animals() const;
    std::vector<VivariumEnclosureObjectDataProvider*> EnclosureObjects() const;

    // --- For the window that shows it
    Ref<IVivariumView> Window;
    void PreInitView();           // Everybody takes a place, and the tank the looks of its animals.
    void UpdateVivariumLayers();  // The window shows each of its layers anew.
    void ResetEnclosure();        // The last animal has left.
    void RecreateEnclosure();

    int Size() const override { return 0; }
    bool HasJob(JobType) const override { return false; }  // Keepers look after the house.
    void DoJob(JobType) override {}

protected:
    // What its kind adds to the layers that all tanks have, in the order in which they are shown anew.
    virtual std::vector<std::string> MoreLayers() const { return {}; }

private:
    std::vector<std::string> LayerNames() const;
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

protected:
    std::vector<std::string> MoreLayers() const override;
};

class AquariumDataProvider : public VivariumDataProvider {
public:
    using VivariumDataProvider::VivariumDataProvider;
    std::string VivariumCategory() const override { return "aquarium"; }

protected:
    std::vector<std::string> MoreLayers() const override;
};

class AviaryDataProvider : public VivariumDataProvider {
public:
    using VivariumDataProvider::VivariumDataProvider;
    std::string VivariumCategory() const override { return "aviary"; }

protected:
    std::vector<std::string> MoreLayers() const override { return {"front_viva", "back_viva_2"}; }
};

}  // namespace Verantis::Pavilo
