#include "common/code/animation/Motion.h"
#include "common/code/core/BFXMLDocument.h"
#include "tools/makedata/Bytes.h"
#include "tools/makedata/Hills.h"
#include "tools/makedata/Parts.h"
#include "tools/makedata/people/Gait.h"
#include "tools/makedata/people/MotionSet.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace {

constexpr int kFrameRate = 60, kCycleKey = 2, kActKey = 4; // frames

// A posture as motions.xml describes it.
struct PostureSource : DataRecord<PostureSource> {
    static const Form<PostureSource> kForm;

    BFVector3 mPelvis = {0, 0, 0.95f};
    BFVector3 mLeft = {0, 0.12f, 0}, mRight = {0, -0.12f, 0}; // the soles
    float mLeftHeel = 0, mRightHeel = 0, mLeftToes = 0, mRightToes = 0;
    Posture mAngles;
    bool mIsRifleman = true; // stands with the left shoulder ahead
    bool mHoldsRifle = true;
    bool mIsLeftFree = false;                     // the left hand doesn't hold the gun
    bool mIsAiming = false;                       // the stock is at the shoulder; mGrip has no effect
    bool mIsPistol = false;                       // not a rifle
    BFVector3 mGrip = {0.21f, -0.12f, 0}, mRifle; // the rifle's yaw, pitch and roll
    BFVector3 mLeftAt, mLeftTurn;                 // the left hand's place on the gun; 0: the usual one
    BFVector3 mLeftHand, mRightHand, mLeftPalm, mRightPalm, mLeftElbow = {-1, 0.3f, -0.3f},
                                                            mRightElbow = {-1, -0.3f, -0.3f};

    Posture Make() const;
};

template <float Posture::* kAngle> struct Angle : ByType {
    static void Parse(const BFString& text, Posture& posture) { ByType::Parse(text, posture.*kAngle); }
    static BFString Print(const Posture& posture) { return ByType::Print(posture.*kAngle); }
    static void ReadBin(std::istream&, Posture&) {}
    static void WriteBin(std::ostream&, const Posture&) {}
};
constinit const Form<PostureSource> PostureSource::kForm = {
    .fields{
        {"pelvis", Into<&PostureSource::mPelvis>},
        {"left", Into<&PostureSource::mLeft>},
        {"right", Into<&PostureSource::mRight>},
        {"leftHeel", Into<&PostureSource::mLeftHeel>},
        {"rightHeel", Into<&PostureSource::mRightHeel>},
        {"leftToes", Into<&PostureSource::mLeftToes>},
        {"rightToes", Into<&PostureSource::mRightToes>},
        {"yaw", Into<&PostureSource::mAngles, Angle<&Posture::yaw>>},
        {"pitch", Into<&PostureSource::mAngles, Angle<&Posture::pitch>>},
        {"roll", Into<&PostureSource::mAngles, Angle<&Posture::roll>>},
        {"turn", Into<&PostureSource::mAngles, Angle<&Posture::turn>>},
        {"bend", Into<&PostureSource::mAngles, Angle<&Posture::bend>>},
        {"side", Into<&PostureSource::mAngles, Angle<&Posture::side>>},
        {"look", Into<&PostureSource::mAngles, Angle<&Posture::look>>},
        {"nod", Into<&PostureSource::mAngles, Angle<&Posture::nod>>},
        {"tilt", Into<&PostureSource::mAngles, Angle<&Posture::tilt>>},
        {"knees", Into<&PostureSource::mAngles, Angle<&Posture::knees>>},
        {"rifleman", Into<&PostureSource::mIsRifleman>},
        {"holds", Into<&PostureSource::mHoldsRifle>},
        {"free", Into<&PostureSource::mIsLeftFree>},
        {"aims", Into<&PostureSource::mIsAiming>},
        {"pistol", Into<&PostureSource::mIsPistol>},
        {"grip", Into<&PostureSource::mGrip>},
        {"rifle", Into<&PostureSource::mRifle>},
        {"leftAt", Into<&PostureSource::mLeftAt>},
        {"leftTurn", Into<&PostureSource::mLeftTurn>},
        {"leftHand", Into<&PostureSource::mLeftHand>},
        {"rightHand", Into<&PostureSource::mRightHand>},
        {"leftPalm", Into<&PostureSource::mLeftPalm>},
        {"rightPalm", Into<&PostureSource::mRightPalm>},
        {"leftElbow", Into<&PostureSource::mLeftElbow>},
        {"rightElbow", Into<&PostureSource::mRightElbow>},
    },
};

Posture PostureSource::Make() const
{
    const auto turn = [](const BFVector3& angles) { return TurnBy(angles.x, angles.y, angles.z); };
    Posture posture = mAngles;
    posture.pelvis = mPelvis;
    posture.blade = mIsRifleman ? kRifleBlade : 0;
    posture.feet = {{{mLeft, mLeftHeel, mLeftToes}, {mRight, mRightHeel, mRightToes}}};
    posture.hands = {{{mLeftHand, turn(mLeftPalm), mLeftElbow}, {mRightHand, turn(mRightPalm), mRightElbow}}};
    if (mHoldsRifle) {
        const HandPlace left = posture.hands[0];
        const BFQuaternion gun = turn(mRifle);
        mIsPistol   ? HoldPistol(posture, mGrip, gun)
        : mIsAiming ? AimRifle(posture, gun)
                    : HoldRifle(posture, mGrip, gun);
        if (mIsLeftFree) {
            posture.hands[0] = left;
        } else if (!mLeftAt.IsZero()) {
            PutLeftHand(posture, mLeftAt, turn(mLeftTurn));
        }
    }
    return posture;
}

// Settings for all motions of an element.
struct MotionSource : DataRecord<MotionSource> {
    static const Form<MotionSource> kForm;
    enum class Parts : std::uint32_t { Legs, Arms, ArmsAndHead, All }; // parts that override other motions

    BFString mName, mIds;
    Parts mParts = Parts::Legs;
    std::uint32_t mBits = 0; // flags set while the motions play
    std::int32_t mLength = 60;
    bool mLoops = false;
    bool mFalls = false; // accelerates after the first posture, without resting in the others
};
} // namespace
template <>
inline constexpr Vocabulary kVocabulary<MotionSource::Parts> = {{"legs", "arms", "arms and head", "all"}};
namespace {
constinit const Form<MotionSource> MotionSource::kForm = {
    .fields{
        {"name", Into<&MotionSource::mName>},
        {"ids", Into<&MotionSource::mIds>},
        {"parts", Into<&MotionSource::mParts>},
        {"bits", Into<&MotionSource::mBits>},
        {"length", Into<&MotionSource::mLength>},
        {"loops", Into<&MotionSource::mLoops>},
        {"falls", Into<&MotionSource::mFalls>},
    },
};

struct NamedFrame {
    std::uint16_t frame;
    BFString name;
};

class MotionMaker {
public:
    std::string MakeSet(const BFXMLTag& source)
    {
        for (const BFXMLTag& tag : source.Children()) {
            if (tag.GetName() == "Posture") {
                PostureSource& posture = mPostures[GetText(tag, "name").GetText()];
                posture = mPostures[GetText(tag, "like").GetText()];
                posture.ParseXML(tag);
                continue;
            }
            MotionSource motion;
            motion.ParseXML(tag);
            tag.GetName() == "Cycle" ? AddCycle(tag, motion) : AddAct(tag, motion);
        }
        return mMotions.GetBytes();
    }

private:
    void AddCycle(const BFXMLTag& tag, const MotionSource& source)
    {
        Gait gait;
        gait.ParseXML(tag);
        gait.mSpeed /= kStature;
        const int length = int(std::lround(gait.mSeconds * kFrameRate)), count = length / kCycleKey;
        const float way = float(gait.mWay) * kBFPi / 2;
        const BFVector3 step = gait.mSpeed / kFrameRate * BFVector3(std::cos(way), std::sin(way), 0);
        // People who walk backwards and sideways play the sideways cycle in reverse. To be in step with that,
        // the backward cycle begins as the left foot leaves the ground.
        const int first = gait.mWay == Gait::Way::Back ? int(std::lround(gait.mGround * float(count))) : 0;
        std::vector<Posture> cycle = MakeCycle(gait, count);
        std::ranges::rotate(cycle, cycle.begin() + first);
        std::vector<NamedFrame> steps;
        if (gait.mTurn == 0) { // turning on the spot is silent
            const int left = (length - first * kCycleKey) % length, right = (left + length / 2) % length;
            steps = {{std::uint16_t(left), "FootDown%0"}, {std::uint16_t(right), "FootDown%1"}};
            std::ranges::sort(steps, {}, &NamedFrame::frame);
        }
        Add(source, cycle, kCycleKey, true, step, steps);
    }

    void AddAct(const BFXMLTag& tag, const MotionSource& source)
    {
        std::vector<std::pair<float, Posture>> keys;
        std::vector<NamedFrame> events;
        for (const BFXMLTag& child : tag.Children()) {
            const int frame = int(ParseInt(GetText(child, "frame")));
            if (child.GetName() == "At") {
                keys.emplace_back(float(frame), mPostures[GetText(child, "posture").GetText()].Make());
            } else {
                events.push_back({std::uint16_t(frame), GetText(child, "name")});
            }
        }
        std::vector<Posture> postures;
        const int end = source.mLength + (source.mLoops ? 0 : 1);
        for (int frame = 0; frame < end; frame += kActKey) {
            postures.push_back(At(keys, float(frame), source.mFalls));
        }
        Add(source, postures, kActKey, source.mLoops, {}, events);
    }

    static Posture At(const std::vector<std::pair<float, Posture>>& keys, float frame, bool falls)
    {
        std::size_t i = 0;
        while (i + 2 < keys.size() && frame > keys[i + 1].first) {
            ++i;
        }
        const auto& [start, from] = keys[i];
        const auto& [end, to] = keys[std::min(i + 1, keys.size() - 1)];
        const float part = end > start ? std::clamp((frame - start) / (end - start), 0.0f, 1.0f) : 0;
        return Mix(from, to, !falls ? GetStep(0, 1, part) : i == 0 ? part * part : part);
    }

    void Add(const MotionSource& source, const std::vector<Posture>& postures, int keyLength, bool loops,
             const BFVector3& step, const std::vector<NamedFrame>& events)
    {
        DisplacementMotion motion;
        motion.mName = source.mName;
        motion.mFrameCount = std::uint16_t(keyLength * (int(postures.size()) - (loops ? 0 : 1)) + 1);
        std::vector<BFVector3> displacements;
        for (std::size_t i = 0; i < postures.size(); ++i) {
            const bool isLast = i + 1 == postures.size();
            motion.mKeys.push_back({std::uint16_t(int(i) * keyLength), // the last key is a single frame
                                    std::uint16_t(isLast && !loops ? 1 : keyLength)});
            const BodyPose pose = Solve(postures[i]);
            for (int bone = 0; bone < kBodyBoneCount; ++bone) {
                motion.mRotations.push_back(GetAgainstParent(pose, bone).rotation);
            }
            if (!isLast) {
                const BFVector3 way = postures[i + 1].pelvis - postures[i].pelvis;
                displacements.push_back(kStature * (step + way / float(keyLength)));
            }
        }
        motion.mBaseTranslation = kStature * postures.front().pelvis;
        motion.SetKeyDisplacements(std::move(displacements));
        for (int bone = 0; bone < kBodyBoneCount; ++bone) {
            motion.mChannelWeights.push_back(GetWeight(source.mParts, bone));
        }
        std::string eventBytes = Bytes(std::uint16_t(events.size()));
        for (const NamedFrame& event : events) {
            eventBytes += Bytes(event.frame, event.name);
        }
        mMotions.Add(motion, source.mIds, eventBytes, source.mBits);
    }

    static float GetWeight(MotionSource::Parts parts, int bone)
    {
        const bool isOfArm =
            (bone >= kLeftClavicle && bone <= kLeftHand) || (bone >= kRightClavicle && bone <= kRightHand);
        switch (parts) {
        case MotionSource::Parts::Legs:
            return isOfArm ? 0.02f : 1; // counts only where no other motion moves the arms
        case MotionSource::Parts::Arms:
            return isOfArm ? 1 : 0;
        case MotionSource::Parts::ArmsAndHead:
            return isOfArm || bone == kNeck || bone == kHead ? 1 : 0;
        default:
            return 1;
        }
    }

    std::map<std::string, PostureSource> mPostures;
    MotionSet mMotions;
};

} // namespace

bool MakeMotions(const DataFolders& folders)
{
    BFXMLDocument document;
    const BFXMLTag* const motions = ParseSource(folders.from / "sample-src/motions.xml", "Motions", document);
    return motions &&
           WriteDataFile(folders.to / "motion/allmotions_human.mrf", MotionMaker().MakeSet(*motions));
}
