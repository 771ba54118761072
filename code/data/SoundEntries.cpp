/*
 * Lists which members of the sound objects go into XML, into binary streams and into saved states,
 * and in which order. The shared form code walks through these tables, so this code holds only the
 * two conversions that need more than their type's usual treatment. Binary rows carry no names:
 * reader and writer agree only through their order.
 */
#include "code/data/SoundEntries.h"

#include "code/data/SetupWays.h"

namespace {

// Turns an empty text into the fixed text that mRoomTone starts with, both from XML and from
// binary streams, so the member is never left empty.
struct RoomTone : ByType {
    static void Parse(const BFString& text, BFString& tone) { tone = text.IsEmpty() ? "<invalid>" : text; }
    static void ReadBin(std::istream& in, BFString& tone)
    {
        BFString text;
        text.ReadBin(in);
        Parse(text, tone);
    }
};

struct Positions : ByType { // stores the points without their ids
    static void ReadBin(std::istream& in, BFShortArray<SoundPoint>& points)
    {
        points.SetSize(0);
        // Testing the stream before each point ends the loop soon after a failed read, even if a
        // damaged count asks for billions of points.
        for (auto left = ReadBytes<std::uint32_t>(in); left > 0 && in; --left) {
            SoundPoint point;
            ByType::ReadBin(in, point.mPos);
            points.Append(point);
        }
    }
    static void WriteBin(std::ostream& out, const BFShortArray<SoundPoint>& points)
    {
        WriteBytes(out, points.GetSize());
        for (const SoundPoint& point : points) {
            WriteBytes(out, point.mPos);
        }
    }
};

constexpr char kPoint[] = "Point";

} // namespace

// PointList is tied to HasPoints, so a sound without points gets no such element. The unused
// values hold their places between the periods and flags; leaving one out would shift everything
// after it.
constinit const Form<SetupFileSoundEntry> SetupFileSoundEntry::kForm = {
    .fields{
        {"SoundIDName", Into<&Self::mSoundIDName>},
        {"SoundID", Into<&Self::mSoundID>},
        {"MinPeriod", Into<&Self::mMinPeriod, Decimals<6>>},
        {"MaxPeriod", Into<&Self::mMaxPeriod, Decimals<6>>},
        {"DisableProp", Into<&Self::mDisableProp>},
        {"PlayOnStart", Into<&Self::mPlayOnStart>},
        {"Grounded", Into<&Self::mGrounded>},
        {"Type", Into<&Self::mType>, "0"},
    },
    .elements{{"PointList", Into<&Self::mPoints, ListOf<kPoint, std::uint32_t>>, &Self::HasPoints}},
    .binary{Into<&Self::mSoundIDName>, Into<&Self::mSoundID>, Into<&Self::mUnused, At<0>>,
            Into<&Self::mMinPeriod>, Into<&Self::mMaxPeriod>, Into<&Self::mUnused, At<1>>,
            Into<&Self::mUnused, At<2>>, Into<&Self::mUnusedId>, Into<&Self::mDisableProp>,
            Into<&Self::mPlayOnStart>, Into<&Self::mGrounded>, Into<&Self::mType, InByte>,
            Into<&Self::mPoints, Counted<std::uint32_t>>},
};
// Differs from the binary rows above: it starts with mVeskId, has mPlayOnStart before mDisableProp
// and doesn't pack mType into a byte. One can't be read with the other.
constinit const Form<SetupFileSoundEntry> SetupFileSoundEntry::kState = {
    .binary{Into<&Self::mVeskId>, Into<&Self::mSoundID>, Into<&Self::mMinPeriod>, Into<&Self::mMaxPeriod>,
            Into<&Self::mPlayOnStart>, Into<&Self::mDisableProp>, Into<&Self::mType>,
            Into<&Self::mPoints, Positions>},
};

constinit const Form<SetupFileStreamSoundEntry> SetupFileStreamSoundEntry::kForm = {
    .fields{
        {"StreamName", Into<&Self::mStreamName>},
        {"Looping", Into<&Self::mLooping>},
    },
};
// The state of the base class comes first, followed by the two fields of a stream.
constinit const Form<SetupFileStreamSoundEntry> SetupFileStreamSoundEntry::kState = {
    .binary{Within<SetupFileSoundEntry::kState>, Within<kForm>},
};

constinit const Form<SetupFileSoundZoneEntry> SetupFileSoundZoneEntry::kForm = {
    .fields{
        {"Pos0", Into<&Self::mPos0>},
        {"Pos1", Into<&Self::mPos1>},
        {"reverb", Into<&Self::mReverb>},
        {"roomTone", Into<&Self::mRoomTone, RoomTone>},
        {"IsTransitionZone", Into<&Self::mIsTransitionZone>},
    },
};

constinit const Form<SetupFileSoundObstructionZoneEntry> SetupFileSoundObstructionZoneEntry::kForm = {
    .fields{
        {"Pos0", Into<&Self::mPos0>},
        {"Pos1", Into<&Self::mPos1>},
        {"material", Into<&Self::mMaterial>},
    },
};
