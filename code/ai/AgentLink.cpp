/*
 * Turns an agent into its human's id and back, giving null when no manager exists.
 */
#include "code/ai/AgentLink.h"

#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/HumanAI.h"

AgentLink::AgentLink(const HumanAI* agent) : mHumanId(agent ? agent->mSimHumanId : kNobody) {}

HumanAI* AgentLink::Get() const
{
    return IsSet() && OzeAIMgr::Get() ? OzeAIMgr::Get()->FindAgent(mHumanId) : nullptr;
}
