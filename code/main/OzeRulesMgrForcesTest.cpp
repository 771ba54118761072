/*
 * Tests the unit tree from the outside: messages are posted to the local slot as the game would do
 * it, and the query methods or the error log then show the effect. Each test has its own
 * TestGameData and so begins without units. The second test is one long sequence in which each
 * step builds on the members left by the step before.
 */
#include "code/main/Company.h"
#include "code/main/TestGameData.h"
#include "code/simulation/FireTeamPosition.h"
#include "common/code/framework/OzeMessageMgr.h"

#include <gmock/gmock.h>

namespace {

using testing::AllOf, testing::HasSubstr;

// Sends one of the messages that carry a FireTeamPosition. The platoon is fixed at 1, which is why
// the tests look in 0:1:0. The last parameter is the mark; handlers that read only the place
// ignore it.
void SetMember(std::int32_t id, std::uint32_t member, std::uint16_t message = kMsgSetTeamMember)
{
    const auto place = BFRef<FireTeamPosition>::Take(new FireTeamPosition);
    place->mObjectID = id;
    place->mPlatoon = 1;
    place->mMember = member;
    PostToLocalSlot(message, place, true);
}

TEST(OzeRulesMgrForces, UnitsMustBeAddedInOrder)
{
    TestGameData data;
    OzeRulesMgr& rules = data.rules;
    PostToLocalSlot(kMsgAddCompany, "Squad", 0u, true, -1);
    PostToLocalSlot(kMsgAddCompany, "Guards", 1u, false, -1);
    for (const std::uint32_t platoon : {1u, 0u, 1u}) { // the first one is too early
        PostToLocalSlot(kMsgAddPlatoon, "P", 0u, platoon, -1);
    }
    // There are only companies 0 and 1, so this one is refused.
    PostToLocalSlot(kMsgAddPlatoon, "P", 2u, 0u, -1);
    EXPECT_THAT(data.log.Take(), AllOf(HasSubstr("Valid index = 0, Requested index = 1"),
                                       HasSubstr("Platoon has an illegal company index.")));
    EXPECT_EQ(rules.GetPlatoonCount(0), 2u);
    EXPECT_EQ(rules.GetPlatoonCount(2), 0u);
    EXPECT_EQ(rules.FindFlaggedCompany(), 0);
    EXPECT_EQ(rules.FindUnflaggedCompany(), 1);
}

TEST(OzeRulesMgrForces, MembersKeepTheirPlacesUntilOneLeaves)
{
    TestGameData data;
    data.Start();
    OzeRulesMgr& rules = data.rules;
    PostToLocalSlot(kMsgAddCompany, "Squad", 0u, true, -1);
    PostToLocalSlot(kMsgAddPlatoon, "P", 0u, 0u, -1);
    PostToLocalSlot(kMsgAddPlatoon, "P", 0u, 1u, -1);
    PostToLocalSlot(kMsgAddFireTeam, "T", 0u, 1u, 0u, "default.acm");
    // This reference is good only until the reset at the end, which removes the companies.
    FireTeam& team = *rules.GetFireTeam(0, 1, 0);
    EXPECT_TRUE(team.mCombatModel);
    const auto getIds = [&rules] {
        std::vector<std::int32_t> ids;
        // Asks for one place more than the test fills, to see that an index past the end gives -1.
        for (std::uint32_t i = 0; i < 4; ++i) {
            ids.push_back(rules.GetTeamMember(0, 1, 0, i));
        }
        return ids;
    };
    using Ids = std::vector<std::int32_t>;

    SetMember(12, 2);
    EXPECT_EQ(getIds(), (Ids{-1, -1, 12, -1}));
    EXPECT_EQ(rules.CountMarkedMembers(), 3); // expected members count, too
    SetMember(10, 0);
    SetMember(11, 1);
    SetMember(9, 0, kMsgRemoveTeamMember); // another member already has this place
    EXPECT_EQ(getIds(), (Ids{10, 11, 12, -1}));
    // Here 10 really is at home, so 11 and 12 move up from places 1 and 2 to 0 and 1.
    SetMember(10, 0, kMsgRemoveTeamMember);
    EXPECT_EQ(getIds(), (Ids{11, 12, -1, -1}));
    EXPECT_EQ(team.FirstEmptyMember(), 2u);
    SetMember(11, 1, kMsgClearMemberMarks); // the sender need not know the current place
    EXPECT_FALSE(rules.IsMemberMarked(0, 1, 0, 0));
    // Only 12 still has its mark.
    EXPECT_EQ(rules.CountCompanyMembers(0), 1);
    EXPECT_TRUE(rules.IsMemberMarked(7, 0, 0, 0)); // members of unknown units count as marked

    PostToLocalSlot(kMsgSetTeamPosition, std::uint8_t(1), 0u, 1u, 0u);
    EXPECT_EQ(rules.GetSideFireTeam(1), &team);
    PostToLocalSlot(kMsgSetFireTeamSize, 0u, 1u, 0u, 5u);
    EXPECT_EQ(team.CountEmptyMembers(), 5u);
    PostToLocalSlot(kMsgResetMission, false, false);
    EXPECT_EQ(rules.GetCompanyCount(), 0u);
    // The reset must also leave the side without a fire team.
    EXPECT_FALSE(rules.GetSideFireTeam(1));
}

} // namespace
