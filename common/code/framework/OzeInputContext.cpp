/*
 * Turns a context switch into a message posted to this machine's handlers.
 */
#include "common/code/framework/OzeInputContext.h"

#include "common/code/framework/OzeMessageMgr.h"

void SendLocalNotification(std::int8_t context, std::uint8_t player)
{
    PostToLocalSlot(kMsgSetInputContext, context, player);
}
