/*
 * Fills in two views of a card part: the smaller one names the card that the parts become, the
 * larger adds the rarity and a bar of parts held against parts needed. Each Bind and Refresh runs
 * its base class's version first, so inherited widgets are bound and filled before its own.
 */
#include "cards/parts/CardPartDetailViewModel.h"

#include "cards/CardUtils.h"
#include "cards/parts/ICardPartManager.h"
#include "engine/widgets/Label.h"
#include "ui/parts/ProgressBarWithText.h"

namespace Verantis::Pavilo {

static const Views<CardPartDetailViewModel, CardPartSelectionViewModel> knownCardPartDetailViewModel;

void CardPartSelectionViewModel::Bind(Bindings& bind) {
    CardViewModel::Bind(bind);
    bind("Title", title);
}

void CardPartSelectionViewModel::Refresh() {
    CardViewModel::Refresh();
    if (!Card()) return;
    Host().SetName(Card()->Name + "_part");
    if (const CardPointer whole = CardUtils::WholeCard(Card())) title->SetText(whole->Translation());
}

void CardPartDetailViewModel::Bind(Bindings& bind) {
    CardPartSelectionViewModel::Bind(bind);
    bind("ProgressBar", progressBar)("Rarity", rarity);
}

void CardPartDetailViewModel::Refresh() {
    CardPartSelectionViewModel::Refresh();
    if (!Card()) return;
    rarity->SetText(std::to_string(static_cast<int>(Card()->Rarity.value_or(CardRarity::Common))));
    const auto info = Card()->GetCardInfo<CardPartInfo>();
    // Without part info the bar is hidden; 3 parts of 10 read "3/10".
    progressBar->Host().SetActive(info != nullptr);
    if (!info) return;
    progressBar->SetProgress(info->ShareOf(Card()->Count()));
    progressBar->SetText(std::to_string(Card()->Count()) + "/" + std::to_string(info->Parts));
}

}  // namespace Verantis::Pavilo
