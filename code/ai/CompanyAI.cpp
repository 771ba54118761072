#include "code/ai/CompanyAI.h"

PlatoonAI* CompanyAI::AddPlatoon(std::uint32_t company, std::uint32_t platoon, const BFString& name)
{
    if (platoon != mPlatoons.size()) {
        return nullptr;
    }
    mPlatoons.push_back(BFRef<PlatoonAI>::Take(new PlatoonAI(name)));
    mPlatoons.back()->mCompanyIndex = std::int32_t(company);
    return mPlatoons.back().Get();
}

PlatoonAI* CompanyAI::GetPlatoon(std::uint32_t platoon) const
{
    return platoon < mPlatoons.size() ? mPlatoons[platoon].Get() : nullptr;
}

void CompanyAI::Update()
{
    for (const BFRef<PlatoonAI>& platoon : mPlatoons) {
        platoon->Update();
    }
}
