#pragma once

#include "code/simulation/DamageInfo.h"
#include "common/code/core/BFRef.h"

class BFGameMessage;

// Damage to one object, sent to all machines as kMsgDamage.
struct DamageEvent {
    bool ReadFromMessage(const BFGameMessage& message);
    BFRef<BFGameMessage> CreateMessage() const;

    std::int32_t mTarget = -1;
    DamageInfo mInfo;
};
