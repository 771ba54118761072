#include "code/main/Platoon.h"

#include "common/code/core/BFErrorRecord.h"

bool Platoon::AddFireTeam(std::uint32_t index, const BFString& name)
{
    if (index != mFireTeams.size()) {
        BFErrorRecord("Platoon::AddFireTeam")
            << "Adding a FireTeam at invalid spot index. Valid index = " << mFireTeams.size()
            << ", Requested index = " << index;
        return false;
    }
    mFireTeams.emplace_back(name);
    return true;
}
