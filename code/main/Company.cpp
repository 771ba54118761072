#include "code/main/Company.h"

#include "common/code/core/BFErrorRecord.h"

bool Company::AddPlatoon(std::uint32_t index, const BFString& name)
{
    if (index != mPlatoons.size()) {
        BFErrorRecord("Company::AddPlatoon")
            << "Adding a Platoon at invalid spot index. Valid index = " << mPlatoons.size()
            << ", Requested index = " << index;
        return false;
    }
    mPlatoons.emplace_back(name);
    return true;
}
