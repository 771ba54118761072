/*
 * Describes how points, waypoints, cameras and cover points are stored in XML and in binary
 * streams. The small structs at the top convert values whose stored shape differs from the member,
 * and the forms below name them where they are needed. The order in a binary list is the order in
 * the stream, so moving an entry breaks existing data. Waypoint links are split: XML has the ids,
 * while a binary stream has a count early on and the slots, with their routes, at the end.
 */
#include "code/data/PointEntries.h"

#include "code/data/SetupWays.h"

namespace {

struct LinkIds : ByType { // "3;5;"; binary streams have only their count
    static void Parse(const BFString& text, WaypointLinks& links)
    {
        // Adds after the links already present, so mCount must be 0 for a fresh list. Ids beyond
        // the eighth are dropped.
        ForEachPart(text, [&](std::string_view id) {
            if (links.mCount < links.mSlots.size()) {
                links.mSlots[links.mCount++].mId = std::int32_t(ParseInt(id));
            }
        });
    }
    static BFString Print(const WaypointLinks& links)
    {
        BFString text;
        // With ids 3 and 5 in the first two slots and mCount 2, this gives "3;5;". Slots past
        // mCount are left out, even if they hold old ids.
        for (std::uint32_t i = 0; i < links.mCount; ++i) {
            text += std::to_string(links.mSlots[i].mId) + ";";
        }
        return text;
    }
    static void ReadBin(std::istream& in, WaypointLinks& links)
    {
        ReadBytes(in, links.mCount);
        // Print and other loops index mSlots up to mCount, so a count of 9 or more would run past
        // the array. It is cleared before the stream is marked as failed, which leaves the links
        // usable.
        if (links.mCount > links.mSlots.size()) {
            links.mCount = 0;
            in.setstate(std::ios::failbit);
        }
    }
    static void WriteBin(std::ostream& out, const WaypointLinks& links) { WriteBytes(out, links.mCount); }
};

// Ignores mCount: with two links, eight records are still written. Reading must take the same
// eight, or whatever follows the waypoint would be read from the wrong place.
struct LinkSlots : ByType { // stores all slots, used or not
    static void ReadBin(std::istream& in, WaypointLinks& links)
    {
        for (WaypointLink& link : links.mSlots) {
            link.ReadBin(in);
        }
    }
    static void WriteBin(std::ostream& out, const WaypointLinks& links)
    {
        for (const WaypointLink& link : links.mSlots) {
            link.WriteBin(out);
        }
    }
};

struct RoomNumber : ByType { // 4 bytes in a binary stream
    static void ReadBin(std::istream& in, std::int16_t& room)
    {
        // Reads four bytes to stay in step with the stream, then keeps 16 bits. -1 comes back as
        // -1, but numbers outside the 16-bit range don't survive.
        room = std::int16_t(ReadBytes<std::int32_t>(in));
    }
    static void WriteBin(std::ostream& out, std::int16_t room) { WriteBytes(out, std::int32_t(room)); }
};

struct CoverKind : ByType { // binary streams may also number the two kinds 2 and 3
    static void ReadBin(std::istream& in, std::int32_t& kind)
    {
        ReadBytes(in, kind);
        // Turns 2 into 0 and 3 into 1, and leaves 0 and 1 alone, so the rest of the code sees one
        // numbering.
        kind -= kind >= 2 ? 2 : 0;
    }
};

} // namespace

constinit const Form<SetupPoint> SetupPoint::kForm = {
    .fields{{"Pos", Into<&Self::mPos>}},
};

// Has no named fields, so a route is stored in binary streams but not in XML.
constinit const Form<WaypointLink> WaypointLink::kForm = {
    .binary{Into<&WaypointLink::mId>, Into<&WaypointLink::mRoute, Counted<std::uint32_t>>},
};

// mLinks appears twice in the binary list: LinkIds handles the count, LinkSlots the slots. The
// conditions keep Text and TextId out of the XML when there is no action.
constinit const Form<SetupFileWaypointEntry> SetupFileWaypointEntry::kForm = {
    .fields{
        {"VeskId", Into<&Self::mVeskId>},
        {"Pos", Into<&Self::mPos>},
        {"Action", Into<&Self::mAction>, &Self::HasAction},
        {"Text", Into<&Self::mText>, &Self::HasText},
        {"TextId", Into<&Self::mTextId>, &Self::HasTextId},
        {"Links", Into<&Self::mLinks, LinkIds>, &Self::HasLinks},
    },
    .binary{Into<&Self::mPos>, Into<&Self::mLinks, LinkIds>, Into<&Self::mAction, InByte>, Into<&Self::mText>,
            Into<&Self::mTextId>, Into<&Self::mLinks, LinkSlots>},
};

// A second, shorter binary layout, without the links. mTextId comes before the text because
// whether the text is present depends on it.
constinit const Form<SetupFileWaypointEntry> SetupFileWaypointEntry::kState = {
    .binary{Into<&Self::mVeskId>, Into<&Self::mPos>, Into<&Self::mAction>, Into<&Self::mTextId>,
            Within<kTextWithoutId<&Self::mTextId, &Self::mText>>},
};

constinit const Form<SetupFileCameraEntry> SetupFileCameraEntry::kForm = {
    .fields{
        {"Pos", Into<&Self::mPos>},
        {"Orientation", Into<&Self::mOrientation, Rotation<1>>},
        {"FOV", Into<&Self::mFOV, Decimals<6>>},
        {"NearPlane", Into<&Self::mNearPlane, Decimals<3>>},
        {"FarPlane", Into<&Self::mFarPlane, Decimals<3>>},
    },
};

// The binary list has an order of its own, with mHalfArc before mRoom and the override last, so a
// new member needs a place in both lists.
constinit const Form<SetupFileCoverPointEntry> SetupFileCoverPointEntry::kForm = {
    .fields{
        {"Pos", Into<&Self::mPos>},
        {"Facing", Into<&Self::mFacing, Decimals<2>>},
        {"Room", Into<&Self::mRoom>},
        {"HalfArc", Into<&Self::mHalfArc, Decimals<2>>},
        {"CoverType", Into<&Self::mCoverType>},
        {"PeekDirOverride", Into<&Self::mPeekDirOverride>, "0"},
        {"PeekDir", Into<&Self::mPeekDir>},
        {"LeftBoundry", Into<&Self::mLeftBoundry, OnFloor>},
        {"RightBoundry", Into<&Self::mRightBoundry, OnFloor>},
    },
    .binary{Into<&Self::mPos>, Into<&Self::mFacing>, Into<&Self::mHalfArc>, Into<&Self::mRoom, RoomNumber>,
            Into<&Self::mCoverType, CoverKind>, Into<&Self::mPeekDir>, Into<&Self::mLeftBoundry>,
            Into<&Self::mRightBoundry>, Into<&Self::mPeekDirOverride>},
};

void SetupFileWaypointEntry::WriteXML(BFXMLTag& tag) const
{
    SetupFileEntry::kForm.WriteXML(*this, tag); // kForm writes the id, even if it is -1
    kForm.WriteXML(*this, tag);
}

void SetupFileCoverPointEntry::ParseXML(const BFXMLTag& tag)
{
    // Must come first, as it fills both members compared below. With PeekDir 1 and PeekDirOverride
    // 2, mPeekDir ends up as 2; with an override of 0 it stays 1.
    SetupKind::ParseXML(tag);
    if (mPeekDirOverride != 0) {
        mPeekDir = mPeekDirOverride;
    }
}
