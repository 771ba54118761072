// Writes and reads the running game, for saved games and replays. Each manager writes its own part.
#include "code/ai/OzeAIMgr.h"
#include "code/data/MissionFile.h"
#include "code/effects/OzeEffectsMgr.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeGameMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/script/OzeScriptMgr.h"
#include "code/shell/ShellRoot.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "code/sound/MissionSounds.h"
#include "common/code/core/BFBinaryExchange.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/scene/map/BFMapScene.h"
#include "common/code/sound/SndMgr.h"
#include "common/code/ui/BFScreenFader.h"

#include <sstream>

namespace {

std::array<BFRunnable*, 5> GetSavedManagers()
{
    return {BFClockMgr::Get(), OzeSimulationMgr::Get(), OzeAIMgr::Get(), OzeRulesMgr::Get(),
            OzeScriptMgr::Get()};
}

BFScreenFader* FindFader() // null without an interface
{
    ShellRoot* const root = ShellRoot::Get();
    return root ? dynamic_cast<BFScreenFader*>(root->GetChild(ShellRoot::kFader)) : nullptr;
}

// Temporary effects on people: deafness, flashes and gas.
void ExchangeHarm(BFBinaryExchange& stream)
{
    constexpr std::uint32_t kSmallestHarm = 29;
    SndMgr::Get()->ExchangeDeafness(stream);
    OzeEffectsMgr::Get()->ExchangeFlashes(stream);
    std::vector<std::int32_t> poisoned;
    for (const BFRef<OzeSimController>& object : OzeSimulationMgr::Get()->GetSimObjects()) {
        if (const auto* const human = dynamic_cast<SimHuman*>(object.Get());
            human && human->mHarm.mGasTime > 0) {
            poisoned.push_back(human->GetObjectID());
        }
    }
    poisoned.resize(stream.Count(poisoned.size(), kSmallestHarm));
    for (std::int32_t& id : poisoned) {
        stream(id);
        SimHuman* const human = SimQueries::GetSimHumanFromID(id);
        HumanHarm nobodys;
        HumanHarm& harm = human ? human->mHarm : nobodys;
        stream(harm.mGas, harm.mGasSource, harm.mGasInnerRadius, harm.mGasOuterRadius, harm.mGasTime);
    }
}

// Marks an optional block with further state, such as that of lamps and sounds. Saved games of older versions
// lack it: there the next byte, which belongs to the caller, is 0.
constexpr char kHasChanges = 1;

void WriteChanges(std::ostream& out)
{
    std::ostringstream changes;
    OzeDataMgr::Get()->GetActiveMission().mLists.WriteZoneStates(changes);
    for (const auto& switcher : BFMapScene::Get()->mSwitchers) {
        switcher->WriteState(changes);
    }
    OzeSimulationMgr::Get()->GetSounds().GetPlaced().WriteBin(changes);
    SndMgr::Get()->WriteBin(changes);
    if (const BFScreenFader* const fader = FindFader()) {
        fader->WriteState(changes);
    }
    BFBinaryExchange stream(changes);
    OzeSimulationMgr::Get()->GetSounds().Exchange(stream);
    ExchangeHarm(stream);
    OzeEffectsMgr::Get()->ExchangeFires(stream);
    WriteBytes(out, kHasChanges);
    WriteBytes(out, std::uint32_t(changes.view().size()));
    out << changes.view();
}

void ReadChanges(std::istream& in)
{
    if (in.peek() != kHasChanges) {
        return;
    }
    in.ignore();
    std::string bytes(ReadCount(in, 1), '\0');
    in.read(bytes.data(), std::streamsize(bytes.size()));
    std::istringstream changes(std::move(bytes));
    OzeDataMgr::Get()->GetActiveMission().mLists.ReadZoneStates(changes);
    for (const auto& switcher : BFMapScene::Get()->mSwitchers) {
        switcher->ReadState(changes);
    }
    OzeSimulationMgr::Get()->GetSounds().GetPlaced().ReadBin(changes);
    SndMgr::Get()->ReadBin(changes);
    if (BFScreenFader* const fader = FindFader(); fader && CountBytesLeft(changes) > 0) {
        fader->ReadState(changes);
    }
    BFBinaryExchange stream(changes);
    if (CountBytesLeft(changes) > 0) {
        OzeSimulationMgr::Get()->GetSounds().Exchange(stream);
    }
    if (CountBytesLeft(changes) > 0) {
        ExchangeHarm(stream);
    }
    if (CountBytesLeft(changes) > 0) {
        OzeEffectsMgr::Get()->ExchangeFires(stream);
    }
    if (!changes) {
        in.setstate(std::ios::failbit);
    }
}

} // namespace

void OzeGameMgr::WriteBin(std::ostream& out) const
{
    if (!BFMapScene::Get()) { // no mission runs
        out.setstate(std::ios::failbit);
        return;
    }
    for (const BFRunnable* const manager : GetSavedManagers()) {
        manager->WriteBin(out);
    }
    OzeEffectsMgr::Get()->WriteBin(out);
    WriteChanges(out);
}

void OzeGameMgr::ReadBin(std::istream& in)
{
    for (BFRunnable* const manager : GetSavedManagers()) {
        if (in) {
            manager->ReadBin(in);
        }
    }
    if (!in) {
        return;
    }
    if (!OzeStateMgr::Get()->GetJournalInputStream()) { // a replay contains both players
        OzeSimulationMgr::Get()->AddSecondPlayer();
    }
    SendMessageToTeamMask1(kPlayersTeam, kMsgMissionBuilt, OzeSimulationMgr::Get()->GetHumanCount(),
                           OzeRulesMgr::Get()->DetermineInitialObservee());
    OzeEffectsMgr::Get()->ReadBin(in); // restores objects that the message has created
    OzeSimulationMgr::LoadMissionSoundBanks(OzeDataMgr::Get()->GetActiveMission());
    ReadChanges(in);
}
