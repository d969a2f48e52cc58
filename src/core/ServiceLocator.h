#pragma once

#include <string>

#include "core/Namespace.h"
#include "engine/base/Object.h"
#include "engine/base/TypeId.h"

namespace Verantis::Core {

// What the rest of the client sees of the container of services.
class IServiceLocator {
public:
    virtual ~IServiceLocator() = default;

    // Null when nothing is registered. Without a key, a registration under a key serves too.
    template <class T>
    T* GetService(const std::string& key = "") {
        return static_cast<T*>(Resolve(TypeId::Of<T>(), key));
    }
    template <class T>
    bool HasService(const std::string& key = "") const {
        return Has(TypeId::Of<T>(), key);
    }

protected:
    virtual void* Resolve(TypeId service, const std::string& key) = 0;
    virtual bool Has(TypeId service, const std::string& key) const = 0;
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

// A service as a member, found when it is used. Where nobody offers it, its use throws MissingObject:
//     Service<ICardManager> cards;      cards->Refresh();      if (cards) …
template <class T>
class Service {
public:
    operator T*() const { return ServiceLocator::Get<T>(); }  // Null where nobody offers it.
    T& operator*() const { return Need(ServiceLocator::Get<T>()); }
    T* operator->() const { return &**this; }
};

}  // namespace Verantis::Core
