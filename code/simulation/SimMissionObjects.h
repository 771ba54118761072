#pragma once

class SetupFileEffectEntry;
class SetupObjectLists;

// Creates everything that a mission places in the world except people, on all machines.
class SimMissionObjects {
public:
    static void CreateMissionObjects(const SetupObjectLists& lists);
    static void CreateAdvertisements(const SetupObjectLists& lists);
    static void SendMissionEffectNames(const SetupObjectLists& lists); // preloads the effects
    static void ActivateMissionSpecificEffects(const SetupObjectLists& lists);
    static bool StartEffect(const SetupFileEffectEntry& entry); // false if its room does not exist

protected:
    SimMissionObjects() = default;
};
