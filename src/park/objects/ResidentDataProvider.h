#pragma once

#include "park/model/ParkObjectDataProvider.h"
#include "park/objects/Hosting.h"

namespace Verantis::Pavilo {

// The enclosure that a resident stands in; each knows the other.
class Residence : public IEnclosureObjectModule {
public:
    GameEntity* EnclosureEntity() const final { return enclosure.Get(); }
    void SetEnclosureEntity(GameEntity* value) final;

protected:
    int EnclosureId() const;  // As the back end knows it; 0: none.
    virtual GameEntity* Resident() const = 0;

private:
    Ref<GameEntity> enclosure;
};

// Of everything that lives or stands in an enclosure.
template <class TTemplate, class TData>
class ResidentDataProvider : public KindDataProvider<TTemplate, TData>, public Residence {
public:
    using KindDataProvider<TTemplate, TData>::KindDataProvider;
    void OnOwnerDisposed() override { SetEnclosureEntity(nullptr); }

protected:
    GameEntity* Resident() const final { return this->Owner; }
    void AddCreationData(PlayerAction& action) override { action.Data.emplace_back("enclosure_id", EnclosureId()); }
    void AddUpdateData(PlayerAction& action) override { action.Data.emplace_back("enclosure_id", EnclosureId()); }
};

}  // namespace Verantis::Pavilo
