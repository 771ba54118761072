#include "code/simulation/senses/MentalImage.h"

#include "code/main/OzeRulesMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/SimProjectile.h"
#include "common/code/framework/BFClockMgr.h"

#include <algorithm>

namespace {

constexpr float kNoiseTime = 2; // seconds until a noise is forgotten

// Never destroyed, as images may live until the process exits.
std::pmr::memory_resource* GetRecordPool()
{
    static auto* pool = new std::pmr::unsynchronized_pool_resource;
    return pool;
}

Awareness::Detail GetDetail(const OzeSimController& object)
{
    return object.GetClassID() == SimHuman::kClassID        ? Awareness::kHuman
           : object.GetClassID() == SimProjectile::kClassID ? Awareness::kThrownThing
                                                            : Awareness::kThing;
}

} // namespace

MentalImage::MentalImage(const SimHuman& owner) : mOwner(owner), mRecords(GetRecordPool()) {}

Awareness* MentalImage::FindEntry(std::int32_t object)
{
    const auto found = std::ranges::find(mRecords, object, &Awareness::mObject);
    return found == mRecords.end() ? nullptr : &*found;
}

bool MentalImage::CanSense(const OzeSimController& object) const
{
    if (!mOwner.IsInWorld() || mOwner.IsDead()) {
        return false;
    }
    const OzeRulesMgr* const rules = OzeRulesMgr::Get();
    return !rules ||
           !(rules->TestSwitch(OzeRulesMgr::kBlindAI) ||
             (!object.IsNotPlayerControlled() && rules->TestSwitch(OzeRulesMgr::kUnnoticedPlayers)));
}

Awareness& MentalImage::Add(std::int32_t object, std::int32_t cause)
{
    Awareness& record = mRecords.emplace_front();
    record.mObject = object;
    record.mCause = cause;
    record.mNoticeTime = BFClockMgr::Get()->GetTime();
    return record;
}

Awareness& MentalImage::GetEntry(const OzeSimController& object)
{
    Awareness* const known = FindEntry(object.GetObjectID());
    return known ? *known : Add(object.GetObjectID(), object.GetObjectID());
}

void MentalImage::Sense(Awareness& record, const BFVector3& point, Awareness::Kind kind,
                        Awareness::Detail detail, int confidence)
{
    const float now = BFClockMgr::Get()->GetTime();
    const bool isSighting = kind >= Awareness::kSeen;
    if (isSighting && (!record.IsSighting() || record.mDetail != detail)) { // a death since then is news, too
        record.mNoticeTime = now;
        record.mIsHandled = false;
    }
    record.mPosition = point;
    record.mTime = now;
    record.mKind = kind;
    record.mDetail = detail;
    record.mConfidence = std::max(record.mConfidence, std::uint8_t(confidence));
}

void MentalImage::SeeObject(const OzeSimController& object)
{
    if (CanSense(object)) {
        Awareness& record = GetEntry(object);
        Sense(record, object.GetPosition(), Awareness::kHeard, GetDetail(object), 1);
        record.mParts |= 1;
        record.mLists |= Awareness::kInSight;
    }
}

void MentalImage::SeeObjectPoint(const OzeSimController& object, const BFVector3& point, bool isCertain,
                                 int bodyPoint, Awareness::Kind kind)
{
    if (CanSense(object)) {
        Awareness& record = GetEntry(object);
        Sense(record, point, kind, GetDetail(object), isCertain ? 2 : 1);
        record.mParts |= std::uint8_t(1 << bodyPoint % kBodyPoints);
        record.mLists |= kind == Awareness::kIdentified ? Awareness::kInSight | Awareness::kInFullSight
                                                        : Awareness::kInSight;
    }
}

void MentalImage::NoticeBody(const OzeSimController& body, const BFVector3& point, bool isCertain,
                             int bodyPoint)
{
    if (CanSense(body)) {
        Awareness& record = GetEntry(body);
        Sense(record, point, Awareness::kSeen, Awareness::kBody, isCertain ? 2 : 1);
        record.mParts |= std::uint8_t(1 << bodyPoint % kBodyPoints);
        record.mLists |= Awareness::kInSight;
    }
}

void MentalImage::AddEvent(const OzeSimController& cause, const BFVector3& point, Awareness::Detail detail,
                           float loudness)
{
    if (!CanSense(cause) || !cause.HasFlag(OzeSimController::kNoticeable)) {
        return;
    }
    Awareness& record = Add(sNextNoise--, cause.GetObjectID());
    Sense(record, point, Awareness::kHeard, detail, 1);
    record.mRoom = cause.GetRoom();
    record.mLoudness = loudness;
    record.mLists = Awareness::kNoises;
}

void MentalImage::AddReport(const Awareness& report)
{
    Awareness* record = FindEntry(report.mObject);
    if (record && (record->mKind > Awareness::kHeard || record->mTime > report.mTime)) {
        return;
    }
    record = record ? record : &Add(report.mObject, report.mCause);
    Sense(*record, report.mPosition, Awareness::kReported, report.mDetail, report.mConfidence);
    record->mNoticeTime = record->mTime;
    record->mIsHandled = false;
    record->mRoom = report.mRoom;
    record->mLoudness = report.mLoudness;
}

void MentalImage::LoseSight(const OzeSimController& object)
{
    Awareness* const record = FindEntry(object.GetObjectID());
    if (record && record->mKind > Awareness::kRemembered) {
        record->mKind = Awareness::kRemembered; // keeps the last known place and time
        record->mParts = 0;
        record->mLists &= std::uint8_t(~Awareness::kInSight);
    }
}

void MentalImage::LoseSightOfPoint(const OzeSimController& object, int bodyPoint)
{
    Awareness* const record = FindEntry(object.GetObjectID());
    if (record) {
        record->mParts &= std::uint8_t(~(1 << bodyPoint % kBodyPoints));
        if (record->mParts == 0) {
            LoseSight(object);
        }
    }
}

void MentalImage::PurgeMarked(Awareness::List list)
{
    for (Awareness& record : mRecords) {
        record.mLists &= std::uint8_t(record.mIsHandled ? ~list : ~0);
    }
}

void MentalImage::ExpireEvents()
{
    const float latest = BFClockMgr::Get()->GetTime() - kNoiseTime;
    std::erase_if(mRecords,
                  [latest](const Awareness& each) { return each.IsNoise() && each.mTime <= latest; });
}

void MentalImage::ForgetObject(std::int32_t object)
{
    std::erase_if(mRecords, [object](const Awareness& each) { return each.mObject == object; });
}
