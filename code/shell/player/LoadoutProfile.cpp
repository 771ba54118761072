#include "code/shell/player/LoadoutProfile.h"

#include "code/data/ItemData.h"
#include "code/main/OzeStateMgr.h"
#include "code/shell/player/DefaultLoadouts.h"
#include "code/shell/player/OwnPlayer.h"
#include "code/shell/player/PlayerFiles.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFText.h"

#include <sstream>

namespace {

constexpr std::uint32_t kVersion = 2;

struct ClassName {
    std::uint32_t playerClass;
    const char* name;
};
constexpr ClassName kFileNames[] = {
    {0, "noclass"}, {clsAssault, "assault"}, {clsSniper, "sniper"}, {clsRecon, "recon"}, {clsDemo, "demo"}};

const OzeGameInfo& GetGame()
{
    return OzeStateMgr::Get()->GetGameInfo();
}

int GetOwnTeam() // also for those who wait to join the only team
{
    return GetGame().HasOneTeam() ? int(OzeGameInfo::kCorvale) : GetGame().GetTeamOfSlot(GetOwnSlot());
}

BFString GetOwnDefaultName()
{
    return LoadoutProfile::ClassDefaultName(GetOwnTeam(), GetGame().mAllowClasses,
                                            GetOwnDetails().mPlayerClass);
}

void TakeThings(const std::array<Loadout::Slot, 4>& things)
{
    GetOwnDetails().mLoadout.mSlots = things;
    SubmitOwnLoadout();
}

bool IsOfCorvale()
{
    return GetOwnTeam() == OzeGameInfo::kCorvale;
}

} // namespace

bool LoadoutProfile::Read(const BFString& name, LoadoutProfile& profile)
{
    std::istringstream in(PlayerFiles::Loadouts().Load(name));
    ReadBytes<std::uint32_t>(in); // the version; there is only one
    ReadBytes(in, profile.mTeam);
    ReadBytes(in, profile.mClass);
    ReadBytes(in, profile.mGameType);
    profile.mLoadout.ReadBin(in);
    ReadBytes(in, profile.mIsForMatches);
    return in && Validate(profile.mLoadout);
}

bool LoadoutProfile::Write(const BFString& name, const Loadout& loadout, std::int32_t team,
                           std::int32_t playerClass)
{
    std::ostringstream out;
    WriteBytes(out, kVersion);
    WriteBytes(out, team);
    WriteBytes(out, playerClass);
    WriteBytes(out, GetGame().mGameType);
    loadout.WriteBin(out);
    WriteBytes(out, std::uint8_t(OzeStateMgr::Get()->IsMultiplayer()));
    return PlayerFiles::Loadouts().Save(name, out.view());
}

bool LoadoutProfile::Delete(const BFString& name)
{
    return PlayerFiles::Loadouts().Delete(name);
}

bool LoadoutProfile::Validate(const Loadout& loadout)
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    const std::uint8_t player = state.IsMultiplayer() ? GetOwnSlot() : kNoPlayerSlot;
    for (std::size_t place = 0; place < loadout.mSlots.size(); ++place) {
        if (loadout.mSlots[place].kind != 0 && !state.MayCarry(loadout.mSlots[place], place, player)) {
            return false;
        }
    }
    return true;
}

BFString LoadoutProfile::ClassDefaultName(std::int32_t team, bool hasClasses, std::uint32_t playerClass)
{
    const char* const side = team == OzeGameInfo::kCorvale       ? "corvale_"
                             : team == OzeGameInfo::kMercenaries ? "mercenary_"
                                                                 : nullptr;
    const auto found = std::ranges::find(kFileNames, hasClasses ? playerClass : 0, &ClassName::playerClass);
    const ClassName& row = found == std::end(kFileNames) ? kFileNames[0] : *found;
    return side ? BFString(std::string(side) + row.name) : BFString();
}

bool LoadoutProfile::IsReservedName(const BFString& name)
{
    for (const std::int32_t team : {OzeGameInfo::kCorvale, OzeGameInfo::kMercenaries}) {
        for (const ClassName& row : kFileNames) {
            if (EqualsAnyCase(name, ClassDefaultName(team, true, row.playerClass))) {
                return true;
            }
        }
    }
    return false;
}

bool LoadoutProfile::SaveClassDefault()
{
    const BFString name = GetOwnDefaultName();
    const OzePlayerDetails& player = GetOwnDetails();
    return !name.IsEmpty() && Write(name, player.mLoadout, GetOwnTeam(), std::int32_t(player.mPlayerClass));
}

bool LoadoutProfile::LoadClassDefault()
{
    LoadoutProfile profile;
    const BFString name = GetOwnDefaultName();
    if (name.IsEmpty() || !PlayerFiles::Loadouts().Exists(name) || !Read(name, profile) ||
        profile.mClass != std::int32_t(GetOwnDetails().mPlayerClass) || profile.mTeam != GetOwnTeam()) {
        return false;
    }
    GetOwnDetails().mLoadout = profile.mLoadout;
    SubmitOwnLoadout();
    return true;
}

void LoadoutProfile::ApplyClassBuiltIn()
{
    TakeThings(GetDefaultLoadout(IsOfCorvale(), GetOwnDetails().mPlayerClass));
}

void LoadoutProfile::ApplyBuiltIn()
{
    TakeThings(GetDefaultLoadout(IsOfCorvale(), 0));
}

void LoadoutProfile::LoadClassEquipment()
{
    if (!LoadClassDefault()) {
        GetGame().mAllowClasses ? ApplyClassBuiltIn() : ApplyBuiltIn();
    }
}
