/*
 * A PaymentModule runs here against a fake store and scripted web answers, and the tests compare
 * what it tells its listeners, sends to the payment server and confirms to the store. A test fills
 * Answers or Events, lets the store pay or fail, and moves time on with Wait. The web calls land
 * in Answer, which keeps their bodies, while the module's signals become short texts in Heard.
 * Replacing the module with a second MakeModule plays a restart, because store, application and
 * data folder stay the same.
 */
#include "store/module/PaymentModule.h"

#include <gmock/gmock.h>

#include <deque>

#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "store/module/CurrencyList.h"
#include "tests/TemporaryFolder.h"

using namespace Engine;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace Tessaly {
namespace {

constexpr const char* PaymentUrl = "https://payment.example.org/mobile/";
// Answer compares the whole address with this one to tell event requests from the others, so a
// test must pass exactly this text to CheckForPaymentEvents.
constexpr const char* EventUrl = "https://payment.example.org/events";

// A platform's store under the test's control.
struct FakeStore : AppStore {
    // Read from a field, so that a test can turn the same open store into another one between two
    // sales.
    std::string Kind() const override { return Name; }
    // The listener and the products are set before OnStoreReady, because the module may look up
    // prices from within that call. With Opens false the products are there too, but the module
    // hears nothing and has to notice the silence itself.
    void Initialize(const std::vector<StoreProduct>& wanted, StoreListener& seller) override {
        ++Openings;
        listener = &seller;
        for (StoreProduct product : wanted) {
            product.LocalizedPrice = "$0.99";
            product.Currency = "USD";
            product.PriceMicros = 990'000;
            products[product.Id] = product;
        }
        if (Opens) seller.OnStoreReady();
    }
    // Hands out a pointer into the map, so a price that a test changes in products reaches the
    // module without opening the store again.
    const StoreProduct* Find(const std::string& id) const override {
        const auto found = products.find(id);
        return found == products.end() ? nullptr : &found->second;
    }
    // Only takes note. A purchase stays open until the test calls Pay or Fail.
    void Purchase(const std::string& id, const std::string& payload) override { Purchases.push_back(id + payload); }
    void Confirm(const std::string& transactionId) override { Confirmed.push_back(transactionId); }
    void RestorePurchases(std::function<void(bool)> done) override { done(true); }

    // Works on a copy, so that transaction and receipt don't stick to the product in the
    // catalogue. It needs an earlier Initialize, which sets the listener and the products; an
    // unknown id throws from at.
    void Pay(const std::string& id, const std::string& transaction) {
        StoreProduct product = products.at(id);
        product.TransactionId = transaction;
        product.Receipt = "receipt of " + transaction;
        listener->OnPaid(product);
    }
    void Fail(const std::string& id, PurchaseProblem problem) { listener->OnPurchaseFailed(products.at(id), problem); }

    std::string Name = "GooglePlay";
    bool Opens = true;
    // Counts attempts to open, including those that got no answer.
    int Openings = 0;
    std::vector<std::string> Purchases, Confirmed;
    // The module that called Initialize last. After MakeModule the new module has to initialize
    // before the store can speak to it.
    StoreListener* listener = nullptr;
    std::map<std::string, StoreProduct> products;
};

struct NoAnalytics : Analytics {
    void SetUserId(const std::string&) override {}
    void AddTransaction(const std::string& productId, int64_t, const std::string&) override {
        Sold.push_back(productId);
    }
    std::vector<std::string> Sold;
};

class PaymentModuleTest : public testing::Test {
protected:
    // The answerer must be in place before the first module exists, so that no request of the
    // module goes past the script. The silent log is global and is switched back in the
    // destructor.
    PaymentModuleTest() {
        SetLogSilent(true);
        application.GetHttp().Answerer = [this](const HttpCall& call) { return Answer(call); };
        module = MakeModule();
    }
    ~PaymentModuleTest() override { SetLogSilent(false); }

    // Builds a module that is set up but not initialized, so a test can still change the player or
    // the address first. The signals go into one list, which lets a test check their order and
    // also that nothing else was told.
    std::unique_ptr<PaymentModule> MakeModule() {
        auto made = std::make_unique<PaymentModule>(store, analytics, "secret");
        made->OnError.Connect([this](const PaymentError& error) { Heard.push_back(error.Message); });
        made->OnPurchase.Connect([this](const auto& definition) { Heard.push_back("paid " + definition.Identifier); });
        made->OnPaymentSuccessfully.Connect(
            [this](const auto& definition) { Heard.push_back("credited " + definition.TransactionId); });
        made->OnProductRestored.Connect(
            [this](const auto& definition) { Heard.push_back("restored " + definition.TransactionId); });
        made->OnUserCanceled.Connect([this] { Heard.emplace_back("cancelled"); });
        made->OnGetPaymentEvent.Connect(
            [this](const PaymentEventPackage& event) { Heard.push_back("event " + EnumName(event.Type)); });
        made->SetGameId(82);
        made->SetPlayerId(1001);
        made->SetPaymentUrl(PaymentUrl);
        // The sizes matter to the tests: "small" gives 100, or 120 with its bonus, and stays below
        // an offer's minimum of 500 that "large" reaches with 1000. "forever" can be restored, and
        // the last item is empty, without a package.
        made->SetPaymentItems({{.Value = 100, .BonusValue = 120, .PackageId = "small"},
                               {.Value = 1000, .PackageId = "large"},
                               {.Value = 1, .PackageId = "forever", .Type = ProductType::NonConsumable},
                               {}});
        return made;
    }

    // What isn't scripted can't be reached.
    std::unique_ptr<HttpAnswer> Answer(const HttpCall& call) {
        // Everything that isn't the event address draws from Answers, including the save game
        // server and the second payment address.
        const bool isEvent = call.Url == EventUrl;
        (isEvent ? EventForms : Forms).push_back(call.Body);
        std::deque<std::string>& script = isEvent ? Events : Answers;
        auto answer = std::make_unique<HttpAnswer>();
        // An empty script is the way to play an outage: a test that sets no answer gets a network
        // error for as long as it likes.
        if (script.empty()) {
            answer->NetworkError = "no network";
        } else {
            answer->Status = 200;
            answer->Body = script.front();
            script.pop_front();
        }
        return answer;
    }
    // Steps in tenths, so that timers fire in their order. Ten times 0.1 adds up to slightly less
    // than 1 in floating point, so Wait(1) takes eleven steps; tests leave a margin around the
    // limits they check.
    void Wait(double seconds) {
        for (double passed = 0; passed < seconds; passed += 0.1) application.Step(0.1);
    }
    // Empties the list as well, so the next check sees only what came since.
    std::vector<std::string> TakeHeard() { return std::exchange(Heard, {}); }
    // Cuts one value out of a form and unescapes it. In "a=1&b=2" the name "a" starts at 0 and the
    // next '&' is at 3, which leaves 3 - 0 - 1 - 1 = 1 character. For the last field find returns
    // npos; the length is then huge and substr stops at the end. A missing field gives the same ""
    // as an empty one.
    static std::string Field(const std::string& form, const std::string& name) {
        const size_t start = form.find(name + "=");
        if (start == std::string::npos) return "";
        return UnescapeUrl(form.substr(start + name.size() + 1, form.find('&', start) - start - name.size() - 1));
    }

    // The order of the members counts: the application needs the folder's path, and the module
    // comes last so that it is destroyed first, while store, analytics and application still live.
    TemporaryFolder folder;
    Application application{{.DataFolder = folder.Path}};
    FakeStore store;
    NoAnalytics analytics;
    std::deque<std::string> Answers, Events;
    std::vector<std::string> Forms, EventForms, Heard;
    std::unique_ptr<PaymentModule> module;
};

// Confirming tells the store that a payment is settled, so it must not happen on an answer that
// doesn't come from the payment server, such as the login page of a public network. A bare "ok"
// counts in small letters only, whereas error codes may come in either case. Some error codes
// settle the payment too, with or without a word to the player.
TEST_F(PaymentModuleTest, ConfirmsOnlyWhatWasCredited) {
    struct Case {
        std::string Answer, Product;
        bool Confirms;
        std::vector<std::string> Tells;
    };
    const std::string refused = "Payment server responded with an error mesage: ";
    const std::vector<Case> cases{
        {R"({"Result": "ok"})", "small", true, {"credited"}},
        {R"({"Result": "PAID"})", "small", true, {"credited"}},
        {"ok", "small", true, {"credited"}},
        {"OK", "small", false, {refused + "OK"}},
        {"<html>Please log in to this network</html>",
         "forever",
         false,
         {refused + "<html>Please log in to this network</html>"}},
        {R"({"ErrorCode": "P-M-1"})", "small", true, {}},
        {R"({"ErrorCode": "p-m-3"})", "forever", true, {"restored"}},
        {R"({"ErrorCode": "P-MA-4", "Message": "strange"})", "small", true, {refused + "strange"}},
        {R"({"ErrorCode": "X", "Message": "no"})", "small", false, {refused + "no"}},
    };
    module->Initialize();
    int number = 0;
    for (const Case& each : cases) {
        // A fresh transaction for each case, since a repeated one is taken for the same payment.
        const std::string transaction = "T" + std::to_string(++number);
        Answers = {each.Answer};
        store.Confirmed.clear();
        store.Pay(each.Product, transaction);
        Wait(1);
        EXPECT_EQ(store.Confirmed.size(), each.Confirms ? 1 : 0) << each.Answer;
        std::vector<std::string> expected = each.Tells;
        for (std::string& text : expected) {
            // The table leaves out the transaction: "credited" becomes "credited T1" for the first
            // case. Refusals begin with "Payment" and are compared as they are.
            if (!text.starts_with("Payment")) text += " " + transaction;
        }
        EXPECT_EQ(TakeHeard(), expected) << each.Answer;
    }
}

// Without an answer the payment stays with the module, which repeats the identical form and leaves
// the store unconfirmed. The player hears of the trouble once and can buy something else
// meanwhile.
TEST_F(PaymentModuleTest, TriesAgainUntilThePaymentIsCredited) {
    module->Initialize();
    ASSERT_TRUE(module->Purchase("small", ""));
    EXPECT_FALSE(module->Purchase("large", "")) << "one after the other";
    store.Pay("small", "T1");
    // Differs from the first in case alone and counts as the same payment: there is one "paid
    // small", and both forms are equal.
    store.Pay("small", "t1");
    Wait(11);
    ASSERT_EQ(Forms.size(), 2);
    EXPECT_EQ(Forms[0], Forms[1]) << "the same request";
    EXPECT_THAT(TakeHeard(), ElementsAre("paid small", HasSubstr("Tried it 3 times.")));
    EXPECT_THAT(store.Confirmed, IsEmpty());

    EXPECT_TRUE(module->Purchase("large", "")) << "the player may go on buying";
    store.Fail("large", PurchaseProblem::UserCancelled);
    EXPECT_THAT(TakeHeard(), ElementsAre("cancelled"));
    // A change of player must not move the open payment to the new one; the later forms still
    // equal the first.
    module->SetPlayerId(1002);
    Wait(40);
    EXPECT_EQ(Forms.size(), 4);
    EXPECT_EQ(Forms.back(), Forms.front()) << "for the player who has paid";
    EXPECT_THAT(TakeHeard(), IsEmpty()) << "the player knows already";
    EXPECT_TRUE(module->RequestIsPending());
    // Back to the payer, because a credit is told only to the player it belongs to.
    module->SetPlayerId(1001);
    Answers = {R"({"Result": "OK"})"};
    application.Time.Miss(70);  // Who comes back after a while waits no longer.
    Wait(1);
    EXPECT_THAT(TakeHeard(), ElementsAre("credited T1"));
    EXPECT_FALSE(module->RequestIsPending());
    EXPECT_THAT(store.Confirmed, ElementsAre("T1"));
    // One sale, although the store reported the payment twice and the server was asked several
    // times.
    EXPECT_THAT(analytics.Sold, ElementsAre("small"));
}

// Fixes the format the payment server expects, down to the order of the fields.
TEST_F(PaymentModuleTest, SignsItsRequests) {
    module->Initialize();
    Answers = {"ok"};
    store.Pay("small", "T1");
    Wait(1);
    const std::string& form = Forms.at(0);
    EXPECT_THAT(form, testing::StartsWith("user=1001&game=82&server=1&hash="));
    EXPECT_THAT(form, testing::EndsWith("&request=receipt%20of%20T1&country=de&packageId=small&payMethod=71"));
    const std::string receipt = Field(form, "receipt_id");
    EXPECT_EQ(receipt.size(), 16);
    // The hash covers the secret, user 1001, game 82, country "de", server 1, pay method 71,
    // package and receipt id, joined without separators. This order is not that of the form, where
    // the server comes before the country and the package before the pay method.
    EXPECT_EQ(Field(form, "hash"), Hex(Md5("secret100182de171small" + receipt)));

    // For this address three fields have other names: land, packid and payart. The script is used
    // up by now, but the form is recorded even though the request fails.
    module->SetPaymentUrl("https://payment.example.org/mobilepay.php");
    store.Pay("small", "T2");
    Wait(1);
    EXPECT_THAT(Forms.at(1), testing::EndsWith("&land=de&packid=small&payart=71"));
}

TEST_F(PaymentModuleTest, TellsThePaymentServerWhichStoreHasSold) {
    module->Initialize();
    application.Device.System = OperatingSystem::Android;
    Answers = {"ok", "ok", "ok", "ok", "ok"};
    const auto methodOf = [this](const std::string& name) {
        store.Name = name;
        // The number of forms sent so far makes a new transaction id, T0 to T4, so no sale is
        // taken for a repetition.
        store.Pay("small", "T" + std::to_string(Forms.size()));
        Wait(1);
        return Field(Forms.back(), "payMethod");
    };
    EXPECT_EQ(methodOf("GooglePlay"), "71");
    EXPECT_EQ(methodOf("AmazonAppStore"), "88");
    EXPECT_EQ(methodOf("SamsungApps"), "-1");
    EXPECT_TRUE(module->IsSamsungInitialized() && !module->IsUDPInitialized());
    EXPECT_EQ(methodOf("UDP"), "101");
    EXPECT_TRUE(module->IsUDPInitialized() && !module->IsSamsungInitialized());
    // The store stays "UDP"; the portal's data alone change the method from 101 to 96.
    module->SetPortal(ReadJson<UDPData>(R"({"udpStore": "Huawei"})"));
    EXPECT_EQ(methodOf("UDP"), "96");
}

// Payments are booked for whoever began them. T1 was left unanswered by player 1001, and the
// "large" begun by 1001 is claimed by T2. That uses up the memory of it, so T4, again "large",
// belongs to 1002 just like T3.
TEST_F(PaymentModuleTest, CreditsWhoeverHasPaidAlsoAfterANewStart) {
    module->Initialize();
    store.Pay("small", "T1");
    Wait(1);
    ASSERT_TRUE(module->Purchase("large", ""));
    store.Fail("large", PurchaseProblem::ExistingPurchasePending);  // The money comes later.
    module = MakeModule();
    // MakeModule has set 1001; this has to come before Initialize, so that the restarted module
    // opens the store for the other player.
    module->SetPlayerId(1002);
    module->Initialize();
    Forms.clear();
    TakeHeard();
    Answers = {"ok", "ok", "ok", "ok"};
    store.Pay("small", "T1");
    store.Pay("large", "T2");
    store.Pay("small", "T3");
    store.Pay("large", "T4");
    Wait(1);
    std::vector<std::string> payers;
    for (const std::string& form : Forms) payers.push_back(Field(form, "user"));
    EXPECT_THAT(payers, ElementsAre("1001", "1001", "1002", "1002"));
    EXPECT_THAT(TakeHeard(), ElementsAre("credited T3", "credited T4")) << "the others are not for this player's eyes";
}

// The offer belongs to the purchase that was begun with it, also after a restart.
TEST_F(PaymentModuleTest, KeepsTheOfferWithItsPurchase) {
    module->Initialize();
    Events = {R"({"event": "coinsOnTop", "coins": 50, "minCoins": 500})"};
    module->CheckForPaymentEvents(EventUrl);
    Wait(1);
    EXPECT_THAT(TakeHeard(), ElementsAre("event coinsOnTop"));
    // The payload "ignored" must not show up later: the form carries the running offer in its
    // option field.
    ASSERT_TRUE(module->Purchase("large", "ignored"));
    EXPECT_FALSE(module->Purchase("small", ""));
    module = MakeModule();
    module->CheckForPaymentEvents(EventUrl);
    module->Initialize();
    Answers = {"ok", "ok"};
    // By now the server knows of no offer. The option of T1 can therefore come only from what was
    // kept with the purchase, while T2 brings 100 coins and lies below the minimum of 500.
    Events = {"0"};
    store.Pay("large", "T1");
    store.Pay("small", "T2");
    Wait(1);
    EXPECT_EQ(Field(Forms.at(0), "option"), "coinsOnTop");
    EXPECT_EQ(Field(Forms.at(1), "option"), "") << "too small";
    // The test itself asks twice; the third request is the module's own.
    EXPECT_THAT(EventForms, testing::Contains("userId=1001&gameId=82").Times(3)) << "the offer may be used up";
}

// An answer that can't be read as an offer counts as no offer, and still tells the listeners so.
// Names are matched by case: "Flatrate" is inactive, "flatrate" is not.
TEST_F(PaymentModuleTest, ReadsOffers) {
    for (const auto& [answer, type] : std::vector<std::pair<std::string, std::string>>{
             {"0", "inactive"},
             {"1", "inactive"},
             {"<html/>", "inactive"},
             {R"({"event": "Flatrate"})", "inactive"},
             {R"({"event": "flatrate", "dailyCoins": 50})", "flatrate"},
             {R"({"event": "loyalty", "type": 1, "card_rewards": [[1, 1], [2]]})", "loyalty"}}) {
        Events = {answer};
        module->CheckForPaymentEvents(EventUrl);
        Wait(1);
        EXPECT_THAT(TakeHeard(), ElementsAre("event " + type)) << answer;
    }
    // The script is empty here. A network failure is told as an error and not as an inactive
    // event.
    module->CheckForPaymentEvents(EventUrl);
    Wait(11);
    EXPECT_THAT(TakeHeard(), ElementsAre(HasSubstr("isNetworkError(True)/isHttpError(False)")));
}

// The wait for the store runs in game time: 29 seconds, then 60 that don't count because the scale
// is 0, then 2 more, which together pass a limit between 29 and 31.
TEST_F(PaymentModuleTest, AsksAStoreThatDoesNotAnswerAgain) {
    store.Opens = false;
    module->Initialize();
    Wait(29);
    application.Time.SetTimeScale(0);  // The player is away.
    Wait(60);
    EXPECT_THAT(TakeHeard(), IsEmpty());
    application.Time.SetTimeScale(1);
    Wait(2);
    EXPECT_THAT(TakeHeard(), ElementsAre("AppNotKnown"));
    module->Initialize();
    // The second opening has already begun and still goes unanswered, which gives one more
    // AppNotKnown. The module then opens the store a third time by itself.
    store.Opens = true;
    Wait(95);
    EXPECT_TRUE(module->IsInitialized());
    EXPECT_EQ(store.Openings, 3) << "one after the other";
    EXPECT_THAT(TakeHeard(), ElementsAre("AppNotKnown"));

    module = MakeModule();
    store.Opens = false;
    module->Initialize();
    // A store that says purchases are unavailable is final: 200 seconds bring no second error and
    // no purchase can begin.
    store.listener->OnStoreFailed(StoreProblem::PurchasingUnavailable);
    Wait(200);
    EXPECT_THAT(TakeHeard(), ElementsAre("PurchasingUnavailable"));
    EXPECT_FALSE(module->Purchase("small", ""));
}

TEST_F(PaymentModuleTest, KnowsPrices) {
    EXPECT_EQ(module->GetPricePerPremium(), 0) << "before the store opens";
    module->Initialize();
    // 0.99 for 100 pieces is 0.0099 each, rounded to whole cents. The bonus doesn't count: 1.50
    // for 100 gives 0.015 and rounds to 0.02, while 120 pieces would give 0.0125 and thus 0.01.
    EXPECT_FLOAT_EQ(module->GetPricePerPremium(), 0.01F);
    store.products["small"].PriceMicros = 1'500'000;
    EXPECT_FLOAT_EQ(module->GetPricePerPremium(), 0.02F) << "half a cent goes to the even one";
    store.products["small"].PriceMicros = 4'990'000;
    // Takes the amount from the item passed in and doesn't round: 4.99 / 500 * 100 = 0.998.
    EXPECT_DOUBLE_EQ(module->GetPricePer100IngameUnit({.PackageId = "small", .IngameCurrency = 500}), 0.998);
    EXPECT_EQ(module->GetLocalizedCurrencySymbol(), "$");
    EXPECT_EQ(CurrencyList::GetSymbol("EUR"), "€");
    EXPECT_EQ(CurrencyList::GetSymbol("XXX"), "missing");
    // 120 instead of 100 is 20 more, both in percent and in pieces.
    EXPECT_EQ(module->GetPaymentItem("small")->Discount(), 20);
    EXPECT_EQ(module->GetPaymentItem("small")->DiscountValue(), 20);
}

// The items come from a server before the store is opened. Maintenance wins over packages sent
// along with it, and after a useless answer the same call can be made again.
TEST_F(PaymentModuleTest, TakesItsItemsFromTheSaveGameServer) {
    module->SetSaveGameServer(true, "https://games.example.org/", "key");
    for (const char* useless : {R"({"Maintenance": true, "Packages": [{"PackageName": "other"}]})", "<html>"}) {
        Answers = {useless};
        module->InitializePreloaded();
        Wait(1);
        EXPECT_FALSE(module->IsInitialized()) << useless;
    }
    Answers = {R"({"Packages": [{"PackageName": "other", "Base": 5, "Bonus": 6, "BonusPremium": 1}]})"};
    module->InitializePreloaded();
    Wait(1);
    EXPECT_TRUE(module->IsInitialized());
    EXPECT_EQ(module->GetPaymentItem("other")->Value, 5);
    EXPECT_TRUE(module->GetPaymentItem("other")->IsBonusOffer);
}

}  // namespace
}  // namespace Tessaly
