#include "code/ai/agent/HumanAIAwareness.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/CombatController.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/team/TeamEngageBehavior.h"
#include "code/simulation/human/Alertness.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/human/SimHumanMessages.h"
#include "code/simulation/senses/MentalImage.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"

#include <algorithm>
#include <limits>

namespace {

enum HearingRange { kRelaxed = 1, kWary, kFighting, kGivenUp = 5 };
constexpr float kMemory = 6;

} // namespace

struct HumanAIAwareness::Impression {
    void Note(const Awareness*& nearest, float& least, const Awareness& record, float distance) const
    {
        if (distance < least) {
            nearest = &record;
            least = distance;
        }
    }

    const Awareness *heard = nullptr, *glimpsed = nullptr; // the nearest ones
    float heardDistance = std::numeric_limits<float>::max();
    float glimpsedDistance = std::numeric_limits<float>::max();
    bool hasReacted = false, hasReactedToNoise = false;
};

void HumanAIAwareness::Clear()
{
    mContacts = {};
    mContactCount = 0;
}

Awareness* HumanAIAwareness::FindRecord(std::int32_t source) const
{
    MentalImage* const image = mOwner->mSimHuman ? mOwner->mSimHuman->GetMentalImage() : nullptr;
    return image && source >= 0 ? image->FindEntry(source) : nullptr;
}

// The reaction delay doesn't apply again to records that were handled before.
bool HumanAIAwareness::IsDue(const Awareness& record) const
{
    return record.mIsHandled || BFClockMgr::Get()->GetTime() - record.mNoticeTime > mReactionDelay;
}

template <class Test> Awareness* HumanAIAwareness::FindUnhandled(const Test& test) const
{
    auto& records = mOwner->mSimHuman->GetMentalImage()->GetRecords();
    const auto found = std::ranges::find_if(records, [&](const Awareness& record) {
        return !record.mIsHandled && IsDue(record) && test(record.mDetail);
    });
    return found == records.end() ? nullptr : &*found;
}

Awareness* HumanAIAwareness::FindUnhandledNoise() const
{
    return FindUnhandled([](Awareness::Detail detail) {
        return detail == Awareness::kExplosion || detail == Awareness::kShot ||
               detail == Awareness::kNearMiss;
    });
}

Awareness* HumanAIAwareness::FindUnhandledHumanRecord() const
{
    return FindUnhandled([](Awareness::Detail detail) { return detail == Awareness::kHuman; });
}

Awareness* HumanAIAwareness::FindUnhandledGlanceNoise() const
{
    return FindUnhandled([](Awareness::Detail detail) { return detail == Awareness::kMovedDoor; });
}

// Contacts

void HumanAIAwareness::RefreshContacts()
{
    constexpr float kInterval = 2;
    const float now = BFClockMgr::Get()->GetTime();
    const bool isScoreDue = now > mLastScoreTime + kInterval;
    for (Contact& contact : mContacts) {
        const SimHuman* const source = BFGameObjectMgr::Find<SimHuman>(contact.mSource);
        const bool isEnemy = source && !source->IsDead() && mOwner->IsEnemy(*source);
        if (contact.mSource >= 0 && (now - contact.mTime > kMemory || !isEnemy)) {
            contact = {};
            mContactCount -= mContactCount > 0;
        }
        if (const Awareness* const record = isScoreDue ? FindRecord(contact.mSource) : nullptr) {
            contact.mScore = ThreatScore(record->mPosition, source);
        }
    }
    mLastScoreTime = isScoreDue ? now : mLastScoreTime;
    Sort();
}

void HumanAIAwareness::Sort()
{
    std::ranges::stable_sort(mContacts, {}, [](const Contact& contact) {
        return contact.mSource < 0 ? std::numeric_limits<float>::max() : contact.mScore;
    });
}

float HumanAIAwareness::ThreatScore(const BFVector3& position, const SimHuman* source) const
{
    constexpr float kAhead = 0.866f, kTargeted = 1.2f;
    if (!source) {
        return std::numeric_limits<float>::max();
    }
    float score = BFVector3::DistanceSquared(position, mOwner->mPosition);
    const BFVector3 way = position - mOwner->mPosition;
    const float ahead = BFVector3{way.x, way.y, 0}.GetNormalized().Dot(mOwner->mForward);
    score *= ahead > kAhead ? 0.5f : ahead < 0 ? 2.0f : 1.0f;
    if (const HumanAI* const other = OzeAIMgr::Get()->GetHumanAIForSimHuman(source)) {
        if (const CoverPlace cover = other->GetCoverPoint(); cover && other->IsSettledAtCoverPoint()) {
            score *= cover.mPoint->IsPointInArc(mOwner->mPosition) ? 2.0f : 0.5f;
        }
        score *= other->mCombat->GetTarget() == mOwner->mSimHuman ? 0.5f : 1.0f;
    }
    const bool isMine = mOwner->mCombat->GetTarget() == source; // hysteresis: avoids changing targets often
    return !isMine && mOwner->mFireTeam->IsTargetedByMember(source->GetObjectID()) ? score * kTargeted
                                                                                   : score;
}

// People who have surrendered count only while in sight, with no friend in the line of fire.
bool HumanAIAwareness::AddContact(const Awareness& record, const SimHuman& source)
{
    constexpr float kFriendRadius = 0.5f;
    const HumanAI* const agent = source.GetAgent();
    const bool isHarmless =
        agent && agent->IsHarmless() &&
        (!record.IsSighting() || mOwner->FindFriendInLineOfFire(source.GetTargetPoint(), kFriendRadius));
    if (isHarmless || source.mRole.mActorState == HumanRole::kHeldHostage) {
        return false;
    }
    const std::int32_t id = source.GetObjectID();
    const Contact contact = {id, ThreatScore(record.mPosition, &source), BFClockMgr::Get()->GetTime()};
    auto slot = std::ranges::find(mContacts, id, &Contact::mSource);
    const bool isNew = slot == mContacts.end();
    if (isNew) {
        slot = std::ranges::find(mContacts, -1, &Contact::mSource);
    }
    if (slot == mContacts.end()) { // may replace the least dangerous one
        slot = mContacts.end() - 1;
        if (contact.mScore >= slot->mScore) {
            return false;
        }
    } else if (isNew) {
        ++mContactCount;
    }
    *slot = contact;
    Sort();
    return isNew;
}

Awareness* HumanAIAwareness::GetContact(std::size_t index) const
{
    return index < mContacts.size() ? FindRecord(mContacts[index].mSource) : nullptr;
}

SimHuman* HumanAIAwareness::GetContactSource(std::size_t index) const
{
    return index < mContacts.size() ? BFGameObjectMgr::Find<SimHuman>(mContacts[index].mSource) : nullptr;
}

SimHuman* HumanAIAwareness::GetPrimaryThreat() const
{
    for (const Contact& contact : mContacts) {
        const Awareness* const record = FindRecord(contact.mSource);
        if (record && record->IsSighting()) {
            return BFGameObjectMgr::Find<SimHuman>(contact.mSource);
        }
    }
    return nullptr;
}

bool HumanAIAwareness::HasSeenHumanContact() const
{
    return std::ranges::any_of(mContacts, [this](const Contact& contact) {
        const Awareness* const record = FindRecord(contact.mSource);
        return record && record->mDetail == Awareness::kHuman && record->IsSighting();
    });
}

bool HumanAIAwareness::HasIdentifiedHumanContact() const
{
    return std::ranges::any_of(mContacts, [this](const Contact& contact) {
        const Awareness* const record = FindRecord(contact.mSource);
        return record && record->mDetail == Awareness::kHuman && record->mKind == Awareness::kIdentified;
    });
}

bool HumanAIAwareness::IsSourceSeen(const SimHuman* human) const
{
    const Awareness* const record = human ? FindRecord(human->GetObjectID()) : nullptr;
    return record && record->IsSighting();
}

bool HumanAIAwareness::IsSourceIdentified(const SimHuman* human) const
{
    const Awareness* const record = human ? FindRecord(human->GetObjectID()) : nullptr;
    return record && record->mKind == Awareness::kIdentified;
}

std::uint8_t HumanAIAwareness::GetVisibleParts(const SimHuman& target) const
{
    constexpr std::uint8_t kChest = 0x20;
    const Awareness* const record = FindRecord(target.GetObjectID());
    return !record || record->IsSighting() ? 0 : record->mParts != 0 ? record->mParts : kChest;
}

bool HumanAIAwareness::IsWithinHearing(const SimHuman& source, float distanceSquared, int range) const
{
    constexpr std::array kRanges = {1.0f, 4.0f, 25.0f, 9.0f, 9.0f, 1.0f}; // squared, by HearingRange
    return distanceSquared < kRanges.at(std::size_t(range)) && mOwner->IsInRoom(source.GetRoom());
}

// New records

void HumanAIAwareness::Update()
{
    if (!mOwner->mSimHuman->GetMentalImage()) {
        return;
    }
    RefreshContacts();
    const auto alertness = std::int32_t(mOwner->mSimHuman->mState.mControls.mAlertness);
    if (alertness != mLastAlertness || mReactionDelay < 0) {
        mReactionDelay = 0;
        mLastAlertness = alertness;
    }
    if (alertness > 0) {
        constexpr std::array kRanges = {kRelaxed, kWary, kFighting, kFighting, kGivenUp}; // starts at level 1
        ConsiderPeople(kRanges[std::min<std::size_t>(std::size_t(alertness) - 1, kRanges.size() - 1)]);
    }
    if (Awareness* const noise = FindUnhandledNoise()) {
        ConsiderNoise(*noise);
        noise->mIsHandled = true;
    } else {
        ConsiderLeftovers();
    }
    ReportCorpses();
}

void HumanAIAwareness::ConsiderPeople(int range)
{
    Impression impression;
    for (Awareness& record : mOwner->mSimHuman->GetMentalImage()->GetRecords()) {
        if (!IsDue(record)) {
            continue;
        }
        if (record.mDetail == Awareness::kThrownThing && range != kRelaxed && !record.mIsHandled) {
            mOwner->mFireTeam->ReportGrenade(*mOwner, record.mObject);
            record.mIsHandled = true;
        }
        SimHuman* const subject =
            record.mDetail == Awareness::kHuman ? BFGameObjectMgr::Find<SimHuman>(record.mObject) : nullptr;
        if (!subject || subject->IsDead() || !mOwner->IsEnemy(*subject)) {
            continue;
        }
        if (range <= kWary) {
            ConsiderWarily(record, *subject, range, impression);
        } else {
            ConsiderFighting(record, *subject, range, impression);
        }
        record.mIsHandled = true;
    }
    ConsiderCorpses(range);
    if (impression.hasReactedToNoise) {
        mOwner->GlanceAt(impression.heard->mPosition, true);
    } else if (!impression.hasReacted && impression.heard) {
        const SimHuman* const subject = BFGameObjectMgr::Find<SimHuman>(impression.heard->mObject);
        mOwner->mFireTeam->ReportSuspiciousPoint(
            *mOwner, range == kRelaxed && subject ? subject->GetTargetPoint() : impression.heard->mPosition);
    }
    if (impression.glimpsed) {
        mOwner->GlanceAt(impression.glimpsed->mPosition, true);
    }
}

void HumanAIAwareness::ConsiderWarily(Awareness& record, SimHuman& subject, int range, Impression& impression)
{
    FireTeamAI& team = *mOwner->mFireTeam;
    const float distance = BFVector3::DistanceSquared(record.mPosition, mOwner->mPosition);
    if (record.mKind == Awareness::kHeard) {
        if (IsWithinHearing(subject, distance, range)) {
            record.mConfidence = Awareness::kCertain;
            team.ReportContact(*mOwner, subject.GetObjectID(), record);
            mOwner->SetAlertness(Alertness::kCombat);
            impression.hasReacted = impression.hasReactedToNoise = true;
        }
        impression.Note(impression.heard, impression.heardDistance, record, distance);
    } else if (record.mKind == Awareness::kReported) {
        if (range == kRelaxed) {
            mOwner->SetAlertness(Alertness::kWary);
        }
        impression.Note(impression.glimpsed, impression.glimpsedDistance, record,
                        BFVector3::DistanceSquared(subject.GetPosition(), mOwner->mPosition));
    } else if (record.IsSighting()) {
        team.ReportContact(*mOwner, subject.GetObjectID(), record);
        const bool isCertain = record.mConfidence == Awareness::kCertain || !team.mInvestigateEnabled;
        if (isCertain || range == kRelaxed) {
            mOwner->SetAlertness(isCertain ? Alertness::kCombat : Alertness::kWary);
        }
        impression.hasReacted = true;
    }
}

void HumanAIAwareness::ConsiderFighting(Awareness& record, SimHuman& subject, int range,
                                        Impression& impression)
{
    FireTeamAI& team = *mOwner->mFireTeam;
    const float distance = BFVector3::DistanceSquared(record.mPosition, mOwner->mPosition);
    if (record.mKind == Awareness::kHeard) {
        if (IsWithinHearing(subject, distance, range)) {
            record.mConfidence = Awareness::kCertain;
            team.ReportContact(*mOwner, subject.GetObjectID(), record);
            impression.hasReacted = impression.hasReactedToNoise = true;
        }
        impression.Note(impression.heard, impression.heardDistance, record, distance);
    } else if (BFClockMgr::Get()->GetTime() - record.mTime < kMemory) {
        record.mConfidence = team.mAILed ? record.mConfidence : Awareness::kCertain;
        AddContact(record, subject);
        if (record.IsSighting()) {
            team.ReportContact(*mOwner, subject.GetObjectID(), record);
        } else if (record.mKind == Awareness::kReported && range == kFighting) {
            impression.Note(impression.glimpsed, impression.glimpsedDistance, record,
                            BFVector3::DistanceSquared(subject.GetPosition(), mOwner->mPosition));
        }
        impression.hasReacted = true;
    }
}

void HumanAIAwareness::ConsiderCorpses(int range)
{
    const int corpses = CountNewCorpses();
    if (corpses == 0) {
        return;
    }
    FireTeamAI& team = *mOwner->mFireTeam;
    if (range <= kWary) {
        mOwner->SetAlertness(Alertness::kCombat);
    }
    if (team.mAILed) {
        mOwner->RaiseSuppressionByShots(corpses);
    }
    if (team.mAILed && !mOwner->Is(ActorSide::Hostage) && team.mUpdateCount > FireTeamAI::kFirstUpdates &&
        team.mEngagementMode != FireTeamAI::kCarryOn && team.mBehaviors.IsEmpty()) {
        team.mBehaviors.PushFront(MakeBehavior<TeamEngageBehavior>());
    }
}

int HumanAIAwareness::CountNewCorpses()
{
    int count = 0;
    for (Awareness& record : mOwner->mSimHuman->GetMentalImage()->GetRecords()) {
        const SimHuman* const subject = BFGameObjectMgr::Find<SimHuman>(record.mObject);
        if (subject && subject->IsDead() && record.IsSighting() && !record.mIsHandled) {
            if (!mOwner->mFireTeam->IsCorpseKnown(record.mObject)) {
                mOwner->mFireTeam->AddCorpseReport(*mOwner, record.mObject);
                ++count;
            }
            record.mIsHandled = true;
        }
    }
    return count;
}

void HumanAIAwareness::ReportCorpses()
{
    for (Awareness& record : mOwner->mSimHuman->GetMentalImage()->GetRecords()) {
        if (record.mDetail == Awareness::kBody && record.mObject >= 0 && !record.mIsHandled) {
            mOwner->mFireTeam->AddCorpseReport(*mOwner, record.mObject);
            record.mIsHandled = true;
        }
    }
}

void HumanAIAwareness::ConsiderNoise(Awareness& noise)
{
    constexpr float kClose = 20;
    SimHuman* const cause = BFGameObjectMgr::Find<SimHuman>(noise.mCause);
    if (!cause || !cause->IsInWorld()) {
        return;
    }
    FireTeamAI& team = *mOwner->mFireTeam;
    mOwner->RelaxAlertness();
    const HumanAI* const agent = OzeAIMgr::Get()->GetHumanAIForSimHuman(cause);
    const bool isHostile =
        mOwner->IsEnemy(*cause) &&
        (!cause->IsAIEnabled() || (agent && agent->mCombat->GetTarget() == mOwner->mSimHuman));
    const bool isClose = noise.mDetail == Awareness::kNearMiss ||
                         (noise.mRoom == mOwner->mRoom &&
                          BFVector3::DistanceSquared(noise.mPosition, mOwner->mPosition) < kClose * kClose);
    const bool isHostage = mOwner->Is(ActorSide::Hostage);
    if (isHostile && isClose && !isHostage) {
        team.ReportAttack(*mOwner, noise.mCause, false);
        mOwner->RaiseSuppressionByShot();
    } else if (noise.mDetail == Awareness::kExplosion && !(isHostile && isClose)) {
        team.SetInvestigationPoint(noise);
    } else {
        team.ReportNoise(*mOwner, noise);
        mOwner->RaiseSuppressionSmall();
    }
    if (!cause->IsAIEnabled() || !IsSourceSeen(cause)) {
        mOwner->GlanceAt(cause->GetTargetPoint(), true);
    }
}

void HumanAIAwareness::ConsiderLeftovers()
{
    if (Awareness* const door = FindUnhandledGlanceNoise()) {
        if (const OzeSimController* const cause = BFGameObjectMgr::Find<OzeSimController>(door->mCause)) {
            mOwner->GlanceAt(cause->GetTargetPoint(), true);
        }
        door->mIsHandled = true;
        return;
    }
    Awareness* const record = mOwner->mFireTeam->mAILed ? nullptr : FindUnhandledHumanRecord();
    const SimHuman* const cause = record ? BFGameObjectMgr::Find<SimHuman>(record->mCause) : nullptr;
    if (!cause) {
        return;
    }
    if (mOwner->IsEnemy(*cause) && !cause->IsDead()) {
        record->mConfidence = Awareness::kCertain;
        mOwner->GlanceAt(cause->GetTargetPoint(), true);
        mOwner->mFireTeam->ReportContact(*mOwner, record->mCause, *record);
    }
    record->mIsHandled = true;
}
