#pragma once

#include <string>

#include "engine/base/TypeId.h"

namespace Verantis::Core {

// What the rest of the client sees of the container of services.
class IServiceLocator {
public:
    virtual ~IServiceLocator() = default;

    // Null when nothing is registered. Without a key, a registration under a key serves too.
    template <class T>
    T* GetService(const std::string& key = "") {
        return static_cast<T*>(Resolve(Engine::TypeId::Of<T>(), key));
    }
    template <class T>
    bool HasService(const std::string& key = "") const {
        return Has(Engine::TypeId::Of<T>(), key);
    }

protected:
    virtual void* Resolve(Engine::TypeId service, const std::string& key) = 0;
    virtual bool Has(Engine::TypeId service, const std::string& key) const = 0;
};

// The one container of the process, for code that has no constructor to receive services: views, modules of entities.
class ServiceLocator {
public:
    static IServiceLocator* Instance();
    static void Publish(IServiceLocator* locator);  // Null ends it; a second container is refused.

    template <class T>
    static T* Get() {
        IServiceLocator* locator = Instance();
        return locator ? locator->GetService<T>() : nullptr;
    }
};

}  // namespace Verantis::Core
