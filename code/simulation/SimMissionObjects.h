#pragma once

class SetupFileEffectEntry;
class SetupObjectLists;

// What a mission places in the world besides people, on all machines.
class SimMissionObjects {
public:
    static void CreateMissionObjects(const SetupObjectLists& lists);
    static void CreateAdvertisements(const SetupObjectLists& lists);
    static void SendMissionEffectNames(const SetupObjectLists& lists); // so that they are there when needed
    static void ActivateMissionSpecificEffects(const SetupObjectLists& lists);
    static bool StartEffect(const SetupFileEffectEntry& entry); // false when its room does not exist

protected:
    SimMissionObjects() = default;
};
