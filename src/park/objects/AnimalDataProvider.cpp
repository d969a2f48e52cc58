#include "park/objects/AnimalDataProvider.h"

#include <algorithm>

#include "park/model/RenderModules.h"

namespace Verantis::Pavilo {

void AnimalDataProvider::SetTempGender(AnimalGender gender) {
    if (Gender() != AnimalGender::None) return;
    Data().Gender = gender;
    ShowGender();
}

void AnimalDataProvider::UpdateData(const Json& record) {
    ResidentDataProvider::UpdateData(record);
    ShowGender();
}

void AnimalDataProvider::ShowGender() {
    if (Owner) Owner->Renderer->State = Gender() == AnimalGender::Female ? "female" : "male";
}

bool AnimalDataProvider::IsSameSpecies(const AnimalDataProvider& other) const {
    const VOAnimalsTemplate& one = Template();
    const VOAnimalsTemplate& another = other.Template();
    return one.AnimalId == another.AnimalId || one.ParentId == another.AnimalId || another.ParentId == one.AnimalId;
}

bool AnimalDataProvider::HasUnmetNeeds() const {
    constexpr float content = 85;
    constexpr float brandNew = 1;
    const auto& [least, most] = std::minmax({Data().CurrentCare, Data().CurrentFood, Data().CurrentFun});
    const bool isNew = !EnclosureEntity() && most < brandNew;
    return least < content && !isNew;
}

void AnimalDataProvider::AddCreationData(PlayerAction& action) {
    ResidentDataProvider::AddCreationData(action);
    action.Data.emplace_back("gender", EnumName(Gender()));
}

}  // namespace Verantis::Pavilo
