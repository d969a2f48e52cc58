#include "engine/base/TypeName.h"

#include <cxxabi.h>

#include <cstdlib>
#include <memory>

namespace Engine {

std::string Demangle(const char* mangled) {
    int status = 0;
    const std::unique_ptr<char, decltype(&std::free)> name(abi::__cxa_demangle(mangled, nullptr, nullptr, &status),
                                                           &std::free);
    return status == 0 ? name.get() : mangled;
}

std::string FullTypeName(const std::type_info& type) { return Demangle(type.name()); }

std::string TypeName(const std::type_info& type) {
    std::string name = FullTypeName(type);
    const auto arguments = name.find('<');
    const auto scope = name.rfind("::", arguments);
    return scope == std::string::npos ? name : name.substr(scope + 2);
}

}  // namespace Engine
