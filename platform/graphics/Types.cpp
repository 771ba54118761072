#include "platform/graphics/Types.h"

#include <algorithm>

namespace gfx {

Format FormatFromCode(std::uint32_t code)
{
    return code == 28 ? Format::A8 : code == 75 ? Format::D24S8 : Format::P4;
}

const char* ResultName(Result result)
{
    switch (result) {
    case Result::Ok:
        return "Ok";
    case Result::StillDrawing:
        return "StillDrawing";
    case Result::Lost:
        return "Lost";
    case Result::OutOfVideoMemory:
        return "OutOfVideoMemory";
    default:
        return "Failed";
    }
}

const Constant* Shader::Find(std::string_view name) const
{
    const auto found = std::ranges::find(code.constants, name, &Constant::name);
    return found == code.constants.end() ? nullptr : &*found;
}

} // namespace gfx
