/*
 * Fills the park's shop-day button from the manager's state and event. Refresh hides it when there
 * is nothing to show; otherwise it shows either the running sale, with the time left and the
 * diamonds coming back, or a countdown to the next date.
 */
#include "events/cashback/BlackFridayButton.h"

#include "core/DateUtils.h"
#include "core/ILocalization.h"
#include "core/StringUtils.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "ui/parts/RemoteImage.h"

namespace Verantis::Pavilo {

static const Views<BlackFridayButton> knownBlackFridayButton;

void BlackFridayButton::Bind(Bindings& bind) {
    bind("BackgroundTexture", background)("DescriptionLabel", description)("StartTimerLabel", startTimer);
    bind("CashBack", cashBack)("CoinsLabel", coins)("Countdown", countdown)("OnClick", &BlackFridayButton::OnClick);
}

void BlackFridayButton::Refresh() {
    using State = BlackFridayManager::State;
    const Service<BlackFridayManager> manager;
    const State state = manager->GetCurrentState();
    Host().SetActive(state != State::Payout);
    SetWaits(manager->AreNew());
    // GetCurrentState answers Payout when there is no event, so GetEvent may be dereferenced only
    // after this return.
    if (state == State::Payout) return;
    const VOBlackFriday& sale = *manager->GetEvent();
    const bool isRunning = state == State::Running;
    RemoteImage::Show(*background, sale.Picture("buttonbackground"));
    cashBack->SetActive(isRunning);
    countdown->SetActive(!isRunning);
    if (isRunning) {
        description->SetText(DateUtils::TimeSpanString(sale.EndDeltaTime.Remaining()));
        return coins->SetText(StringUtils::FormatNumber(sale.CashBack()));
    }
    const bool isAnnounced = state == State::PreInit;
    description->SetText(Loca::Get(isAnnounced ? "black_friday_hud_start" : "black_friday_hud_start_payout_in"));
    // Only PreInit and BeforePayout get here: the first counts down to the start, the second,
    // after the end, to the payout.
    const DeltaTime& next = isAnnounced ? sale.StartDeltaTime : sale.StartPayDeltaTime;
    startTimer->SetText(DateUtils::TimeSpanString(next.Remaining()));
}

}  // namespace Verantis::Pavilo
