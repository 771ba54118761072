#pragma once

class BFGameMessage;
class OzeSimController;
class SimHuman;

// Maintains the memories of all people: noises last a moment, objects until they leave the world.
class PerceptionManager {
public:
    PerceptionManager() = default;
    ~PerceptionManager();
    PerceptionManager(const PerceptionManager&) = delete;
    PerceptionManager& operator=(const PerceptionManager&) = delete;

    void RegisterMessageHandlers();
    void Update();
    void Clear();
    bool TestBodyNotice(SimHuman& observer, const OzeSimController& body); // true if the observer finds it

private:
    void ForgetObject(const BFGameMessage& message);
};
