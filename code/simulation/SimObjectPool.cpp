#include "code/simulation/SimObjectPool.h"

#include <algorithm>

static bool IsFree(const SimObjectPool::Person& person)
{
    return !person.agent->mFireTeam;
}

std::size_t SimObjectPool::CountFree() const
{
    return std::size_t(std::ranges::count_if(mPeople, IsFree));
}

const SimObjectPool::Person* SimObjectPool::TakeFree()
{
    for (std::size_t i = 0; i < mPeople.size(); ++i) {
        const Person& person = mPeople[(mNext + i) % mPeople.size()];
        if (IsFree(person)) {
            mNext = (mNext + i + 1) % mPeople.size();
            return &person;
        }
    }
    return nullptr;
}
