#pragma once

#include "code/simulation/senses/Awareness.h"
#include "common/code/core/BFPooledObject.h"

#include <list>
#include <memory_resource>

class OzeSimController;
class SimHuman;

// What one person knows of others, the latest first. The senses fill it, the agent reads it. Records stay
// where they are while others come and go. Who is dead or out of the world senses nothing.
class MentalImage : public BFPooledObject<MentalImage> {
public:
    static constexpr BFPoolSettings kPool = {"Simulation", "MentalImage", 4, 32};
    static constexpr int kBodyPoints = 6;

    explicit MentalImage(const SimHuman& owner);

    std::pmr::list<Awareness>& GetRecords() { return mRecords; }
    const std::pmr::list<Awareness>& GetRecords() const { return mRecords; }
    Awareness* FindEntry(std::int32_t object); // null when it knows nothing of it
    bool IsInList(Awareness::List list, const Awareness& record) const { return record.IsIn(list); }

    void SeeObject(const OzeSimController& object); // as a whole, without knowing what it is: it is heard
    // One of the six points of its body. Certain: close, or well seen.
    void SeeObjectPoint(const OzeSimController& object, const BFVector3& point, bool isCertain, int bodyPoint,
                        Awareness::Kind kind);
    void NoticeBody(const OzeSimController& body, const BFVector3& point, bool isCertain, int bodyPoint);
    void AddEvent(const OzeSimController& cause, const BFVector3& point, Awareness::Detail detail,
                  float loudness);
    void AddSoundStimulus(const OzeSimController& cause, const BFVector3& point) // an explosion
    {
        AddEvent(cause, point, Awareness::kExplosion, kLoudest);
    }
    void AddNearMiss(const OzeSimController& shooter, const BFVector3& muzzle)
    {
        AddEvent(shooter, muzzle, Awareness::kNearMiss, kLoudest);
    }
    void AddReport(const Awareness& report); // of a mate
    void LoseSight(const OzeSimController& object);
    void LoseSightOfPoint(const OzeSimController& object, int bodyPoint);

    void PurgeMarked(Awareness::List list); // of what the agent has dealt with
    void ExpireEvents();                    // noises of which one thinks no more
    void ForgetObject(std::int32_t object);
    void Clear() { mRecords.clear(); }

    static inline std::int32_t sNextNoise = -1; // the number of the next one; saved games keep it

private:
    static constexpr float kLoudest = 100;

    bool CanSense(const OzeSimController& object) const;
    Awareness& GetEntry(const OzeSimController& object); // a new one when there is none
    Awareness& Add(std::int32_t object, std::int32_t cause);
    void Sense(Awareness& record, const BFVector3& point, Awareness::Kind kind, Awareness::Detail detail,
               int confidence);

    const SimHuman& mOwner;
    std::pmr::list<Awareness> mRecords;
};
