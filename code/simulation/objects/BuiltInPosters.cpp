#include "code/simulation/objects/BuiltInPosters.h"

#include "common/code/core/BFRandom.h"

#include <algorithm>
#include <array>
#include <map>
#include <string>
#include <utility>
#include <vector>

namespace {

struct Kind {
    std::array<std::string_view, 3> textures; // used by posters with this shape
    int firstSlot, lastSlot;
};
constexpr Kind kKinds[] = {
    {{"mass_poster_horz_a", "mass_poster_horz_b", "mass_poster_horz_c"}, 0, 2},
    {{"obj_mass_vert_b", "obj_mass_vert_b2", "obj_mass_vert_b3"}, 3, 6},
};
constexpr std::array<const char*, 7> kFiles = {"poster_horz_1.jpg", "poster_horz_2.jpg", nullptr,
                                               "poster_vert_1.jpg", "poster_vert_2.jpg", "poster_vert_3.jpg",
                                               "poster_vert_4.jpg"};
constexpr std::size_t kMostTextures = 8;

std::array<bool, kFiles.size()> sIsUsed{};
std::vector<std::string> sReplaced; // textures with a built-in picture

// The last choice for each texture. Reset keeps it for a game that is loaded next.
std::map<std::string, const char*, std::less<>> sShown;

} // namespace

const char* BuiltInPosters::Choose(std::string_view texture, bool isLoaded)
{
    if (const auto shown = sShown.find(texture); isLoaded && shown != sShown.end()) {
        return shown->second;
    }
    const auto kind = std::ranges::find_if(kKinds, [texture](const Kind& each) {
        return std::ranges::any_of(
            each.textures, [texture](std::string_view name) { return texture.find(name) != texture.npos; });
    });
    if (kind == std::end(kKinds)) {
        return nullptr;
    }
    const auto slot = std::size_t(BFRandom::GetShared().GetIntInRange(kind->firstSlot, kind->lastSlot));
    const bool isFree = !std::exchange(sIsUsed[slot], true) && sReplaced.size() < kMostTextures;
    if (std::ranges::count(sReplaced, texture) > 0) {
        return nullptr;
    }
    const char* const file = isFree ? kFiles[slot] : nullptr;
    if (file) {
        sReplaced.emplace_back(texture);
    }
    return sShown[std::string(texture)] = file;
}

void BuiltInPosters::Reset()
{
    sIsUsed.fill(false);
    sReplaced.clear();
}
