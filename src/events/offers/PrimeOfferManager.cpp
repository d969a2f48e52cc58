/*
 * Holds the current special offers and keeps asking the back end for new ones: an answer goes
 * through Receive, which fills the list, sets the timer for the next question and publishes the
 * change. Failures set the same timer, with growing pauses. A purchase works on the copy the
 * player agreed to, which is checked against the list before anything is paid.
 */
#include "events/offers/PrimeOfferManager.h"

#include <algorithm>

#include "backend/Balance.h"
#include "core/DateUtils.h"
#include "core/ILocalization.h"
#include "core/ServiceManager.h"
#include "events/offers/PrimeOfferMessages.h"
#include "events/offers/PrimeOfferViews.h"
#include "progress/IRewardManager.h"
#include "ui/popups/NotificationButton.h"
#include "ui/popups/Popups.h"

namespace Verantis::Pavilo {

static const Offer<PrimeOfferManager> offerPrimeOfferManager;
static const OfferAlias<IPrimeOfferManager, PrimeOfferManager> offerInterface;

static bool IsOver(const VOPrimeOffer& offer) { return offer.Expires.Passed(); }

PrimeOfferManager::PrimeOfferManager(IMessageBus* bus, PrimeOfferService* service, IBalanceProvider* balances,
                                     IRewardManager* rewards)
    : InitializableService(bus), service(service), balances(balances), rewards(rewards) {}

void PrimeOfferManager::InitializeSelf() {
    Listen(service->getOffers.OnComplete, &PrimeOfferManager::Receive);
    // The offers already held stay; only the next question is put off, from 30 seconds upwards.
    Listen(service->getOffers.OnError, [this] { asking.In(pauseAfterFailure.Next()); });
    GetOffers();
}

// The next player may be another one.
void PrimeOfferManager::DeInitializeSelf() {
    offers.clear();
    pauseAfterFailure.Reset();
}

// --- What there is

void PrimeOfferManager::Receive(const GetPrimeOffersResponse& answer) {
    offers = answer.Offers;
    // An offer whose title has no text in the localization is dropped, as the popups and the error
    // message need that title.
    std::erase_if(offers, [](const VOPrimeOffer& each) { return !Loca::Has(each.TitleKey()); });
    UpdateOffers();
    pauseAfterFailure.Reset();
    // At least 30 seconds lie between two questions: an answer of 0 or 5 waits 30, one of 600
    // waits 600.
    asking.In(std::max<double>(answer.TimeTillNextOffer, ShortestPause));
    // Comes last, because listeners read the offers while they handle it.
    bus->Publish(PrimeOffersChangedMessage(this));
}

// Publishes nothing: PrimeOfferPopup::SetupData calls this, and a message would lead back there
// through Follow.
void PrimeOfferManager::UpdateOffers() { std::erase_if(offers, IsOver); }

// False for an empty list too, since all_of holds for nothing. Offers that ran out but are still
// in the list don't count.
bool PrimeOfferManager::HasOffers() const { return !std::ranges::all_of(offers, IsOver); }

std::string PrimeOfferManager::CurrentPayout() const {
    const auto current = std::ranges::find_if_not(offers, IsOver);
    return current == offers.end() ? "" : current->Payout;
}

// With seen offers that end in 500 and 200 seconds and an unseen one in 100, the result is the
// text for 200. Zero in left means that none has been found yet.
std::string PrimeOfferManager::OfferButtonTimer() const {
    double left = 0;
    for (const VOPrimeOffer& each : offers) {
        if (each.Seen && !IsOver(each))
            left = left > 0 ? std::min(left, each.Expires.Remaining()) : each.Expires.Remaining();
    }
    return left > 0 ? DateUtils::TimeSpanString(left) : NoTime;
}

// --- What the player does

void PrimeOfferManager::SetOfferSeen(int id) {
    const auto seen = std::ranges::find(offers, id, &VOPrimeOffer::Id);
    // The exchange sets the flag and returns the old one, so paging back and forth doesn't report
    // the same entry again.
    if (seen == offers.end() || std::exchange(seen->Seen, true)) return;
    service->setOfferSeen(id);
}

void PrimeOfferManager::BuyOffer(const VOPrimeOffer& confirmed) {
    // The list may have been replaced while the player was deciding. If the same Id now costs 600
    // instead of 500, the purchase is refused.
    const bool isValid = !IsOver(confirmed) && std::ranges::any_of(offers, [&](const VOPrimeOffer& each) {
        return each.SellsTheSameAs(confirmed);
    });
    if (!isValid)
        return bus->Publish(ShowErrorMessage(this, Loca::Get("prime_offer_over"), Loca::Get(confirmed.TitleKey())));
    if (!balances->IsSufficientCheckWithPopup(confirmed.GetPrice())) return;
    // Captures a copy of the offer, because the list may be a different one when the answer
    // arrives.
    const auto receive = [this, confirmed](const BuyPrimeOfferResponse& answer) {
        rewards->GrantRewardsFromJson(answer.Data);
        balances->RefreshBalance();
        auto data = std::make_shared<PrimeOfferBoughtData>();
        data->Title = Loca::Get(confirmed.TitleKey());
        data->Things = VOReward::ParseList(confirmed.Payout);
        data->ShowFireworks = true;
        bus->Publish(Popup<PrimeOfferBoughtPopup>(this, data, {{TextButton("alert_button_ok")}}));
    };
    balances->WhenBooked([=, this, id = confirmed.Id] {
        // After a failure the offers are fetched again, so the list shows what can still be had.
        service->buyOffer.Call(
            this, receive, [this](const WebError&) { GetOffers(); }, id);
    });
}

}  // namespace Verantis::Pavilo
