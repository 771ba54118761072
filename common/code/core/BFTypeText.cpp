#include "common/code/core/BFTypeText.h"

#include <cstdlib>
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
    const bool isClass = name.starts_with("BF") || name.starts_with("Oze") || name.starts_with("Sim");
    return isClass ? "class " + name : name;
}
