#include "code/main/StatisticsSnapshot.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/framework/BFGameRulesMgr.h"

void StatisticsSnapshot::ReadBin(std::istream& in)
{
    const auto count = ReadBytes<std::uint8_t>(in);
    if (count > kPlayerSlotCount) {
        in.setstate(std::ios::failbit);
        return;
    }
    mEntries.assign(count, {});
    for (Entry& entry : mEntries) {
        ReadBytes(in, entry.slot);
        entry.statistics.ReadBin(in);
        ReadBytes(in, entry.playerClass);
    }
    for (TeamTotals& team : mTeams) {
        ReadBytes(in, team.score);
        ReadBytes(in, team.kills);
    }
}

void StatisticsSnapshot::WriteBin(std::ostream& out) const
{
    WriteBytes(out, std::uint8_t(mEntries.size()));
    for (const Entry& entry : mEntries) {
        WriteBytes(out, entry.slot);
        entry.statistics.WriteBin(out);
        WriteBytes(out, entry.playerClass);
    }
    for (const TeamTotals& team : mTeams) {
        WriteBytes(out, team.score);
        WriteBytes(out, team.kills);
    }
}
