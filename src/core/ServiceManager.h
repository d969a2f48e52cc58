#pragma once

#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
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
    operator T*() const;  // NOLINT(google-explicit-constructor)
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
class ServiceManager : public Engine::Object, public IServiceLocator {
public:
    explicit ServiceManager(IServiceLocatorConfig* config = nullptr);
    ~ServiceManager() override;

    template <class TService, class TImplementation = TService>
    void RegisterSingleton(const std::string& key = "") {
        Register<TService>(key, [built = std::shared_ptr<TImplementation>()](ServiceManager& container) mutable {
            if (!built) container.Build(built);
            return static_cast<TService*>(built.get());
        });
    }
    template <class TService, class TImplementation>
    void RegisterAlias(const std::string& key = "") {
        Register<TService>(key, [](ServiceManager& container) -> TService* {
            return dynamic_cast<TService*>(container.template GetService<TImplementation>());
        });
    }
    // The caller keeps the object alive.
    template <class TService>
    void RegisterInstance(TService* implementation, const std::string& key = "") {
        Register<TService>(key, [implementation](ServiceManager&) { return implementation; });
    }

    // Every object that the container makes, before it is handed out: whoever listens wires it by its interfaces.
    Engine::Event<Engine::Object&> Activated;

    bool HasServiceNamed(const std::string& key) const;
    // All registered types, in the order of their registration.
    std::vector<Engine::TypeId> RegisteredTypes() const;

protected:
    void* Resolve(Engine::TypeId service, const std::string& key) override;
    bool Has(Engine::TypeId service, const std::string& key) const override;

private:
    struct ContainerEntry {
        Engine::TypeId service;
        std::string key;
        std::function<void*(ServiceManager&)> factory;
    };

    template <class TService, class Factory>
    void Register(const std::string& key, Factory factory) {
        RegisterHandler(Engine::TypeId::Of<TService>(), key,
                        [factory](ServiceManager& container) mutable -> void* { return factory(container); });
    }
    void RegisterHandler(Engine::TypeId service, const std::string& key, std::function<void*(ServiceManager&)> factory);
    ContainerEntry* Find(Engine::TypeId service, const std::string& key);

    template <class T>
    void Build(std::shared_ptr<T>& built) {
        const Construction guard(*this, Engine::TypeId::Of<T>());
        built = Construct<T>(std::make_index_sequence<MostParameters>());
        lifetimes.push_back(built);
        Activated(*built);
    }
    // Tries the longest parameter list first.
    template <class T, size_t... Parameter>
    std::shared_ptr<T> Construct(std::index_sequence<Parameter...>) {
        if constexpr (std::is_constructible_v<T, decltype((void)Parameter, std::declval<Dependency>())...>) {
            return std::shared_ptr<T>(new T(((void)Parameter, Dependency{*this})...));
        } else {
            static_assert(sizeof...(Parameter) > 0, "no public constructor that takes services only");
            return Construct<T>(std::make_index_sequence<sizeof...(Parameter) - 1>());
        }
    }
    static constexpr size_t MostParameters = 12;

    // One service that is being made; they nest.
    class Construction {
    public:
        Construction(ServiceManager& container, Engine::TypeId type);
        ~Construction() { container.underConstruction.pop_back(); }
        Construction(const Construction&) = delete;

    private:
        ServiceManager& container;
    };

    std::vector<std::unique_ptr<ContainerEntry>> entries;  // In the order of their first registration.
    std::unordered_map<Engine::TypeId, std::vector<ContainerEntry*>> byService;
    std::vector<Engine::TypeId> underConstruction;
    std::vector<std::shared_ptr<void>> lifetimes;  // In the order of construction: the last made goes first.
};

template <class T>
Dependency::operator T*() const {
    return container.GetService<T>();
}

}  // namespace Verantis::Core
