#pragma once

#include "code/data/AICombatModelFile.h"
#include "common/code/core/BFRef.h"

#include <vector>

struct FireTeamMember {
    std::int32_t objectID = -1;
    bool isMarked = false; // still in action
    bool isDone = false;   // has surrendered
};

// A group of people who fight together, stored as object ids, and how well they aim.
class FireTeam {
public:
    explicit FireTeam(const BFString& name) : mName(name) {}

    const std::vector<FireTeamMember>& GetMembers() const { return mMembers; }
    FireTeamMember* GetMember(std::uint32_t index);             // null beyond the end
    FireTeamMember* FindMember(std::int32_t objectID);          // null if not a member
    void SetMember(std::uint32_t index, std::int32_t objectID); // grows the team if needed
    void RemoveMember(std::int32_t objectID); // later members move up; the size stays the same
    void ClearMembers(std::uint32_t count);   // leaves this many empty places
    bool SetMemberMarked(std::uint32_t index, std::int32_t objectID, bool isMarked); // false: unchanged

    std::uint32_t CountEmptyMembers() const;
    std::uint32_t FirstEmptyMember() const; // the member count if none is empty

    BFString mName;
    BFRef<AICombatModelFile> mCombatModel; // may be null

private:
    std::vector<FireTeamMember> mMembers;
};
