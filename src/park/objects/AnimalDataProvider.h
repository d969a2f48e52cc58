#pragma once

#include "park/objects/ResidentDataProvider.h"

namespace Verantis::Pavilo {

class AnimalDataProvider : public ResidentDataProvider<VOAnimalsTemplate, VOAnimal> {
public:
    using ResidentDataProvider::ResidentDataProvider;

    bool IsBaby() const { return Template().ParentId.has_value(); }
    AnimalGender Gender() const { return Data().Gender; }
    // Until the back end has said which it is.
    void SetTempGender(AnimalGender gender);
    void UpdateData(const Json& record) override;

    // A baby is of its parents' species.
    bool IsSameSpecies(const AnimalDataProvider& other) const;
    bool HasUnmetNeeds() const;

protected:
    void AddCreationData(PlayerAction& action) override;

private:
    void ShowGender();
};

}  // namespace Verantis::Pavilo
