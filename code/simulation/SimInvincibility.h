#pragma once

#include "common/code/core/BFBinaryStream.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <utility>
#include <vector>

// Lists the people and units that scripts protect from others. A unit's key includes the levels above it.
class SimInvincibility {
public:
    enum Unit { kCompany, kPlatoon, kFireTeam, kUnitCount };
    static constexpr std::size_t kActorRow = std::size_t(kUnitCount) * kUnitCount; // pairs of object ids
    static constexpr std::size_t GetRow(Unit victim, Unit attacker)
    {
        return std::size_t(victim) * kUnitCount + std::size_t(attacker);
    }
    static constexpr std::uint32_t MakeKey(Unit unit, std::uint32_t company, std::uint32_t platoon,
                                           std::uint32_t fireTeam)
    {
        return company << 24 | (unit >= kPlatoon ? platoon << 16 : 0xFF0000) |
               (unit >= kFireTeam ? fireTeam << 8 : 0xFF00);
    }

    void AddInvincibility(std::size_t row, std::uint32_t victim, std::uint32_t attacker)
    {
        if (!IsInvincible(row, victim, attacker)) {
            mRows.at(row).emplace_back(victim, attacker);
        }
    }
    void RemoveInvincibility(std::size_t row, std::uint32_t victim, std::uint32_t attacker)
    {
        std::erase(mRows.at(row), std::pair(victim, attacker));
    }
    bool IsInvincible(std::size_t row, std::uint32_t victim, std::uint32_t attacker) const
    {
        return std::ranges::count(mRows.at(row), std::pair(victim, attacker)) > 0;
    }

protected:
    SimInvincibility() = default;
    void ClearInvincibility() { mRows = {}; }
    void WriteInvincibility(std::ostream& out) const
    {
        for (const auto& row : mRows) {
            WriteBytes(out, std::uint32_t(row.size()));
            for (const auto& [victim, attacker] : row) {
                WriteBytes(out, victim);
                WriteBytes(out, attacker);
            }
        }
    }
    void ReadInvincibility(std::istream& in) // empty lists keep the current entries
    {
        constexpr std::size_t kPairSize = 8;
        for (auto& row : mRows) {
            const std::uint32_t count = ReadCount(in, kPairSize);
            row.resize(count > 0 ? count : row.size());
            for (std::size_t i = 0; i < count; ++i) {
                ReadBytes(in, row[i].first);
                ReadBytes(in, row[i].second);
            }
        }
    }

private:
    std::array<std::vector<std::pair<std::uint32_t, std::uint32_t>>, kActorRow + 1> mRows;
};
