#pragma once

#include "code/data/AICombatModelFile.h"
#include "common/code/core/BFRef.h"

#include <vector>

struct FireTeamMember {
    std::int32_t objectID = -1;
    bool isMarked = false; // in action
    bool isDone = false;   // gave up
};

// The people who fight together, as ids of game objects, and how well they aim.
class FireTeam {
public:
    explicit FireTeam(const BFString& name) : mName(name) {}

    const std::vector<FireTeamMember>& GetMembers() const { return mMembers; }
    FireTeamMember* GetMember(std::uint32_t index);             // null beyond the end
    FireTeamMember* FindMember(std::int32_t objectID);          // null when he is not in it
    void SetMember(std::uint32_t index, std::int32_t objectID); // adds places up to that one
    void RemoveMember(std::int32_t objectID);                   // the others move up, the place stays
    void ClearMembers(std::uint32_t count);                     // so many empty places
    bool SetMemberMarked(std::uint32_t index, std::int32_t objectID, bool isMarked); // false: as it was

    std::uint32_t CountEmptyMembers() const;
    std::uint32_t FirstEmptyMember() const; // the count when there is none

    BFString mName;
    BFRef<AICombatModelFile> mCombatModel; // may be null

private:
    std::vector<FireTeamMember> mMembers;
};
