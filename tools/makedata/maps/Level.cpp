#include "tools/makedata/maps/Level.h"

#include "common/code/core/BFXMLDocument.h"
#include "tools/makedata/Parts.h"
#include "tools/makedata/models/Solids.h"

#include <cstdio>

constinit const Form<LevelSurface> LevelSurface::kForm = {
    .fields{
        {"name", Into<&LevelSurface::mName>},
        {"texture", Into<&LevelSurface::mTexture>},
        {"size", Into<&LevelSurface::mSize>},
        {"material", Into<&LevelSurface::mMaterial>},
        {"class", Into<&LevelSurface::mClass>},
        {"glows", Into<&LevelSurface::mGlows>},
        {"reflects", Into<&LevelSurface::mReflects>},
    },
};

constinit const Form<LevelRoom> LevelRoom::kForm = {
    .fields{
        {"name", Into<&LevelRoom::mName>},
        {"from", Into<&LevelRoom::mFrom>},
        {"to", Into<&LevelRoom::mTo>},
        {"outdoor", Into<&LevelRoom::mIsOutdoor>},
        {"floor", Into<&LevelRoom::mFloor>},
        {"wall", Into<&LevelRoom::mWall>},
        {"ceiling", Into<&LevelRoom::mCeiling>},
    },
};

constinit const Form<LevelOpening> LevelOpening::kForm = {
    .fields{
        {"name", Into<&LevelOpening::mName>},
        {"first", Into<&LevelOpening::mFirstRoom>},
        {"second", Into<&LevelOpening::mSecondRoom>},
        {"at", Into<&LevelOpening::mAt>},
        {"along", Into<&LevelOpening::mAlong>},
        {"width", Into<&LevelOpening::mWidth>},
        {"height", Into<&LevelOpening::mHeight>},
        {"door", Into<&LevelOpening::mDoor>},
    },
};

constinit const Form<LevelBlock> LevelBlock::kForm = {
    .fields{
        {"room", Into<&LevelBlock::mRoom>},
        {"surface", Into<&LevelBlock::mSurface>},
        {"top", Into<&LevelBlock::mTop>},
        {"from", Into<&LevelBlock::mFrom>},
        {"to", Into<&LevelBlock::mTo>},
        {"walkable", Into<&LevelBlock::mIsWalkable>},
        {"solid", Into<&LevelBlock::mIsSolid>},
        {"barrier", Into<&LevelBlock::mIsBarrier>},
    },
};

constinit const Form<LevelPatch> LevelPatch::kForm = {
    .fields{
        {"room", Into<&LevelPatch::mRoom>},
        {"surface", Into<&LevelPatch::mSurface>},
        {"from", Into<&LevelPatch::mFrom>},
        {"to", Into<&LevelPatch::mTo>},
    },
};

constinit const Form<LevelPane> LevelPane::kForm = {
    .fields{
        {"room", Into<&LevelPane::mRoom>},
        {"surface", Into<&LevelPane::mSurface>},
        {"at", Into<&LevelPane::mAt>},
        {"along", Into<&LevelPane::mAlong>},
        {"width", Into<&LevelPane::mWidth>},
        {"height", Into<&LevelPane::mHeight>},
    },
};

constinit const Form<LevelThing> LevelThing::kForm = {
    .fields{
        {"name", Into<&LevelThing::mName>},
        {"material", Into<&LevelThing::mMaterial>},
        {"from", Into<&LevelThing::mFrom>},
        {"to", Into<&LevelThing::mTo>},
    },
};

constinit const Form<LevelPlace> LevelPlace::kForm = {
    .fields{
        {"thing", Into<&LevelPlace::mThing>},
        {"room", Into<&LevelPlace::mRoom>},
        {"at", Into<&LevelPlace::mAt>},
        {"turn", Into<&LevelPlace::mTurn>},
    },
};

constinit const Form<LevelPart> LevelPart::kForm = {
    .fields{
        {"name", Into<&LevelPart::mName>},
        {"thing", Into<&LevelPart::mThing>},
        {"at", Into<&LevelPart::mAt>},
    },
};

constinit const Form<LevelMove> LevelMove::kForm = {
    .fields{
        {"seconds", Into<&LevelMove::mSeconds>},
        {"degrees", Into<&LevelMove::mDegrees>},
        {"at", Into<&LevelMove::mAt>},
    },
};

constinit const Form<LevelProp> LevelProp::kForm = {
    .fields{
        {"name", Into<&LevelProp::mName>},
        {"tag", Into<&LevelProp::mTag>},
        {"thing", Into<&LevelProp::mThing>},
        {"broken", Into<&LevelProp::mBroken>},
        {"room", Into<&LevelProp::mRoom>},
        {"at", Into<&LevelProp::mAt>},
        {"turn", Into<&LevelProp::mTurn>},
        {"text", Into<&LevelProp::mText>},
        {"mass", Into<&LevelProp::mMass>},
        {"rolls", Into<&LevelProp::mRolls>},
    },
    .elements{{"Move", Into<&LevelProp::mMoves, Each<std::uint32_t>>},
              {"Part", Into<&LevelProp::mParts, Each<std::uint32_t>>}},
};

constinit const Form<LevelEffect> LevelEffect::kForm = {
    .fields{
        {"room", Into<&LevelEffect::mRoom>},
        {"name", Into<&LevelEffect::mName>},
        {"at", Into<&LevelEffect::mAt>},
    },
};

constinit const Form<LevelLadder> LevelLadder::kForm = {
    .fields{
        {"room", Into<&LevelLadder::mRoom>},
        {"surface", Into<&LevelLadder::mSurface>},
        {"from", Into<&LevelLadder::mFrom>},
        {"to", Into<&LevelLadder::mTo>},
        {"normal", Into<&LevelLadder::mNormal>},
    },
};

constinit const Form<LevelLamp> LevelLamp::kForm = {
    .fields{
        {"room", Into<&LevelLamp::mRoom>},
        {"at", Into<&LevelLamp::mAt>},
        {"colour", Into<&LevelLamp::mColour>},
        {"range", Into<&LevelLamp::mRange>},
        {"power", Into<&LevelLamp::mPower>},
        {"pulse", Into<&LevelLamp::mPulse>},
        {"sun", Into<&LevelLamp::mIsSun>},
        {"lightning", Into<&LevelLamp::mIsLightning>},
    },
};

namespace {

template <class T> void ReadItem(const BFXMLTag& tag, std::vector<T>& items)
{
    items.emplace_back().ParseXML(tag);
}

template <class T> std::vector<T> Select(const std::vector<T>& items, const BFString& room)
{
    std::vector<T> selected;
    std::ranges::copy_if(items, std::back_inserter(selected),
                         [&](const T& item) { return item.mRoom == room; });
    return selected;
}

BFVector3 TurnLeft(const BFVector3& direction, float degrees)
{
    const auto [sin, cos] = SinCos(degrees * kBFPi / 180);
    return {cos * direction.x - sin * direction.y, sin * direction.x + cos * direction.y, direction.z};
}

} // namespace

bool Level::Read(const std::filesystem::path& source)
{
    BFXMLDocument document;
    const BFXMLTag* const root = ParseSource(source, "Level", document);
    if (!root) {
        return false;
    }
    const bool hasName = root->GetAttribute("name", mName);
    for (const BFXMLTag& tag : root->Children()) {
        const BFString& kind = tag.GetName();
        if (kind == "Surface") {
            ReadItem(tag, mSurfaces);
        } else if (kind == "Room") {
            ReadItem(tag, mRooms);
        } else if (kind == "Opening") {
            ReadItem(tag, mOpenings);
        } else if (kind == "Block") {
            ReadItem(tag, mBlocks);
        } else if (kind == "Pane") {
            ReadItem(tag, mPanes);
        } else if (kind == "Patch") {
            ReadItem(tag, mPatches);
        } else if (kind == "Thing") {
            ReadItem(tag, mThings);
            mThings.back().mModel = ReadModel(tag, mThings.back().mName);
        } else if (kind == "Place") {
            ReadItem(tag, mPlaces);
        } else if (kind == "Prop") {
            ReadItem(tag, mProps);
        } else if (kind == "Ladder") {
            ReadItem(tag, mLadders);
        } else if (kind == "Effect") {
            ReadItem(tag, mEffects);
        } else if (kind == "Light") {
            ReadItem(tag, mLights);
        } else {
            std::fprintf(stderr, "%s: there is no %s\n", source.c_str(), kind.GetText());
            return false;
        }
    }
    const BFString fault = !hasName            ? BFString("no name")
                           : mSurfaces.empty() ? BFString("no surface")
                                               : FindFault();
    if (!fault.IsEmpty()) {
        std::fprintf(stderr, "%s: %s\n", source.c_str(), fault.GetText());
    }
    return fault.IsEmpty();
}

BFString Level::FindFault() const
{
    const auto isRoom = [this](const BFString& name) {
        return std::ranges::find(mRooms, name, &LevelRoom::mName) != mRooms.end();
    };
    for (const LevelOpening& opening : mOpenings) {
        if (!isRoom(opening.mFirstRoom) || !isRoom(opening.mSecondRoom)) {
            return "no two rooms at " + opening.mName;
        }
    }
    std::vector<LevelPlace> places = mPlaces;
    for (const LevelProp& prop : mProps) {
        std::ranges::copy(prop.GetLooks(), std::back_inserter(places));
        std::ranges::copy(prop.GetParts(), std::back_inserter(places));
    }
    for (const LevelPlace& place : places) {
        if (GetThing(place).mName.IsEmpty()) {
            return "no thing " + place.mThing;
        }
    }
    BFString fault;
    const auto checkRooms = [&](const auto& items) {
        for (const auto& item : items) {
            if (!isRoom(item.mRoom)) {
                fault = "no room " + item.mRoom;
            }
        }
    };
    checkRooms(mBlocks);
    checkRooms(mPanes);
    checkRooms(mPatches);
    checkRooms(places);
    checkRooms(mLadders);
    checkRooms(mEffects);
    checkRooms(mLights);
    return fault;
}

const LevelSurface& Level::GetSurface(const BFString& name) const
{
    const auto surface = std::ranges::find(mSurfaces, name, &LevelSurface::mName);
    return surface == mSurfaces.end() ? mSurfaces.front() : *surface;
}

const LevelThing& Level::GetThing(const LevelPlace& place) const
{
    static const LevelThing kNothing;
    const auto thing = std::ranges::find(mThings, place.mThing, &LevelThing::mName);
    return thing == mThings.end() ? kNothing : *thing;
}

std::vector<LevelBlock> Level::GetBlocks(const LevelRoom& room) const
{
    std::vector<LevelBlock> blocks = Select(mBlocks, room.mName);
    std::erase_if(blocks, [](const LevelBlock& block) { return block.mIsBarrier; });
    return blocks;
}

std::vector<LevelBlock> Level::GetBarriers(const LevelRoom& room) const
{
    std::vector<LevelBlock> blocks = Select(mBlocks, room.mName);
    std::erase_if(blocks, [](const LevelBlock& block) { return !block.mIsBarrier; });
    return blocks;
}

std::vector<LevelPatch> Level::GetPatches(const LevelRoom& room) const
{
    return Select(mPatches, room.mName);
}

std::vector<LevelPane> Level::GetPanes(const LevelRoom& room) const
{
    return Select(mPanes, room.mName);
}

std::vector<LevelPlace> Level::GetPlaces(const LevelRoom& room) const
{
    return Select(mPlaces, room.mName);
}

std::vector<LevelProp> Level::GetProps(const LevelRoom& room) const
{
    return Select(mProps, room.mName);
}

std::vector<LevelEffect> Level::GetEffects(const LevelRoom& room) const
{
    return Select(mEffects, room.mName);
}

std::vector<LevelLadder> Level::GetLadders(const LevelRoom& room) const
{
    return Select(mLadders, room.mName);
}

std::vector<LevelOpening> Level::GetOpenings(const LevelRoom& room) const
{
    std::vector<LevelOpening> openings;
    std::ranges::copy_if(mOpenings, std::back_inserter(openings), [&](const LevelOpening& opening) {
        return opening.mFirstRoom == room.mName || opening.mSecondRoom == room.mName;
    });
    return openings;
}

std::array<BFVector3, 4> LevelOpening::GetCorners() const
{
    const BFVector3 start = GetStart(), along = GetAlong() * mWidth, up = {0, 0, mHeight};
    return {start, start + up, start + up + along, start + along};
}

Panel LevelPatch::GetPanel() const
{
    const BFVector3 above = {0, 0, 0.01f};
    return {mTo + above, {mFrom.x - mTo.x, 0, 0}, {0, mFrom.y - mTo.y, 0}}; // oriented like the floor
}

Panel LevelPane::GetPanel(const LevelRoom& room) const
{
    constexpr float kBefore = 0.02f;
    const BFVector3 up = IsOnFloor() ? BFVector3(0, mHeight, 0) : BFVector3(0, 0, mHeight);
    BFVector3 across = mAlong == "y" ? BFVector3(0, mWidth, 0) : BFVector3(mWidth, 0, 0);
    if (across.Cross(up).Dot(room.GetBox().GetCenter() - mAt) < 0) {
        across = -across;
    }
    Panel panel = {mAt - across / 2, across, up, {0, 1}};
    panel.corner += panel.GetNormal() * kBefore;
    return panel;
}

std::vector<LevelPlace> LevelProp::GetLooks() const
{
    std::vector<LevelPlace> looks;
    for (const BFString& thing : {mThing, mBroken}) {
        if (!thing.IsEmpty()) {
            LevelPlace& look = looks.emplace_back();
            look.mThing = thing;
            look.mRoom = mRoom;
            look.mAt = mAt;
            look.mTurn = mTurn;
        }
    }
    return looks;
}

std::vector<LevelPlace> LevelProp::GetParts() const
{
    std::vector<LevelPlace> places;
    for (const LevelPart& part : mParts.Items()) {
        LevelPlace& place = places.emplace_back();
        place.mThing = part.mThing;
        place.mRoom = mRoom;
        place.mAt = mAt + part.mAt;
    }
    return places;
}

BFVector3 LevelPlace::Turn(const BFVector3& direction) const
{
    return TurnLeft(direction, mTurn);
}

BFVector3 LevelPlace::TurnBack(const BFVector3& direction) const
{
    return TurnLeft(direction, -mTurn);
}

BFBox LevelPlace::Place(const BFBox& box) const
{
    std::array<BFVector3, 8> corners = box.GetCorners();
    for (BFVector3& corner : corners) {
        corner = Place(corner);
    }
    BFBox placed;
    placed.SetFromPoints(corners);
    return placed;
}
