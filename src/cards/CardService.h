/*
 * Declares the calls about cards as members that are called like functions and report through
 * OnComplete, where CardManager listens. The texts in quotes are the names sent to the back end,
 * so they can't be changed here alone.
 */
#pragma once

#include <vector>

#include "backend/JsonCall.h"
#include "cards/Card.h"
#include "cards/CardRecords.h"
#include "store/PaymentRequest.h"

namespace Verantis::Pavilo {

// The calls about cards. Buying is a payment: see CardPayments.h.
class CardService : public BaseService {
public:
    explicit CardService(IRemoteServices* remoting);
    ~CardService() override;

    TsJsonCall<std::vector<CatalogueEntry>(Json none, bool always)> getAllCards{*this, "getAllCards"};
    TsJsonCall<GetLibraryCardsResponse()> getLibraryCards{*this, "getLibraryCards"};
    TsJsonCall<VOPrice()> getUnlockCardPrice{*this, "getUnlockCardPrice"};
    // The three ways to give cards away must keep one signature, as CardManager loops over them in
    // a single list.
    TsJsonCall<GiveCardResponse(int cardId, int amount)> sellCard{*this, "sellCard"};
    TsJsonCall<GiveCardResponse(int cardId, int amount)> releaseCard{*this, "releaseCard"};
    TsJsonCall<GiveCardResponse(int cardId, int amount)> trashCard{*this, "trashCard"};
    TsJsonCall<Json(int cardId, int amount)> buyCard{*this, "buyCard"};  // In the shop of a guild.
};

struct BuyCardResponse : PaymentAnswer<CardPointer> {};  // With what the player has now; may be null.

// Here the card lies in a field of the data, while the data of BuyCardResponse is the card itself.
// Either may be null.
struct UnlockCardData {
    CardPointer Card;
    void Fields(JsonFields& json) { json("card", Card); }
};

struct UnlockCardResponse : PaymentAnswer<UnlockCardData> {};

// Its buyCard shares the name of the one in CardService, but goes to another service and has a
// typed answer.
class CardPaymentService : public BaseService {
public:
    explicit CardPaymentService(IRemoteServices* remoting);
    ~CardPaymentService() override;

    TsJsonCall<BuyCardResponse(int cardId, int amount)> buyCard{*this, "buyCard"};
    TsJsonCall<UnlockCardResponse(int cardId)> unlockCard{*this, "unlockCard"};
    // The friend stands between card and amount. All three are plain numbers, so a wrong order
    // would compile.
    TsJsonCall<BuyCardResponse(int cardId, int friendId, int amount)> buyGiftCardForFriend{*this,
                                                                                           "buyGiftCardForFriend"};
};

}  // namespace Verantis::Pavilo
