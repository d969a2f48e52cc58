#include "cards/CardViewModel.h"

#include "cards/CardImage.h"
#include "engine/data/Text.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"

namespace Verantis::Pavilo {

static const Views<CardViewModel> known;

void CardViewModel::Bind(Bindings& bind) { bind("Background", background)("Picture", picture)("Title", title); }

void CardViewModel::SetData(const CardPointer& card) {
    const CardRarity rarity = card->Rarity.value_or(CardRarity::Common);
    background->SetSpriteName(card->IsEmpty ? "placeholder_card" : "card_" + LowerCase(EnumName(rarity)));
    picture->SetCard(card->IsEmpty ? nullptr : card);
    title->SetText(card->Translation());
}

}  // namespace Verantis::Pavilo
