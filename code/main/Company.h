#pragma once

#include "code/main/Platoon.h"

// Platoons that fight on the same side.
class Company {
public:
    Company(const BFString& name, bool isAllied) : mName(name), mIsAllied(isAllied) {}

    const std::vector<Platoon>& GetPlatoons() const { return mPlatoons; }
    std::vector<Platoon>& GetPlatoons() { return mPlatoons; }
    Platoon* GetPlatoon(std::uint32_t index)
    {
        return index < mPlatoons.size() ? &mPlatoons[index] : nullptr;
    }
    bool AddPlatoon(std::uint32_t index, const BFString& name); // index must be the next free one

    BFString mName;
    bool mIsAllied; // fights on the player's side

private:
    std::vector<Platoon> mPlatoons;
};
