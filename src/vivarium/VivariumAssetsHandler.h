#pragma once

#include <map>
#include <memory>
#include <string>

#include "core/Initializer.h"
#include "vivarium/VivariumResourceDataSet.h"

namespace Verantis::Pavilo {

// Fetches what the windows of vivariums show, when they first ask for it, and keeps it until the game ends.
//
//     cursor/NAME.png, NAME_0.png, NAME_1.png, animals/PLATFORM/NAME
//     enclosures/CATEGORY/images/LAYER_TYPE_1.png, or enclosures/CATEGORY/bundles/PLATFORM/LAYER_TYPE_1 when it moves
//     enclosureobjects/PLATFORM/NAME_TYPE
//
// A callback runs once: inside the call when everything is there already, never when its owner has died. What can't be
// had is missing in the set; whoever asks again has it tried again.
class VivariumAssetsHandler : public InitializableService {
public:
    using Callback = VivariumResourceDataSet::Callback;

    explicit VivariumAssetsHandler(IMessageBus* bus);
    InitPriority Priority() const override { return InitPriority::Done; }

    void LoadAnimal(const Object* owner, const std::string& name, Callback callback);  // Both genders have one set.
    void LoadEnclosureLayer(const Object* owner, const std::string& name, const std::string& category,
                            Callback callback);
    void LoadEnclosureObject(const Object* owner, const std::string& name, Callback callback);

private:
    using Set = std::shared_ptr<VivariumResourceDataSet>;
    using SetsByName = std::map<std::pair<std::string, std::string>, Set>;  // And by their folder.
    using Choose = std::vector<SkeletonPointer> (*)(const std::vector<SkeletonPointer>& figures,
                                                    const std::string& name);

    void InitializeSelf() override {}
    // The set, and whether its files are to be asked for: for the first time, or again.
    std::pair<Set, bool> Find(SetsByName& sets, const std::string& name, const std::string& folder = "");
    static void Answer(const Set& set, const Object* owner, Callback callback);
    const std::string& BaseUrl();
    void LoadImage(const Set& set, const std::string& path);
    void LoadBundle(const Set& set, const std::string& folder, const std::string& name, Choose choose);
    static void FinishOne(const Set& set);

    SetsByName animals, layers, objects;
    std::string baseUrl;  // As the back end says at the first request.
};

}  // namespace Verantis::Pavilo
