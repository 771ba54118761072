#include "code/main/FireTeam.h"

#include <algorithm>

FireTeamMember* FireTeam::GetMember(std::uint32_t index)
{
    return index < mMembers.size() ? &mMembers[index] : nullptr;
}

void FireTeam::SetMember(std::uint32_t index, std::int32_t objectID)
{
    constexpr FireTeamMember kExpected = {-1, true, false}; // expected members count as in action
    if (index >= mMembers.size()) {
        mMembers.resize(index + 1, kExpected);
    }
    mMembers[index] = {objectID, true, false};
}

FireTeamMember* FireTeam::FindMember(std::int32_t objectID)
{
    const auto member = std::ranges::find(mMembers, objectID, &FireTeamMember::objectID);
    return member == mMembers.end() ? nullptr : &*member;
}

void FireTeam::RemoveMember(std::int32_t objectID)
{
    if (const FireTeamMember* const member = FindMember(objectID)) {
        mMembers.erase(mMembers.begin() + (member - mMembers.data()));
        mMembers.emplace_back();
    }
}

void FireTeam::ClearMembers(std::uint32_t count)
{
    constexpr std::uint32_t kMost = 0xFFFF;
    mMembers.assign(std::min(count, kMost), {});
}

bool FireTeam::SetMemberMarked(std::uint32_t index, std::int32_t objectID, bool isMarked)
{
    FireTeamMember* const member = GetMember(index);
    const bool changes = member && member->objectID == objectID && member->isMarked != isMarked;
    if (changes) {
        member->isMarked = isMarked;
    }
    return changes;
}

std::uint32_t FireTeam::CountEmptyMembers() const
{
    return std::uint32_t(std::ranges::count(mMembers, -1, &FireTeamMember::objectID));
}

std::uint32_t FireTeam::FirstEmptyMember() const
{
    return std::uint32_t(std::ranges::find(mMembers, -1, &FireTeamMember::objectID) - mMembers.begin());
}
