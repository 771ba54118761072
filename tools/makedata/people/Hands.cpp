#include "tools/makedata/people/Hands.h"

#include "common/code/core/BFXMLDocument.h"
#include "tools/makedata/Names.h"
#include "tools/makedata/Parts.h"

#include <array>
#include <cmath>

namespace {

using Joints = std::array<BFVector3, 4>; // the knuckle, two joints and the tip

struct Places : ByType { // "x;y;z; x;y;z; ..."
    static void Parse(const BFString& text, Joints& joints)
    {
        const std::vector<BFString> places = Split(text, ' ');
        if (places.size() != joints.size()) {
            EndForUnknown("place for each joint in", text.View());
        }
        for (std::size_t i = 0; i < joints.size(); ++i) {
            ByType::Parse(places[i], joints[i]);
        }
    }
    static BFString Print(const Joints&) { return {}; } // never needed
    static void ReadBin(std::istream&, Joints&) {}
    static void WriteBin(std::ostream&, const Joints&) {}
};

struct Finger : DataRecord<Finger> {
    static const Form<Finger> kForm;

    float mThick = 0.02f;
    float mBack = -1; // direction of the nail, as a fraction of the way round; below 0: like the hand
    Joints mJoints;
};
constinit const Form<Finger> Finger::kForm = {
    .fields{{"thick", Into<&Finger::mThick>},
            {"back", Into<&Finger::mBack>},
            {"joints", Into<&Finger::mJoints, Places>}},
    .unknown = kUnknownNames,
};

struct Hand : DataRecord<Hand> {
    static const Form<Hand> kForm;

    BFString mBone;
    bool mIsBare = false;
    BFArray<TubeRing> mPalm;  // rings from the cuff to beyond the knuckles
    BFArray<Finger> mFingers; // the thumb first
};
constinit const Form<Hand> Hand::kForm = {
    .fields{{"bone", Into<&Hand::mBone>}, {"bare", Into<&Hand::mIsBare>}},
    .elements{
        {"Ring", Into<&Hand::mPalm, Each<std::uint32_t>>},
        {"Finger", Into<&Hand::mFingers, Each<std::uint32_t>>},
    },
    .unknown = kUnknownNames,
};

// A patch at this distance from the start of a tube, and at this fraction of the way round it.
TubePatch MakePatch(float down, float round, float high, float wide)
{
    TubePatch patch;
    patch.mDown = down;
    patch.mRound = round;
    patch.mHigh = high;
    patch.mWide = wide;
    return patch;
}

class HandMaker {
public:
    explicit HandMaker(const Hand& hand)
        : mHand(hand), mIsLeft(hand.mBone.StartsWith("l")), mBack(mIsLeft ? 0.25f : 0.75f), mPalm(1 - mBack)
    {
    }

    std::vector<Tube> Make() const
    {
        std::vector<Tube> tubes = {MakePalm(), MakeMitten(), MakeMittenThumb()};
        if (!mHand.mIsBare) {
            tubes.push_back(MakeGuard());
        }
        for (const Finger& finger : mHand.mFingers.Items()) {
            tubes.push_back(MakeFinger(finger, &finger == &mHand.mFingers[0]));
        }
        return tubes;
    }

private:
    static Tube MakeTube(int sides, float square)
    {
        constexpr float kSharp = 1.4f; // hands are seen from close up
        Tube tube;
        tube.mCloth = "glove";
        tube.mSides = sides;
        tube.mSquare = square;
        tube.mSharp = kSharp;
        tube.mIsNearby = true;
        return tube;
    }

    void AddRing(Tube& tube, const BFVector3& at, float deep, float wide) const
    {
        TubeRing ring;
        ring.mBone = mHand.mBone;
        ring.mAt = at;
        ring.mDeep = deep;
        ring.mWide = wide;
        tube.mRings.Append(ring);
    }

    static void AddSeam(Tube& tube, TubePatch seam, int count = 1, float step = 0)
    {
        seam.mThick = -0.0016f;
        seam.mSoft = 0.002f;
        seam.mCount = count;
        seam.mStepRound = step;
        tube.mPatches.Append(seam);
    }

    static void AddPiece(Tube& tube, TubePatch piece, const char* cloth, float corner)
    {
        piece.mCloth = cloth;
        piece.mCorner = corner;
        piece.mThick = 0.0016f;
        piece.mStitch = 0.0025f;
        tube.mPatches.Append(piece);
    }

    Tube MakePalm() const
    {
        Tube tube = MakeTube(8, 0.15f);
        for (const TubeRing& ring : mHand.mPalm.Items()) {
            AddRing(tube, ring.mAt, ring.mDeep, ring.mWide);
        }
        if (!mHand.mIsBare) { // a strap with its end, and the covering of the palm
            AddPiece(tube, MakePatch(0.027f, mBack, 0.02f, 0.3f), "strap", 0);
            AddPiece(tube, MakePatch(0.027f, mBack - 0.05f, 0.027f, 0.032f), "pad", 0.004f);
            AddPiece(tube, MakePatch(0.1f, mPalm, 0.09f, 0.075f), "pad", 0.015f);
            AddSeam(tube, MakePatch(0.075f, mBack - 0.06f, 0.045f, 0.0025f), 3, 0.06f);
        }
        return tube;
    }

    // The hand for distant models: the four fingers are one piece.
    Tube MakeMitten() const
    {
        const Finger &middle = mHand.mFingers[2], &ring = mHand.mFingers[3];
        const auto getJoint = [&](std::size_t i) { return 0.5f * (middle.mJoints[i] + ring.mJoints[i]); };
        const TubeRing& knuckles = mHand.mPalm[mHand.mPalm.GetSize() - 2];
        Tube tube = MakeFarTube(6, 0.3f);
        for (const std::uint32_t i : {1u, 3u}) {
            AddRing(tube, mHand.mPalm[i].mAt, mHand.mPalm[i].mDeep, mHand.mPalm[i].mWide);
        }
        AddRing(tube, knuckles.mAt, knuckles.mDeep, knuckles.mWide);
        AddRing(tube, getJoint(1), 0.95f * knuckles.mDeep, 1.2f * middle.mThick);
        AddRing(tube, getJoint(2), 0.8f * knuckles.mDeep, middle.mThick);
        return tube;
    }

    Tube MakeMittenThumb() const
    {
        const Finger& thumb = mHand.mFingers[0];
        Tube tube = MakeFarTube(5, 0);
        tube.mIsSmall = true;
        for (const std::size_t i : {0u, 1u, 3u}) {
            AddRing(tube, thumb.mJoints[i], thumb.mThick, thumb.mThick);
        }
        return tube;
    }

    static Tube MakeFarTube(int sides, float square)
    {
        Tube tube = MakeTube(sides, square);
        tube.mIsNearby = false;
        tube.mIsFar = true;
        return tube;
    }

    // A hard shell on the back of the hand, before the fingers begin.
    Tube MakeGuard() const
    {
        constexpr float kThick = 0.007f;
        Tube tube = MakeTube(6, 0.5f);
        const std::uint32_t last = mHand.mPalm.GetSize() - 2;
        const TubeRing &from = mHand.mPalm[last - 1], &to = mHand.mPalm[last];
        const auto add = [&](float part, float wide, float size) {
            BFVector3 at = from.mAt + part * (to.mAt - from.mAt);
            at.y += (mIsLeft ? 0.5f : -0.5f) * std::lerp(from.mWide, to.mWide, part);
            AddRing(tube, at, size * std::lerp(from.mDeep, to.mDeep, part), wide);
        };
        add(-0.35f, 0.3f * kThick, 0.75f);
        add(0.1f, kThick, 0.88f);
        add(0.75f, 1.3f * kThick, 0.92f);
        add(1.15f, 0.3f * kThick, 0.9f);
        TubePatch shell = MakePatch(0, 0.5f, 1, 1);
        shell.mCloth = "pad";
        shell.mThick = 0;
        tube.mPatches.Append(shell);
        AddSeam(tube, MakePatch(0.02f, mBack - 0.09f, 0.03f, 0.004f), 4, 0.06f);
        return tube;
    }

    Tube MakeFinger(const Finger& finger, bool isThumb) const
    {
        constexpr std::array<float, 4> kThickness = {1, 1.03f, 0.95f, 0.86f}; // one for each joint
        Tube tube = MakeTube(6, 0);
        std::array<float, 4> down{};
        for (std::size_t i = 0; i < kThickness.size(); ++i) {
            down[i] = i > 0 ? down[i - 1] + BFVector3::Distance(finger.mJoints[i - 1], finger.mJoints[i]) : 0;
            AddRing(tube, finger.mJoints[i], kThickness[i] * finger.mThick, kThickness[i] * finger.mThick);
        }
        const BFVector3 way = (finger.mJoints[3] - finger.mJoints[2]).GetNormalized();
        AddRing(tube, finger.mJoints[3] + 0.38f * finger.mThick * way, 0.45f * finger.mThick,
                0.45f * finger.mThick);
        const float back = finger.mBack < 0 ? mBack : finger.mBack;
        mHand.mIsBare ? AddSkin(tube, down, finger.mThick, back)
                      : AddLeather(tube, down, finger.mThick, back, isThumb);
        return tube;
    }

    static void AddLeather(Tube& tube, const std::array<float, 4>& down, float thick, float back,
                           bool isThumb)
    {
        AddPiece(tube, MakePatch(down[3] / 2, back + 0.5f, 1.2f * down[3], 1.6f * thick), "pad", 0.004f);
        AddPiece(tube, MakePatch(down[3], back, 0.6f * thick, 4 * thick), "pad", 0.002f); // round the tip
        if (!isThumb) {
            AddPiece(tube, MakePatch(0.55f * down[1], back, 0.4f * down[1], 0.8f * thick), "pad", 0.005f);
        }
        AddSeam(tube, MakePatch(down[1], back, 0.0025f, 1.1f * thick));
        AddSeam(tube, MakePatch(down[2], back, 0.0025f, 1.1f * thick));
    }

    static void AddSkin(Tube& tube, const std::array<float, 4>& down, float thick, float back)
    {
        AddSeam(tube, MakePatch(down[1], back, 0.0015f, 0.7f * thick));
        AddSeam(tube, MakePatch(down[2], back, 0.0015f, 0.6f * thick));
        TubePatch nail = MakePatch(down[3], back, 0.75f * thick, 0.6f * thick);
        nail.mCloth = "nail";
        nail.mCorner = 0.3f * thick;
        nail.mThick = 0.0005f;
        tube.mPatches.Append(nail);
    }

    const Hand& mHand;
    bool mIsLeft;
    float mBack, mPalm; // directions of back and palm, as fractions of the way round a tube
};

} // namespace

std::vector<Tube> MakeHand(const BFXMLTag& tag)
{
    Hand hand;
    hand.ParseXML(tag);
    return HandMaker(hand).Make();
}
