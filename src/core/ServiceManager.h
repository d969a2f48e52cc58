#pragma once

#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <unordered_map>
#include <vector>

#include "core/ServiceLocator.h"
#include "engine/base/Event.h"
#include "engine/base/TypeId.h"

namespace Verantis::Core {

class ServiceManager;

// Stands in for every parameter of a service's constructor and turns itself into the service that the parameter asks
// for, or into null when nobody registered one.
struct Dependency {
    ServiceManager& container;
    template <class T>
    operator T*() const;
};

// Raised when a service needs itself, over others, before it stands. The text names the chain.
class ServiceCycle : public std::logic_error {
public:
    using std::logic_error::logic_error;
};

class IServiceLocatorConfig {
public:
    virtual ~IServiceLocatorConfig() = default;
    virtual void ConfigureServiceLocator(ServiceManager& locator) = 0;
};

// The container of all services. Each is made at its first request, by its constructor with the most parameters, and
// lives as long as the container. A parameter that looks unused may be what brings another manager to life.
class ServiceManager : public Object, public IServiceLocator {
public:
    explicit ServiceManager(IServiceLocatorConfig* config = nullptr);
    ~ServiceManager() override;

    template <class TService, class TImplementation = TService>
    void RegisterSingleton(const std::string& key = "") {
        Register({TypeId::Of<TService>(), key, Make<TService, TImplementation>, TypeId::Of<TImplementation>()});
    }
    // Another one for every request; the container keeps them all.
    template <class TService, class TImplementation = TService>
    void RegisterPerRequest(const std::string& key = "") {
        Register({TypeId::Of<TService>(), key, Make<TService, TImplementation>, TypeId::Of<TImplementation>(), nullptr,
                  true});
    }
    template <class TService, class TImplementation>
    void RegisterAlias(const std::string& key = "") {
        Register({TypeId::Of<TService>(), key, Delegate<TService, TImplementation>, {}});
    }
    // The caller keeps the object alive.
    template <class TService>
    void RegisterInstance(TService* implementation, const std::string& key = "") {
        Register({TypeId::Of<TService>(), key, nullptr, {}, implementation});
    }

    // Registers what the game's source files offer: those of the list in its order, then all others by their names.
    void RegisterOffered(const std::vector<std::string_view>& order);

    // Every object that the container makes, before it is handed out: whoever listens wires it by its interfaces.
    Event<Object&> Activated;

    // Makes every service that nobody has asked for yet, in the order of their registration.
    void CreateAll();

    bool HasServiceNamed(const std::string& key) const;
    // All registered types, in the order of their registration.
    std::vector<TypeId> RegisteredTypes() const;

protected:
    void* Resolve(TypeId service, const std::string& key) override;
    bool Has(TypeId service, const std::string& key) const override;

private:
    // What a registration makes: the object, and the same as the service that it is registered under.
    struct Made {
        Object* object;  // Null: it belongs to another registration.
        void* service;
    };
    struct ContainerEntry {
        TypeId service;
        std::string key;
        Made (*make)(ServiceManager&);
        TypeId implementation;  // None for aliases.
        void* built = nullptr;
        bool perRequest = false;
    };

    template <class TService, class TImplementation>
    friend struct Offer;
    template <class TService, class TImplementation>
    friend struct OfferAlias;
    static std::vector<ContainerEntry>& Offers();
    void Register(ContainerEntry entry);
    ContainerEntry* Find(TypeId service, const std::string& key);
    void* Build(ContainerEntry& entry);

    template <class TService, class TImplementation>
    static Made Make(ServiceManager& container) {
        TImplementation* made = Construct<TImplementation>(container, std::make_index_sequence<MostParameters>());
        return {made, static_cast<TService*>(made)};
    }
    template <class TService, class TImplementation>
    static Made Delegate(ServiceManager& container) {
        return {nullptr, dynamic_cast<TService*>(container.GetService<TImplementation>())};
    }
    // Tries the longest parameter list first.
    template <class T, size_t... Parameter>
    static T* Construct(ServiceManager& container, std::index_sequence<Parameter...>) {
        constexpr bool Fits = std::is_constructible_v<T, decltype((void)Parameter, std::declval<Dependency>())...>;
        // An abstract class goes on to the compiler, which names the function that it lacks.
        if constexpr (Fits || std::is_abstract_v<T>) {
            return new T(((void)Parameter, Dependency{container})...);
        } else if constexpr (sizeof...(Parameter) > 0) {
            return Construct<T>(container, std::make_index_sequence<sizeof...(Parameter) - 1>());
        } else {
            static_assert(sizeof...(Parameter) > 0, "no public constructor that takes services only");
        }
    }
    static constexpr size_t MostParameters = 12;

    // One service that is being made; they nest.
    class Construction {
    public:
        Construction(ServiceManager& container, TypeId type);
        ~Construction() { container.underConstruction.pop_back(); }
        Construction(const Construction&) = delete;

    private:
        ServiceManager& container;
    };

    std::vector<std::unique_ptr<ContainerEntry>> entries;  // In the order of their first registration.
    std::unordered_map<TypeId, std::vector<ContainerEntry*>> byService;
    std::vector<TypeId> underConstruction;
    std::vector<std::unique_ptr<Object>> lifetimes;  // In the order of construction: the last made goes first.
};

// A manager offers itself in its own source file, as views do:
//
//     static const Offer<ITaskManager, TaskManager> offerTaskManager;
template <class TService, class TImplementation = TService>
struct Offer {
    Offer() {
        ServiceManager::Offers().push_back({TypeId::Of<TService>(), "", ServiceManager::Make<TService, TImplementation>,
                                            TypeId::Of<TImplementation>()});
    }
};
// The same object under another interface: OfferAlias<IUserLevelProvider, IUserManager>.
template <class TService, class TImplementation>
struct OfferAlias {
    OfferAlias() {
        ServiceManager::Offers().push_back(
            {TypeId::Of<TService>(), "", ServiceManager::Delegate<TService, TImplementation>, {}});
    }
};

template <class T>
Dependency::operator T*() const {
    return container.GetService<T>();
}

}  // namespace Verantis::Core
