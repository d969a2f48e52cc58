#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <typeinfo>

namespace Engine {

// A class as a value: what a service is registered under, which window to open. Unlike std::type_info it also names
// classes that are only declared, so callers need not include what they merely talk about.
class TypeId {
public:
    TypeId() = default;  // No class.

    template <class T>
    static TypeId Of() {
        static const TypeId id(NameOf<T>());
        return id;
    }
    // The class that an object really has.
    template <class T>
    static TypeId OfObject(const T& object) {
        return TypeId(typeid(object));
    }
    explicit TypeId(const std::type_info& type);

    const std::string& FullName() const;  // "Verantis::Pavilo::BankWindow"
    std::string Name() const;             // "BankWindow"
    explicit operator bool() const { return name != nullptr; }
    bool operator==(const TypeId&) const = default;

private:
    friend struct std::hash<TypeId>;
    explicit TypeId(std::string_view fullName);

    template <class T>
    static constexpr std::string_view NameOf() {
        constexpr std::string_view Function = __PRETTY_FUNCTION__;  // "… [T = Verantis::Pavilo::BankWindow]"
        constexpr size_t Begin = Function.find("[T = ") + 5;
        return Function.substr(Begin, Function.size() - Begin - 1);
    }

    const std::string* name = nullptr;  // One for each class.
};

}  // namespace Engine

template <>
struct std::hash<Engine::TypeId> {
    size_t operator()(const Engine::TypeId& id) const noexcept { return std::hash<const void*>()(id.name); }
};
