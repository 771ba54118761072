#include "common/code/framework/BFClockMgr.h"
#include "common/code/sound/SndMgr.h"

namespace {

constexpr std::size_t kShortestName = 2;

// The file that contains the event's sound. Only one sound of a file plays at a time.
const BFString& GetFileName(const SoundEvent& event)
{
    return event.mBank->HasOwnFiles() ? event.mName : event.mBank->mName;
}

} // namespace

bool SndMgr::IsVoiceEvent(const SoundEvent& event) const
{
    static constexpr const char* kSpeakers[] = {"varnell", "morvane", "gign",  "command",
                                                "ysolde",  "kallum",  "dresko"};
    BFString name = event.mName;
    name.MakeLower();
    return std::ranges::any_of(kSpeakers, [&](const char* speaker) { return name.Contains(speaker); }) ||
           (IsMultiplayer() && name.Contains("terrorist")) ||
           (mMissionName.Contains("m03") && name.Contains("mirrad")); // the mission's leader, by radio
}

SndStreamRef SndMgr::PlayStream(const BFString& name, float delay, bool in3D)
{
    SndStreamRef stream = OpenStream(name, in3D);
    if (stream && delay > 0) {
        stream->mStartTime = BFClockMgr::Get()->GetTime() + delay;
    }
    return stream;
}

SndStreamRef SndMgr::PlayStreamFadeIn(const BFString& name, float fadeIn)
{
    if (IsUp() && std::size_t(name.GetLength()) < kShortestName) {
        BFErrorRecord("SndMgr::PlayStreamFadeIn", 1982) << "Request : Empty filename Request!!!\n";
    }
    SndStreamRef stream = OpenStream(name, false);
    if (stream) {
        stream->mFade.StartIn(fadeIn);
    }
    return stream;
}

SndStreamRef SndMgr::OpenStream(const BFString& name, bool in3D)
{
    const bool isName = std::size_t(name.GetLength()) >= kShortestName;
    const SoundEvent* const event = IsUp() && isName ? FindStreamEvent(name) : nullptr;
    SndStreamRef stream = event ? OpenStream(*event, in3D) : nullptr;
    if (stream) {
        stream->mName = name;
    }
    return stream;
}

SndStreamRef SndMgr::OpenStream(const SoundEvent& event, bool in3D)
{
    if (!event.PassesPercentChance()) {
        return nullptr;
    }
    const BFString& file = GetFileName(event);
    const BFString path = FindBankFile(file, *event.mBank);
    if (path.IsEmpty()) {
        if (IsFirstMissing(file, event.mName)) { // background sounds keep trying
            BFErrorRecord("SndMgr::OpenStream")
                << "( " << event.mName << " ) has no file " << file << ".fsb\n";
        }
        return nullptr;
    }
    for (const SndStreamRef& other : mStreams) {
        if (GetFileName(*other->mEvent) == file) {
            DoStopStream(*other);
        }
    }
    const auto stream = std::make_shared<SndStream>();
    stream->mName = event.mName;
    stream->mEvent = &event;
    stream->mStream = mDevice->OpenStream(
        path.GetText(),
        snd::NonBlocking | (event.IsLooping() ? snd::LoopOn : snd::LoopOff) | GetSampleMode(!in3D));
    stream->mVolume = event.GetLevel();
    stream->mIs3D = in3D;
    stream->mIsVoiceLine = IsVoiceEvent(event);
    if (!event.mBank->HasOwnFiles() && event.mVariation) {
        stream->mSubStream = event.mVariation->mIndex;
    }
    return mStreams.emplace_back(stream);
}

void SndMgr::StopStream(std::string_view name, float fadeOut)
{
    const auto stream =
        std::ranges::find_if(mStreams, [&](const SndStreamRef& s) { return s->mStream && s->mName == name; });
    if (stream != mStreams.end()) {
        DoStopStream(**stream, fadeOut);
    }
}

// Destroying a stream never blocks, not even while it is still being opened.
void SndMgr::DoStopStream(SndStream& stream, float fadeOut)
{
    if (fadeOut > 0 && stream.IsStarted()) {
        stream.mFade.TurnOut(fadeOut);
    } else {
        stream.mStream.reset();
        stream.mChannel = snd::kNoChannel;
        TellSpeaker(std::exchange(stream.mSpeaker, kNobody), nullptr);
    }
}

void SndMgr::UpdateStreams()
{
    for (const SndStreamRef& stream : mStreams) {
        if (!stream->mStream) {
            continue;
        }
        if (stream->IsStarted()) {
            UpdateStream(*stream);
        } else {
            StartStream(*stream);
        }
    }
    std::erase_if(mStreams, [](const SndStreamRef& stream) { return !stream->mStream; });
}

void SndMgr::StartStream(SndStream& stream)
{
    static constexpr const char* kMethod = "SndMgr::UpdateStreams";
    const SoundEvent& event = *stream.mEvent;
    const snd::OpenState state = stream.mStream->GetState();
    if (state == snd::Failed) {
        stream.mIsDamaged = true;
        if (IsFirstMissing(event.mBank->mName, stream.mName)) {
            BFErrorRecord(kMethod) << "( " << stream.mName << " ) has a damaged file\n";
        }
        DoStopStream(stream);
    }
    const bool waits = BFClockMgr::Get()->GetTime() < stream.mStartTime ||
                       (mDeafenedFor > 0 && !IsMultiplayer() && stream.mIsVoiceLine);
    if (state != snd::Ready || waits) {
        return;
    }
    if (stream.mSubStream > 0) { // the first one is open already
        const int count = stream.mStream->CountSubStreams();
        if (!stream.mStream->SelectSubStream(stream.mSubStream)) {
            BFErrorRecord(kMethod, 5705) << "Trying to use an Invalid Substream [" << stream.mName
                                         << "], index " << stream.mSubStream << ", numSub " << count << '\n';
            stream.mIsDamaged = true;
            DoStopStream(stream);
        }
        stream.mSubStream = -1;
        return;
    }
    if (stream.mStart > 0) {
        stream.mStream->SetStart(stream.mStart); // ignored if the piece is shorter
    }
    stream.mChannel = mDevice->Play(*stream.mStream);
    if (!stream.IsStarted()) {
        return; // all channels are busy: try again in the next frame
    }
    ApplyVolume(stream);
    if (stream.mIs3D) {
        mDevice->SetDistances(stream.mChannel, event.mMinDistance, event.mMaxDistance);
        SetChannelPosition(stream.mChannel, stream.mPosition);
    }
    mDevice->SetPriority(stream.mChannel, event.mPriority);
    mDevice->SetPaused(stream.mChannel, !mHasFocus);
    TellSpeaker(stream.mSpeaker, &event);
}

void SndMgr::UpdateStream(SndStream& stream)
{
    // Uses system time, as fades continue while the game is paused.
    if (stream.mFade.Step(BFClockMgr::Get()->GetSystemTimer().GetFrameTime())) {
        ApplyVolume(stream);
    }
    const bool isCutOff = stream.mSpeaker != kNobody && !FindSpeaker(stream.mSpeaker);
    if (isCutOff || stream.mFade.IsSilent() || !mDevice->IsPlaying(stream.mChannel)) {
        DoStopStream(stream);
    }
}
