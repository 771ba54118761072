#pragma once

#include "code/main/Platoon.h"

// One side's people, or a part of them.
class Company {
public:
    Company(const BFString& name, bool isAllied) : mName(name), mIsAllied(isAllied) {}

    const std::vector<Platoon>& GetPlatoons() const { return mPlatoons; }
    std::vector<Platoon>& GetPlatoons() { return mPlatoons; }
    Platoon* GetPlatoon(std::uint32_t index)
    {
        return index < mPlatoons.size() ? &mPlatoons[index] : nullptr;
    }
    bool AddPlatoon(std::uint32_t index, const BFString& name); // only the next one

    BFString mName;
    bool mIsAllied; // with the player

private:
    std::vector<Platoon> mPlatoons;
};
