#pragma once

#include <string>
#include <typeinfo>

namespace Engine {

std::string Demangle(const char* mangled);               // "Verantis::Pavilo::BankWindow"
std::string FullTypeName(const std::type_info& type);    // the same
std::string PlainTypeName(const std::string& fullName);  // Without the scopes; template arguments stay
std::string TypeName(const std::type_info& type);        // "BankWindow"; template arguments stay

template <class T>
std::string TypeName() {
    return TypeName(typeid(T));
}
// The name of what an object really is, not of the class it is held by.
template <class T>
std::string TypeNameOf(const T& object) {
    return TypeName(typeid(object));
}

}  // namespace Engine
