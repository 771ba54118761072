#include "code/shell/LcdApplet.h"

#include "code/main/FireTeam.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/simulation/SimQueries.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/ui/BFStrMgr.h"
#include "platform/os/Clock.h"

namespace {

using Statistics = PlayerStatistics;

constexpr int kWidth = 160, kHeight = 43;
constexpr std::uint32_t kName = TextId(103, 203), kKills = TextId(103, 161), kDeaths = TextId(103, 163),
                        kScore = TextId(103, 164), kAccuracy = TextId(103, 277), kShots = TextId(103, 280),
                        kHits = TextId(103, 281);

BFString Count(const Statistics& statistics, Statistics::Counter counter)
{
    return std::to_string(statistics.mCounters[counter]);
}

} // namespace

LcdApplet::LcdApplet(Opener open, const BFString& folder)
    : mDisplay(open("keyboard", "Corvale Tor: Brimwall", kWidth, kHeight))
{
    if (!mDisplay) {
        return;
    }
    const int line = mDisplay->AddBar(kWidth, 2); // below the header
    mDisplay->SetOrigin(line, 0, 7);
    mDisplay->SetFill(line, 1);
    mLogo = mDisplay->AddBitmap((folder + "q7logo.ico").GetText(), kWidth, kHeight);
    mHeader = AddRow(0, true);
    for (std::size_t row = 0; row < kRows; ++row) {
        mTable[row] = AddRow(int(10 + 8 * (row % kShownRows)), false);
    }
}

LcdApplet::Texts LcdApplet::AddRow(int y, bool isHeader)
{
    constexpr std::array kLeft = {0, 60, 85, 110, 135, kWidth};
    constexpr int kGap = 2; // after a scrolling name
    Texts texts = {};
    for (std::size_t column = 0; column < kColumns; ++column) {
        const bool scrolls = column == 0 && !isHeader;
        texts[column] = mDisplay->AddText(scrolls, kLeft[column + 1] - kLeft[column] - (scrolls ? kGap : 0));
        mDisplay->SetOrigin(texts[column], kLeft[column], y);
    }
    return texts;
}

void LcdApplet::Update()
{
    if (!mDisplay) {
        return;
    }
    const BFGameStateMgr& state = *BFGameStateMgr::Get();
    if (mDisplay->IsConnected()) {
        if (state.IsGameType3()) { // in the menus
            mFirstRow = 0;
            mDisplay->Show(mLogo, true);
            for (const int text : mHeader) {
                mDisplay->Show(text, false);
            }
            ShowRows(0);
        } else if (state.IsGameType7() || state.IsGameType9()) {
            state.IsMultiplayer() ? ShowMatch() : ShowSquad();
        }
    }
    mDisplay->Update(GetTickMs());
}

void LcdApplet::ShowHeader(std::array<std::uint32_t, 3> lastWords)
{
    mDisplay->Show(mLogo, false);
    const std::array words = {kName, kKills, lastWords[0], lastWords[1], lastWords[2]};
    for (std::size_t column = 0; column < kColumns; ++column) {
        mDisplay->Show(mHeader[column], true);
        mDisplay->SetText(mHeader[column], BFStrMgr::Get()->GetString(words[column]).GetText());
    }
}

void LcdApplet::ShowMatch()
{
    for (int button = 0; button < KeyboardDisplay::kButtons; ++button) {
        if (mDisplay->WasPressed(button)) {
            mFirstRow = std::size_t(button) * kShownRows;
            break;
        }
    }
    ShowHeader({kDeaths, kScore, kAccuracy});
    const OzeStateMgr& state = *OzeStateMgr::Get();
    std::size_t row = 0;
    for (std::uint8_t player = 0; player < kPlayerSlotCount && row < kRows; ++player) {
        const int team = state.GetGameInfo().GetTeamOfSlot(player);
        if (!state.IsValidPlayerSlot(player) ||
            (team != OzeGameInfo::kCorvale && team != OzeGameInfo::kMercenaries)) {
            continue;
        }
        const OzePlayerDetails& details = state.GetPlayer(player).mDetails;
        const Statistics& statistics = details.mStatistics;
        const BFString marks = BFString(details.mIsOut ? "-" : "") + (player == GetOwnSlot() ? "*" : "");
        SetRow(row++, {marks + details.mDisplayName, Count(statistics, Statistics::kKills),
                       Count(statistics, Statistics::kDeaths), std::to_string(statistics.GetScore()),
                       std::to_string(statistics.GetHitPercentage())});
    }
    ShowRows(row);
}

void LcdApplet::ShowSquad()
{
    ShowHeader({kAccuracy, kHits, kShots});
    const FireTeam* const squad = OzeRulesMgr::Get()->GetSideFireTeam(OzeRulesMgr::kPlayersSide);
    std::size_t row = 0;
    for (const FireTeamMember& member : squad ? squad->GetMembers() : std::vector<FireTeamMember>()) {
        const SimHuman* const human = SimQueries::GetSimHumanFromID(member.objectID);
        if (human && row < kRows) {
            const Statistics& statistics = human->GetStatistics();
            SetRow(row, {BFString(human->IsDead() ? "-" : "") + human->GetDisplayName(),
                         Count(statistics, Statistics::kKills), std::to_string(statistics.GetHitPercentage()),
                         Count(statistics, Statistics::kHits), Count(statistics, Statistics::kShots)});
        }
        ++row;
    }
    ShowRows(row);
}

void LcdApplet::SetRow(std::size_t row, const Row& texts)
{
    for (std::size_t column = 0; column < kColumns; ++column) {
        mDisplay->SetText(mTable[row][column], texts[column].GetText());
    }
}

void LcdApplet::ShowRows(std::size_t count)
{
    for (std::size_t row = 0; row < kRows; ++row) {
        for (const int text : mTable[row]) {
            mDisplay->Show(text, row < count && row >= mFirstRow && row < mFirstRow + kShownRows);
        }
    }
}
