#pragma once

#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/HumanAI.h"

// For tests that play a mission: keeps fights from interfering.
inline void BlindEverybody()
{
    OzeAIMgr::Get()->VisitTeams([](const FireTeamAI& team) {
        for (const BFRef<HumanAI>& member : team.GetMembers()) {
            member->SetAwarenessEnabled(false);
        }
    });
}
