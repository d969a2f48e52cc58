#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/draw/Skeleton.h"
#include "ui/ViewModelBehavior.h"
#include "vivarium/VivariumAssetsHandler.h"
#include "vivarium/VivariumDataProvider.h"

namespace Verantis::Pavilo {

// A tank from the side: its layers, animals and things, and the places for what the player is about to put in. The
// pictures arrive while one looks at it. Wide screens see more of it.
class VivariumPicture : public ViewModelBehavior {
public:
    const SceneObject& Space() const { return *space; }  // In which all places of the tank are measured.
    Rectangle ViewBounds() const;                        // What is to be seen.
    // Puts a tank into its room. It fills it, so its sides or the sky may be cut off.
    static void Fit(SceneObject& tank, const Rectangle& room);

    void Show(VivariumDataProvider& shown);  // Builds it anew.
    void Clear();
    void LoadMissing();                                           // What couldn't be had the last time.
    bool RemoveAnimal(const VivariumAnimalDataProvider& animal);  // True: it was the last one.
    void RemoveGoneObjects();
    void ShowAccepted(const GameEntityPointer& resident);  // The back end agrees: until then it is pale.

    // --- For whom the player is about to put in
    void LoadAnimalPreview(VivariumAnimalDataProvider& animal, bool isActive);
    void ShowObjectPreview(VivariumEnclosureObjectDataProvider* object);  // Null: none.
    const SceneObject* ObjectPreview() const { return objectPreview.Get(); }

    void OnFrame(float gameSeconds) override;
    void OnLateFrame() override;

protected:
    void OnAwake() override;

private:
    struct Visual {
        Ref<SceneObject> Object;
        Vector3 Place;        // Without the swaying.
        std::string Content;  // The set that it shows.
    };
    struct AnimalVisual : Visual {
        Ref<VivariumAnimalDataProvider> Animal;
    };
    using Set = VivariumResourceDataSet;

    void ShowLayer(const std::string& name);
    void SortLayers();
    bool IsShown(const Ref<VivariumDataProvider>& asked, const std::string& type) const;
    void OnLayerLoaded(const std::string& name, const Set& set);
    void LoadAnimal(VivariumAnimalDataProvider& animal);
    void OnAnimalLoaded(VivariumAnimalDataProvider& animal, const Set& set);
    void LoadObjects();
    void LoadObject(VivariumEnclosureObjectDataProvider& object);
    void OnObjectLoaded(VivariumEnclosureObjectDataProvider& object, const Set& set);

    SceneObject& Add(const std::string& name, Vector2 place);
    SceneObject& AddPicture(const std::string& name, Vector2 place, const TexturePointer& texture);
    SceneObject& AddFigure(const std::string& name, Vector2 place, const SkeletonPointer& figure, float opacity = 1);
    static void Fade(SceneObject& object, float from, float to);
    static void Remove(const Visual& visual);

    void ShowPlaces(const VivariumAnimalDataProvider& animal);
    void ShowAnimals(bool shown);
    void Sway(Visual& visual) const;

    Ref<SceneObject> space;
    Ref<VivariumDataProvider> tank;
    std::map<std::string, Visual> layers;   // By their names in the tank's definition,
    std::map<std::string, Visual> objects;  // and by their kinds.
    std::vector<AnimalVisual> animals;
    std::vector<Ref<SceneObject>> places;
    Ref<SceneObject> objectPreview;
    std::string shownType;         // Of the tank when it was built.
    bool isPreviewActive = false;  // An empty tank looks as its first animal would like it.
    bool arrivesLate = false;      // What comes now fades in.
    float time = 0;
    float look = 0;  // From where the player looks: -1 is the left, 1 the right.
};

}  // namespace Verantis::Pavilo
