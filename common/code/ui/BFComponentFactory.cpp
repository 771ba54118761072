#include "common/code/ui/BFComponentFactory.h"

#include "common/code/ui/BFScreen.h"

#include <array>

namespace {

constexpr BFComponentKind kKinds[] = {
    {0, &BFNewComponent<BFComponent>},
    {1, &BFNewComponent<BFContainer>},
    {2, &BFNewComponent<BFScreen>},
};

using Creators = std::array<BFRef<BFComponent> (*)(), 131>;

Creators& GetCreators()
{
    static Creators creators = [] {
        Creators made{};
        for (const auto& [number, create] : kKinds) {
            made[number] = create;
        }
        return made;
    }();
    return creators;
}

} // namespace

void BFAddComponentKinds(std::span<const BFComponentKind> kinds)
{
    for (const auto& [number, create] : kinds) {
        GetCreators()[number] = create;
    }
}

BFRef<BFComponent> BFCreateComponent(std::uint8_t kind)
{
    const Creators& creators = GetCreators();
    return kind < creators.size() && creators[kind] ? creators[kind]() : BFRef<BFComponent>();
}
