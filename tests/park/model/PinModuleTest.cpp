/*
 * Writes down what a PinModule publishes, "+" for a pin shown and "-" for one hidden, and compares
 * that with the calls made.
 */
#include "park/model/PinModule.h"

#include <gmock/gmock.h>

namespace Verantis::Pavilo {
namespace {

struct Feeder : Engine::Object, IGameEntityModule, IPinActionHandler {
    void CommitPinAction(const std::string& type) override {
        Fed += type;
        Owner->GetModule<PinModule>()->ShowPin(type);  // Still hungry, but the tapped pin goes.
    }
    std::string Fed;
};

TEST(PinModuleTest, ShowsEachPinOnce) {
    Core::MessageBus bus;
    std::string heard;
    bus.Subscribe<ShowPinMessage>(&bus, [&](const auto& message) { heard += "+" + message.PinType; });
    bus.Subscribe<HidePinMessage>(&bus, [&](const auto& message) { heard += "-" + message.PinType; });

    GameEntity entity;
    auto& pins = entity.AddModule<PinModule>(&bus, Engine::Vector2{5, 10}, PinBase::Standard);
    auto& feeder = entity.AddModule<Feeder>();
    pins.ShowPin("feed");
    pins.ShowPin("feed");
    pins.HidePin("clean");
    // Showing a pin twice, or hiding one that isn't there, publishes nothing. The exchange empties
    // the record for the next check.
    EXPECT_EQ(std::exchange(heard, ""), "+feed");
    pins.PinClicked("feed");
    EXPECT_EQ(feeder.Fed, "feed");
    EXPECT_EQ(std::exchange(heard, ""), "-feed");

    pins.SetOffset({0, -30});
    // Added to the offset from AddModule: 10 - 30 is -20.
    EXPECT_EQ(pins.GetOffset(), (Engine::Vector2{5, -20}));

    pins.ShowPin("water");
    pins.ShowPin("collect");
    entity.Dispose();
    // Disposing of the entity hides what is left, in the order it was shown.
    EXPECT_EQ(heard, "+water+collect-water-collect");
}

}  // namespace
}  // namespace Verantis::Pavilo
