#pragma once

#include "core/Initializer.h"
#include "store/IPremiumStore.h"
#include "store/PaymentRecords.h"
#include "store/module/PaymentModule.h"
#include "ui/windows/Navigate.h"

namespace Verantis::Core {
class IBackendNotificationManager;
class IUserManager;
class UserService;
}  // namespace Verantis::Core

namespace Verantis::Pavilo {

class IBalanceProvider;

// Where diamonds are sold for real money: knows the packages, opens the store's window, and tells what became of a
// payment.
class StorePaymentManager : public InitializableService, public IPremiumStore {
public:
    StorePaymentManager(IMessageBus* bus, UserService* userService, IUserManager* users, IBalanceProvider* balances,
                        IBackendNotificationManager* notifications, AppStore* store, Analytics* analytics);
    ~StorePaymentManager() override;

    InitPriority Priority() const override { return InitPriority::PostInit; }

    void Open(int64_t missingDiamonds) override;
    int64_t MissingDiamonds() const { return missing; }
    void Close();
    bool IsOpen() const { return isOpen; }
    Event<> OnOpen;
    Event<> OnClosed;

    const OrderedMap<std::string, VOPaymentConfig>& PaymentConfig() const { return packages; }
    // What the platform's store says about a package; none when it doesn't sell it.
    std::optional<Tessaly::PaymentStorePackageDefinition> FindProduct(const std::string& identifier) const {
        return module.GetStorePackageDefinition(identifier);
    }
    const Tessaly::PaymentEventPackage& CurrentPaymentAction() const { return currentAction; }
    Event<> OnPaymentActionChanged;
    // The package of the last offer that had one of its own.
    const std::optional<VOPaymentConfig>& CurrentActionPaymentEntry() const { return actionPackage; }

    // The second text names the offer that the package is bought with.
    void Purchase(const std::string& id, const std::string& productPackageIdentifier);

    bool IsBeingCredited() const { return module.IsBeingCredited(); }

    // What a diamond costs without any bonus, and in which currency.
    float GetBaseExchangeFactor();
    std::string GetCurrency();

protected:
    void InitializeSelf() override;
    void DeInitializeSelf() override;

private:
    void Setup();
    void ReceivePackages(const Json& answer);
    void SetUpModule();
    void CheckOffers();
    const VOPaymentConfig* FirstPackage() const;

    void Show();
    void ShowWhenReady();
    Task WaitForPaymentInit();
    void ShowNotReady();
    void OnWindowClosed(const WindowClosedMessage& message);

    void OnPaymentModuleError(const Tessaly::PaymentError& error);
    void OnPurchaseSuccessfull(const Tessaly::PaymentStorePackageDefinition& definition);
    void OnUserCanceled();
    void OnGetPaymentEvent(const Tessaly::PaymentEventPackage& action);
    void ShowPopup(const std::string& title, const std::string& text, const std::string& icon);

    UserService* userService;
    IUserManager* users;
    IBalanceProvider* balances;
    IBackendNotificationManager* notifications;
    Tessaly::PaymentModule module;

    OrderedMap<std::string, VOPaymentConfig> packages;
    Tessaly::PaymentEventPackage currentAction;
    std::optional<VOPaymentConfig> actionPackage;
    int64_t missing = 0;
    bool isOpen = false;
    bool isWanted = false;  // It opens when the packages are known.
    int setupTries = 0;     // Of waiting for the platform's store.
    int waiting = 0;        // Likewise, at this moment.
    float exchangeFactor = 0;
    std::string currency;
};

}  // namespace Verantis::Pavilo
