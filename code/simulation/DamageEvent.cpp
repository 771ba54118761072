#include "code/simulation/DamageEvent.h"

#include "common/code/framework/BFGameMessage.h"

bool DamageEvent::ReadFromMessage(const BFGameMessage& message)
{
    return message.Read(mTarget, mInfo.mSource, mInfo.mOrigin, mInfo.mDirection, mInfo.mAmount, mInfo.mForce,
                        mInfo.mPoint, mInfo.mNormal, mInfo.mPart, mInfo.mKind);
}

BFRef<BFGameMessage> DamageEvent::CreateMessage() const
{
    return BFGameMessage::Create(kMsgDamage, mTarget, mInfo.mSource, mInfo.mOrigin, mInfo.mDirection,
                                 mInfo.mAmount, mInfo.mForce, mInfo.mPoint, mInfo.mNormal, mInfo.mPart,
                                 mInfo.mKind);
}
