// What friends do in the player's own park while it is open: a park that is still to be loaded comes as they left it.
#include <map>

#include "backend/IUserManager.h"
#include "core/ServiceManager.h"
#include "park/model/ExecutionBatchManager.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkObjectDataProvider.h"
#include "park/model/ParkService.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/DecorationModule.h"
#include "social/friends/FriendMessages.h"

namespace Verantis::Pavilo {

namespace {

// Waits for word that friends have helped, loads the whole park and passes each fresh record to
// the object with the same id, so the standing park is updated in place and not rebuilt.
class FriendHelp : public Object {
public:
    FriendHelp(IMessageBus* bus, IInstanceManager* parks, ParkService* service, ExecutionBatchManager* batches,
               IUserManager* users)
        : parks(parks), service(service), batches(batches), users(users) {
        bus->Subscribe<FriendHelpedMessage>(this, &FriendHelp::AskForPark);
    }

private:
    void AskForPark() {
        if (!parks->Own().Park->Stands()) return;
        // Goes out before the park is asked for, so that the answer can already hold the player's
        // own latest deeds.
        batches->SendLazyBatch();  // What the player has just done needs no help.
        service->getCompleteParkOfUser.Call(
            this,
            [this](const GetCompleteParkOfUserResponse& park) {
                Show<AnimalDataProvider>(GameEntityType::Animals, park.Animals);
                Show<DecorationModule>(GameEntityType::Decorations, park.Decorations);
                Show<DecorationModule>(GameEntityType::EnclosureDecorations, park.EnclosureDecorations);
            },
            {}, Need(users->User()).Id);
    }

    template <class Module, class Record>
    void Show(GameEntityType type, const RecordList<Record>& records) {
        // The pointers reach into records, so the map is of use only during this call. If an id
        // came twice, the later record would win.
        std::map<int, const Record*> recordsById;
        for (const auto& record : records) recordsById[record->Id] = record.get();
        for (const GameEntityPointer& entity : parks->Own().EntityManager->GetEntitiesOfType(type)) {
            const auto record = recordsById.find(Need(entity->GetModule<ParkObjectDataProvider>()).Id());
            auto* helped = entity->GetModule<Module>();
            // Objects without a record or without this module are passed over, and nothing is
            // created. With records 4 and 7 and objects 4 and 9, only 4 takes help.
            if (helped && record != recordsById.end()) helped->TakeHelp(*record->second);
        }
    }

    IInstanceManager* parks;
    ParkService* service;
    ExecutionBatchManager* batches;
    IUserManager* users;
};

}  // namespace

static const Offer<FriendHelp> offerFriendHelp;

}  // namespace Verantis::Pavilo
