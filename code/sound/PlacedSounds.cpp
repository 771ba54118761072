#include "code/sound/PlacedSounds.h"

#include "code/data/MissionFile.h"
#include "code/data/SoundEntries.h"
#include "code/main/OzeDataMgr.h"
#include "code/simulation/OzeSimController.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFRandom.h"
#include "common/code/core/FiniteNumbers.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/sound/ResidentSndEmitter.h"
#include "common/code/sound/SndMgr.h"
#include "common/code/sound/StreamSndEmitter.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

constexpr std::int32_t kLine = 1; // an entry's mType

void ReportMissing(const char* method, unsigned line, const BFString& what, const char* purpose)
{
    if (const SndMgr* const sounds = SndMgr::Get(); sounds && sounds->IsUp()) { // a dedicated server has none
        BFErrorRecord(method, line) << "couldn't find emitter: " << what << purpose;
    }
}

SndEmitterRef MakeEmitter(std::int32_t event)
{
    ResidentSndEmitter* const emitter = SndMgr::Get()->GetResidentSndEmitterFromPool();
    emitter->SetSoundEvent(event);
    emitter->SetFlags(SndEmitter::kIn3D, true);
    return SndEmitterRef(emitter);
}

SndEmitterRef MakeEmitter(const BFString& stream)
{
    StreamSndEmitter* const emitter = SndMgr::Get()->GetStreamSndEmitterFromPool();
    emitter->SetStream(stream);
    return SndEmitterRef(emitter);
}

bool IsFlat(const SoundEvent* stream) // heard from all directions
{
    const SoundBank* const bank = stream ? stream->mBank : nullptr;
    return bank && bank->mName.Contains("ambience") && !bank->mName.Contains("mono");
}

} // namespace

PlacedSounds::PlacedSounds()
{
    using P = PlacedSounds;
    static constexpr BFHandlerRow<P> kRows[] = {
        {kMsgPlaySoundEmitter, &P::HandlePlaySoundEmitter},
        {kMsgStopSoundEmitter, &P::HandleStopSoundEmitter},
        {kMsgLinkEmitterToObject, &P::HandleLinkSoundToObject},
        {kMsgPlayStreamEmitter, &P::HandlePlayStreamEmitter},
        {kMsgStopStreamEmitter, &P::HandleStopStreamEmitter},
    };
    RegisterHandlers(*this, kRows);
}

PlacedSounds::~PlacedSounds()
{
    OzeMessageMgr::Get()->UnregisterObject(this);
}

void PlacedSounds::Clear()
{
    mSounds.clear();
    mLines.clear();
    mSaved.clear();
}

bool PlacedSounds::Sound::IsHelicopter() const
{
    const SoundEvent* const event = mEmitter ? mEmitter->GetEvent() : nullptr;
    return event && event->mName.Contains("heli");
}

void PlacedSounds::Sound::PlayAfterPause()
{
    if (const SoundEvent* const event = mEmitter ? mEmitter->GetEvent() : nullptr) {
        mEmitter->PlayDelayed(
            BFRandom::GetShared().GetFloatInRange(event->mRndDelayMin, event->mRndDelayMax));
    }
}

void PlacedSounds::SetupMissionEmitters()
{
    const std::vector<SavedSound> saved = std::exchange(mSaved, {});
    Clear();
    const SetupObjectLists& lists = OzeDataMgr::Get()->GetActiveMission().mLists;
    for (const SetupFileSoundEntry& entry : lists.Objects<SetupFileSoundEntry>()) {
        Add(entry, {});
    }
    for (const SetupFileStreamSoundEntry& entry : lists.Objects<SetupFileStreamSoundEntry>()) {
        if (entry.mStreamName.IsEmpty()) {
            BFErrorRecord("SndMgr::AddMissionStreamSndEmitter", 12559)
                << "stream sound [" << entry.mName << "] has no stream name\n";
        } else {
            Add(entry, entry.mStreamName);
        }
    }
    Restore(saved);
}

void PlacedSounds::Restore(const std::vector<SavedSound>& saved)
{
    if (saved.size() != mSounds.size()) { // nothing saved, or the mission has changed since
        return;
    }
    for (std::size_t i = 0; i < saved.size(); ++i) {
        Sound& sound = mSounds[i];
        sound.mFollowed = saved[i].mFollowed;
        sound.mEmitter->Stop();
        sound.mEmitter->SetPosition(saved[i].mPlace);
        sound.mEmitter->SetFlags(SndEmitter::kSameRoom, saved[i].mIsEverywhere != 0);
        sound.mEmitter->SetLevel(saved[i].mLevel);
        if (saved[i].mIsOn != 0) {
            sound.PlayAfterPause();
        }
    }
}

PlacedSounds::SavedSound PlacedSounds::Save(const Sound& sound)
{
    const SndEmitter* const emitter = sound.mEmitter.Get();
    return emitter ? SavedSound{emitter->GetPosition(), sound.mFollowed, emitter->GetLevel(), emitter->IsOn(),
                                emitter->HasFlags(SndEmitter::kSameRoom)}
                   : SavedSound();
}

void PlacedSounds::ReadBin(std::istream& in)
{
    mSaved.resize(ReadCount(in, sizeof(SavedSound)));
    ReadItems(in, std::span(mSaved));
    const auto isSound = [](const SavedSound& sound) {
        return IsFinite(sound.mPlace) && IsFinite(sound.mLevel);
    };
    if (!std::ranges::all_of(mSaved, isSound)) {
        in.setstate(std::ios::failbit);
    }
}

void PlacedSounds::WriteBin(std::ostream& out) const
{
    WriteBytes(out, std::uint32_t(mSounds.size()));
    for (const Sound& sound : mSounds) {
        WriteBytes(out, Save(sound));
    }
}

void PlacedSounds::Add(const SetupFileSoundEntry& entry, const BFString& stream)
{
    SndMgr* const sounds = SndMgr::Get();
    if (!sounds || !sounds->IsUp() || !entry.HasPoints()) {
        return;
    }
    const SoundEvent* const event = stream.IsEmpty() ? sounds->FindSoundEvent(entry.mSoundID) : nullptr;
    if (event && event->mBank && !event->mBank->mSong) {
        sounds->LoadBank(event->mBank->mName, true, false);
    }
    if (entry.mType == kLine) {
        if (entry.mPoints.GetSize() > 1) {
            std::vector<BFVector3> points;
            for (const SoundPoint& point : entry.mPoints) {
                points.push_back(point.mPos);
            }
            mLines.push_back({LineSndEmitter(std::move(points)), entry.mSoundID, stream, {}});
        }
        return;
    }
    Sound sound{.mEvent = entry.mSoundID, .mStream = stream};
    if (stream.IsEmpty()) {
        sound.mEmitter = MakeEmitter(entry.mSoundID);
        sound.mIsGrounded = entry.mGrounded;
    } else {
        sound.mEmitter = MakeEmitter(stream);
        sound.mEmitter->SetFlags(SndEmitter::kIn3D, !IsFlat(sound.mEmitter->GetEvent()));
    }
    sound.mEmitter->SetFlags(SndEmitter::kRandomRepeat, true);
    sound.mEmitter->SetPosition(entry.mPoints[0].mPos);
    if (entry.mPlayOnStart) {
        sound.PlayAfterPause();
    }
    mSounds.push_back(std::move(sound));
}

void PlacedSounds::Update()
{
    SndMgr* const sounds = SndMgr::Get();
    if (!sounds || !sounds->IsUp()) {
        return;
    }
    const BFVector3 listener = sounds->GetListenerPosition();
    for (Line& line : mLines) {
        if (line.mStream.IsEmpty()) {
            line.mLine.Update(listener, line.mEvent);
            continue;
        }
        if (!line.mEmitter) {
            line.mEmitter = MakeEmitter(line.mStream);
        }
        line.mEmitter->SetPosition(line.mLine.GetNearestPoint(listener));
        if (!line.mEmitter->IsActive()) {
            line.mEmitter->Play();
        }
    }
    for (Sound& sound : mSounds) {
        const OzeSimController* const followed =
            sound.mFollowed >= 0 ? OzeSimulationMgr::Get()->GetSimObjectFromID(sound.mFollowed) : nullptr;
        if (followed) {
            sound.mEmitter.SetPosition(followed->GetPosition());
        }
    }
}

// Scripts name a sound by the height in the mission's file. Returns where it really is: of several above each
// other, the nearest one is meant.
BFVector3 PlacedSounds::FindPlace(std::int32_t event, const BFVector3& named) const
{
    BFVector3 place = named;
    float nearest = std::numeric_limits<float>::max();
    for (const Sound& sound : mSounds) {
        if (!sound.mEmitter || sound.mEvent != event) {
            continue;
        }
        const BFVector3 own = sound.mEmitter->GetPosition();
        const float distance = std::abs(own.z - named.z);
        if ((sound.mIsGrounded ? own.XY() == named.XY() : own == named) && distance < nearest) {
            place = own;
            nearest = distance;
        }
    }
    return place;
}

PlacedSounds::Sound* PlacedSounds::FindSound(std::int32_t event, const BFVector3& named)
{
    const BFVector3 place = FindPlace(event, named);
    const auto found = std::ranges::find_if(mSounds, [&](const Sound& sound) {
        return sound.mEmitter && sound.mStream.IsEmpty() && sound.mEvent == event &&
               (sound.IsHelicopter() || sound.mEmitter->GetPosition() == place);
    });
    return found == mSounds.end() ? nullptr : &*found;
}

PlacedSounds::Sound* PlacedSounds::FindStream(const BFString& stream, const BFVector3& place)
{
    const auto found = std::ranges::find_if(mSounds, [&](const Sound& sound) {
        return sound.mEmitter && sound.mStream == stream && sound.mEmitter->GetPosition() == place;
    });
    return found == mSounds.end() ? nullptr : &*found;
}

void PlacedSounds::HandlePlaySoundEmitter(const BFGameMessage& message)
{
    BFVector3 place;
    std::uint32_t event = 0;
    float level = 0;
    SndMgr* const sounds = SndMgr::Get();
    if (!message.Read(place, event, level) || !sounds || !sounds->FindSoundEvent(std::int32_t(event))) {
        return;
    }
    Sound* const sound = FindSound(std::int32_t(event), place);
    if (!sound) {
        ReportMissing("SndMgr::HandlePlaySoundEmitter", 9516, std::to_string(event), " to play!\n");
        return;
    }
    if (sound->IsHelicopter()) { // in these missions, helicopters are heard everywhere
        const BFString& name = sound->mEmitter->GetEvent()->mName;
        const bool isEverywhere = name.Contains("m01") || name.Contains("m11") || name.Contains("m16");
        sound->mEmitter->SetFlags(SndEmitter::kSameRoom, isEverywhere);
    }
    sound->PlayAfterPause();
    sound->mEmitter->SetLevel(level);
}

void PlacedSounds::HandleStopSoundEmitter(const BFGameMessage& message)
{
    BFVector3 place;
    std::uint32_t event = 0;
    if (!message.Read(place, event)) {
        return;
    }
    place = FindPlace(std::int32_t(event), place);
    for (Sound& sound : mSounds) {
        const bool isThere = sound.mFollowed >= 0 || sound.IsHelicopter() ||
                             (sound.mEmitter && sound.mEmitter->GetPosition() == place);
        if (sound.mEvent == std::int32_t(event) && sound.mEmitter && isThere) {
            sound.mEmitter->Stop();
        }
    }
}

void PlacedSounds::HandleLinkSoundToObject(const BFGameMessage& message)
{
    BFVector3 place;
    std::uint32_t event = 0;
    std::int32_t object = -1;
    const SndMgr* const sounds = SndMgr::Get();
    if (!message.Read(place, event, object) || !sounds || !sounds->FindSoundEvent(std::int32_t(event))) {
        return;
    }
    if (Sound* const sound = FindSound(std::int32_t(event), place)) {
        sound->mFollowed = object;
    } else {
        ReportMissing("SndMgr::HandleLinkSoundToObject", 9575, std::to_string(event), " to link!\n");
    }
}

void PlacedSounds::HandlePlayStreamEmitter(const BFGameMessage& message)
{
    BFVector3 place;
    BFString stream;
    if (!message.Get(0, place) || !message.Get(1, stream)) {
        return;
    }
    if (Sound* const sound = FindStream(stream, place)) {
        sound->PlayAfterPause();
    } else {
        ReportMissing("SndMgr::HandlePlayStreamEmitter", 9707, stream, " to play!\n");
    }
}

void PlacedSounds::HandleStopStreamEmitter(const BFGameMessage& message)
{
    BFVector3 place;
    BFString stream;
    if (!message.Get(0, place) || !message.Get(1, stream)) {
        return;
    }
    if (Sound* const sound = FindStream(stream, place)) {
        sound->mEmitter->Stop();
    } else {
        ReportMissing("SndMgr::HandleStopStreamEmitter", 9760, stream, " to stop!\n");
    }
}
