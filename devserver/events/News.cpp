// News and adverts. Every few days the player finds the next one; data/news.json lists them in their order.
#include "devserver/Life.h"
#include "devserver/Players.h"
#include "devserver/Texts.h"
#include "devserver/calls/Level.h"
#include "devserver/calls/Notifications.h"

namespace DevServer {

namespace {

JsonObject NewsParameters(Request& request, const JsonObject& entry) {
    const Texts texts = TextsFor(request.World, request.Player());
    // The prefix serves both the texts and the picture: an entry "x" needs "news_x_title",
    // "news_x_body" and images/news/news_x.png.
    const std::string name = "news_" + Text(entry, "name");
    JsonObject parameters{{"card_id", Whole(entry, "card_id")},
                          {"title", texts.at(name + "_title")},
                          {"body", texts.at(name + "_body")},
                          {"background", "images/news/" + name + ".png"}};
    if (Flag(entry, "store")) parameters["payment_url"] = "store";
    return parameters;
}

// Their words stand in the pictures.
JsonObject AdvertParameters(Request& request, const JsonObject& entry) {
    const std::string language = LanguageOf(request.World, request.Player());
    // Each language needs its own two files, such as images/advert/x_en.png and
    // images/advert/x_button_en.png for an entry "x" and a language "en".
    const auto picture = [&](const char* part) {
        return "images/advert/" + Text(entry, "name") + part + language + ".png";
    };
    return {{"title", entry.at("name")},
            {"body", ""},
            {"advert_background", picture("_")},
            {"advert_button", picture("_button_")},
            {"advert_linktarget", entry.at("target")},
            {"advert_bgcolor", entry.at("color")}};
}

// Not on the first day, never more than one, and each only once.
void TellNews(Request& request) {
    constexpr int64_t DaysBetween = 3;
    constexpr int64_t FirstLevel = 3;
    if (!request.World.HasCalendar) return;
    const int64_t today = Today(request.World);
    JsonObject& told = Object(request.State(), "news");
    // The first call only notes the day. Begun on day 100, the first entry comes on day 103 at the
    // earliest; if it is told on day 110, the next waits until 113.
    if (!told.contains("day")) told["day"] = today;
    if (today - Whole(told, "day") < DaysBetween || Level(request) < FirstLevel) return;
    const JsonList& all = request.World.Data("news").as_array();
    // The state keeps only how many were told, which is also the index of the next. New entries
    // belong at the end of the table: one put in earlier would shift the rest and repeat an old
    // one.
    const int64_t number = Whole(told, "number");
    if (number >= std::ssize(all)) return;
    told["day"] = today;
    told["number"] = number + 1;
    const JsonObject& entry = all.at(static_cast<size_t>(number)).as_object();
    // A target makes an entry an advert. Only the chosen function runs, so plain news needs
    // neither target nor color.
    const bool isAdvert = entry.contains("target");
    Notify(request.World, request.Player(), isAdvert ? NotificationType::Advert : NotificationType::News,
           isAdvert ? AdvertParameters(request, entry) : NewsParameters(request, entry));
}

const DueNews knownNews(TellNews);

}  // namespace

}  // namespace DevServer
