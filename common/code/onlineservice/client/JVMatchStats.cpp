#include "common/code/onlineservice/client/JVMatchStats.h"

#include <bit>

void JVMatchStats::SetField(std::string_view player, std::uint32_t index, std::int32_t value)
{
    constexpr std::size_t kLongestName = 15;
    mRows[std::string(player.substr(0, kLongestName))][index] = value;
}

JVMessageTree JVMatchStats::Serialize() const
{
    JVMessageTree tree = JVList(mMatch, 0);
    for (const auto& [name, fields] : mRows) {
        std::uint32_t mask = 0;
        JVMessageTree values;
        for (const auto& [index, value] : fields) {
            mask |= 1U << index % 32;
            values.AddNumber(value);
        }
        tree.AddList(JVList(name, fields.rbegin()->first, std::popcount(mask), mask, values));
    }
    return tree;
}
