/*
 * Keeps the one set of game constants in an optional that is empty until Create fills it, so
 * Create must run before Get.
 */
#include "common/code/framework/OzeGameConstants.h"

#include <cassert>
#include <optional>

namespace {

std::optional<OzeGameConstants> sConstants;

} // namespace

void OzeGameConstants::Create(const BFString& gameName)
{
    sConstants.emplace(gameName);
}

OzeGameConstants& OzeGameConstants::Get()
{
    assert(sConstants);
    return *sConstants;
}

void OzeGameConstants::SetAlternateMovementSpeed(bool isAlternate)
{
    mWalkRate = isAlternate ? 1.6f : 1;
    mRunRate = isAlternate ? 0.85f : 1;
}
