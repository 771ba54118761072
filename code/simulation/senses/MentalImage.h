#pragma once

#include "code/simulation/senses/Awareness.h"
#include "common/code/core/BFPooledObject.h"

#include <list>
#include <memory_resource>

class OzeSimController;
class SimHuman;

// What a person knows about others, newest first. The senses write it and the agent reads it. Records keep
// their addresses while others come and go. People who are dead or outside the world sense nothing.
class MentalImage : public BFPooledObject<MentalImage> {
public:
    static constexpr BFPoolSettings kPool = {"Simulation", "MentalImage", 4, 32};
    static constexpr int kBodyPoints = 6;

    explicit MentalImage(const SimHuman& owner);

    std::pmr::list<Awareness>& GetRecords() { return mRecords; }
    const std::pmr::list<Awareness>& GetRecords() const { return mRecords; }
    Awareness* FindEntry(std::int32_t object); // null if unknown
    bool IsInList(Awareness::List list, const Awareness& record) const { return record.IsIn(list); }

    void SeeObject(const OzeSimController& object); // notices the object by hearing, not by sight
    // Sees one of the six points of a body. `isCertain`: the point is close or clearly visible.
    void SeeObjectPoint(const OzeSimController& object, const BFVector3& point, bool isCertain, int bodyPoint,
                        Awareness::Kind kind);
    void NoticeBody(const OzeSimController& body, const BFVector3& point, bool isCertain, int bodyPoint);
    void AddEvent(const OzeSimController& cause, const BFVector3& point, Awareness::Detail detail,
                  float loudness);
    void AddSoundStimulus(const OzeSimController& cause, const BFVector3& point) // explosions only
    {
        AddEvent(cause, point, Awareness::kExplosion, kLoudest);
    }
    void AddNearMiss(const OzeSimController& shooter, const BFVector3& muzzle)
    {
        AddEvent(shooter, muzzle, Awareness::kNearMiss, kLoudest);
    }
    void AddReport(const Awareness& report); // shared by a teammate
    void LoseSight(const OzeSimController& object);
    void LoseSightOfPoint(const OzeSimController& object, int bodyPoint);

    void PurgeMarked(Awareness::List list); // removes handled records from the list
    void ExpireEvents();                    // forgets old noises
    void ForgetObject(std::int32_t object);
    void Clear() { mRecords.clear(); }

    static inline std::int32_t sNextNoise = -1; // ID of the next noise; kept in saved games

private:
    static constexpr float kLoudest = 100;

    bool CanSense(const OzeSimController& object) const;
    Awareness& GetEntry(const OzeSimController& object); // creates one if needed
    Awareness& Add(std::int32_t object, std::int32_t cause);
    void Sense(Awareness& record, const BFVector3& point, Awareness::Kind kind, Awareness::Detail detail,
               int confidence);

    const SimHuman& mOwner;
    std::pmr::list<Awareness> mRecords;
};
