#pragma once

#include <string>
#include <vector>

#include "cards/Card.h"
#include "engine/base/Math.h"
#include "park/definitions/ParkTemplates.h"
#include "park/view/animation/AnimationSet.h"

namespace Verantis::Pavilo {

class EnclosureContainerModule;

}  // namespace Verantis::Pavilo

// What all lists and pictures of cards share.
namespace Verantis::Pavilo::CardUtils {

// The pictures of a card. A part looks like the card that it belongs to. Null when there is none, or not yet: before
// the first park stands, nobody knows what most cards place. Pictures arrive later: frame->AddInitializationTarget.
SetAnimationFrame* GetCardImageSprite(const VOCard& card);
SetAnimationFrame* GetContextMenuImageSprite(const VOCard& card);  // Close up, where there is such a picture.
SetAnimationFrame* GetImageSpriteByName(const std::string& name);
SetAnimationFrame* GetFemaleImageSprite(const VOCard& card);  // Null: she looks like the card, without mane or horns.

Color GetCardImageColor(const VOCard& card);  // That such a picture is tinted with.

CardPointer WholeCard(const CardPointer& card);  // That a part belongs to; others are whole. Null: it isn't known.
bool HasAllParts(const CardPointer& part);

// The bits of the enclosures that an animal may live in, for filters.
int GetDefaultEnclosureCategoryForAnimal(const VOAnimalsTemplate& animal);

// "Belongs in: Forest enclosure, Rock enclosure". Empty for what lives or stands elsewhere.
std::string HomesText(const VOCard& card);
std::vector<EnclosureContainerModule*> HomesInPark(const VOCard& card);  // Those of the right kind, also full ones.
bool HasHomeInPark(const VOCard& card);                                  // Where there is a place left for it.
CardPointer HomeToBuy(const VOCard& card);  // Null: the player has one in hand, or none is sold.
CardPointer NextHome(const VOCard& card);   // One of the player's cards, or the first that is sold.
// "The home it needs is sold from level 11." Empty: the player can have one already.
std::string LaterHomeText(const VOCard& card);

bool IsPathShovel(const VOCard& card);                           // Takes paths away.
bool IsForLater(const VOCard& card);                             // Sold from a higher level on.
CardPointer FirstSold(const std::vector<CardPointer>& ofThese);  // That players can buy first; null: none is sold.
CardPointer Nearest(const std::vector<CardPointer>& ofThese);    // That the player owns, or else can have first.

}  // namespace Verantis::Pavilo::CardUtils
