#include "common/code/core/BFTypeText.h"

#include <cctype>
#include <cstdlib>
#include <cstring>
#include <cxxabi.h>
#include <memory>

std::string BFTypeText(const std::type_info& type)
{
    int status = 0;
    const std::unique_ptr<char, decltype(&std::free)> text(
        abi::__cxa_demangle(type.name(), nullptr, nullptr, &status), &std::free);
    if (status != 0) {
        return type.name();
    }
    std::string name = text.get();
    if (name.ends_with('*')) {
        name.insert(name.size() - 1, " ");
    }
    const char* const kind = type.name() + std::strspn(type.name(), "PK"); // skips pointers and "const"
    return std::islower(std::uint8_t(*kind)) ? name : "class " + name;     // lower case marks built-in types
}
