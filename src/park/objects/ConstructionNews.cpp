/*
 * Tells the player which buildings of their own park were finished, by comparing the park with a
 * remembered list of ids that were under construction. Finished reads that list and Remember
 * overwrites it, so the news must be given before Remember runs, and each building is reported
 * once. Tell handles the time away, when the park arrives or the game resumes, and reports
 * whatever was finished. Follow runs with the game's ticks and greets awaited buildings alone,
 * with a banner that can lead there.
 */
#include "park/objects/ConstructionNews.h"

#include <algorithm>

#include "cards/CardImage.h"
#include "core/GamePausedMessage.h"
#include "core/ILocalization.h"
#include "core/ServiceManager.h"
#include "engine/app/Application.h"
#include "engine/base/Contains.h"
#include "engine/data/Text.h"
#include "engine/draw/Camera.h"
#include "park/model/CameraMessages.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkMessages.h"
#include "park/model/SpatialModule.h"
#include "park/objects/BuildingDataProvider.h"
#include "ui/popups/Announcements.h"
#include "ui/popups/BannerNotification.h"
#include "ui/popups/NotificationButton.h"
#include "ui/popups/StandardPopup.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Pavilo {

static const Offer<ConstructionNews> offerConstructionNews;

static constexpr const char* Unfinished = "unfinished_buildings";

void ConstructionNews::InitializeSelf() {
    Listen<ParkMessage>([this](const ParkMessage& message) {
        // Messages of other parks are ignored, for the list is about the player's own.
        if (message.Sender() == parks->Own().Park.get()) Tell();
    });
    Listen<GameTickMessage>(&ConstructionNews::Follow);
    // Pausing stores the latest state, so that Tell on resuming finds what was finished in
    // between.
    Listen<GamePausedMessage>(&ConstructionNews::Remember);
    Listen<GameResumedMessage>(&ConstructionNews::Tell);
}

std::vector<const BuildingDataProvider*> ConstructionNews::Finished() const {
    // The list holds ids joined by commas: with "12,15" remembered and 15 no longer under
    // construction, 15 is finished. A building that has left the park isn't among the modules and
    // drops out silently.
    const std::vector<std::string> unfinished = Split(LastAnnounced(Unfinished), ',');
    std::vector<const BuildingDataProvider*> finished;
    for (const auto* building :
         parks->Own().EntityManager->GetModules<BuildingDataProvider>(GameEntityType::Buildings)) {
        const bool wasUnfinished = Contains(unfinished, std::to_string(building->Id()));
        if (wasUnfinished && !building->Data().UnderConstruction()) finished.push_back(building);
    }
    return finished;
}

static PopupData NewsOf(const BuildingDataProvider& building) {
    const CardPointer card = building.Card();
    return {.Title = Loca::Get("notification_building_finished_title"),
            .Content = card ? card->Translation() : "",
            .Picture = CardImage::Of(card),
            .Priority = PopupPriority::PriorityBreeding};
}

// Whoever has waited for it for long wants to know what it is for.
static std::string PurposeOf(const BuildingDataProvider& building) {
    const CardPointer card = building.Card();
    // The line break belongs to the description, so a building without a purpose to tell adds no
    // blank line to the text.
    return card && building.IsAwaited() ? "\n" + card->Description() : "";
}

void ConstructionNews::Tell() {
    for (const auto* building : Finished()) {
        PopupData news = NewsOf(*building);
        // Copied first, as Content holds the bare name until the next line replaces it with the
        // whole sentence, and the name is needed once more for the news.
        const std::string name = news.Content;
        news.Content = Loca::Get("notification_building_finished_text", {{"names", name}}) + PurposeOf(*building);
        bus->Publish(ClientNews(this, std::move(news), {.Name = name, .Text = "notification_building_finished_text"}));
    }
    Remember();
}

void ConstructionNews::Follow() {
    if (!parks->Own().Park->Stands()) return;
    for (const auto* building : Finished()) {
        if (building->IsAwaited()) Greet(*building);
    }
    // Also drops finished buildings that aren't awaited, so they go without a word during play.
    Remember();
}

void ConstructionNews::Greet(const BuildingDataProvider& building) {
    constexpr double News = 120;     // So many seconds,
    constexpr double Greeting = 15;  // or less for who has found it: a busy player may have been there.
    const CellSet cells = building.Owner->Spatial->OccupiedCells();
    // The barycenter of an angular shape can lie outside it, so the nearest occupied cell is
    // taken. The building must occupy at least one cell, or value() throws.
    const Cell place = cells.Closest(cells.Barycenter()).value();
    const auto isSeen = [this, place] {
        const Camera* camera = Camera::Watching(Layer::Park);
        return parks->IsOwn() && !Navigator::IsWindowOpen() && camera && camera->MarginAround(place.ToVector3()) > 0;
    };
    PopupData news = NewsOf(building);
    news.Content += PurposeOf(building);
    ShowPopupMessage banner = NoteBanner(this, std::move(news));
    banner.Config.Data->ClosesAfter = BannerNotification::TimeToOpen;
    // The deadline is shared, so copies of the closure move the same one. It starts at 120 seconds
    // and can only get shorter: first seen after 10, the banner ends at 25; first seen after 110,
    // it still ends at 120.
    banner.Config.Data->IsOver = [isSeen, until = std::make_shared<double>(RealTime() + News)] {
        if (isSeen()) *until = std::min(*until, RealTime() + Greeting);
        return RealTime() > *until;
    };
    const auto look = [this, place](auto&) { bus->Publish(GlideMessage(this, place)); };
    // Whoever already has the building in view needs no button to go there.
    if (!isSeen()) banner.Config.Buttons = {{TextButton("news_open", look)}};
    bus->Publish(banner);
}

void ConstructionNews::Remember() {
    // While the park doesn't stand the old list is kept, or an incomplete park would wipe out the
    // ids still to be reported.
    if (!parks->Own().Park->Stands()) return;
    std::vector<std::string> unfinished;
    for (const auto* building :
         parks->Own().EntityManager->GetModules<BuildingDataProvider>(GameEntityType::Buildings)) {
        if (building->Data().UnderConstruction()) unfinished.push_back(std::to_string(building->Id()));
    }
    const std::string names = Join(unfinished, ",");
    // Follow comes here with each tick, so an unchanged list isn't stored again.
    if (!WasAnnounced(Unfinished, names)) RememberAnnounced(Unfinished, names);
}

}  // namespace Verantis::Pavilo
