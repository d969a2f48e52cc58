/*
 * Turns the type names of the compiler into readable ones, whole or without scopes.
 */
#include "engine/base/TypeName.h"

#include <cxxabi.h>

#include <cstdlib>
#include <memory>

namespace Engine {

std::string Demangle(const char* mangled) {
    int status = 0;
    const std::unique_ptr<char, decltype(&std::free)> name(abi::__cxa_demangle(mangled, nullptr, nullptr, &status),
                                                           &std::free);
    // A name that can't be demangled comes back unchanged.
    return status == 0 ? name.get() : mangled;
}

std::string FullTypeName(const std::type_info& type) { return Demangle(type.name()); }

std::string PlainTypeName(const std::string& fullName) {
    // Searches back from the first '<', so scopes in template arguments don't count:
    // a::List<b::Item> gives List<b::Item>.
    const auto scope = fullName.rfind("::", fullName.find('<'));
    return scope == std::string::npos ? fullName : fullName.substr(scope + 2);
}

std::string TypeName(const std::type_info& type) { return PlainTypeName(FullTypeName(type)); }

}  // namespace Engine
