#include "tools/makedata/Level.h"

#include "common/code/core/BFXMLDocument.h"

#include <cstdio>
#include <fstream>

constinit const Form<LevelSurface> LevelSurface::kForm = {
    .fields{
        {"name", Into<&LevelSurface::mName>},
        {"texture", Into<&LevelSurface::mTexture>},
        {"size", Into<&LevelSurface::mSize>},
        {"material", Into<&LevelSurface::mMaterial>},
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
        {"from", Into<&LevelBlock::mFrom>},
        {"to", Into<&LevelBlock::mTo>},
        {"walkable", Into<&LevelBlock::mIsWalkable>},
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

constinit const Form<LevelLight> LevelLight::kForm = {
    .fields{
        {"room", Into<&LevelLight::mRoom>},
        {"at", Into<&LevelLight::mAt>},
        {"colour", Into<&LevelLight::mColour>},
        {"range", Into<&LevelLight::mRange>},
        {"sun", Into<&LevelLight::mIsSun>},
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

} // namespace

bool Level::Read(const std::filesystem::path& source)
{
    std::ifstream file(source);
    BFXMLDocument document;
    const BFXMLTag* root = document.Parse(file) ? document.GetRootTag("Level") : nullptr;
    if (!root || !root->GetAttribute("name", mName)) {
        std::fprintf(stderr, "%s: %s\n", source.c_str(), document.GetErrorText().GetText());
        return false;
    }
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
        } else if (kind == "Ladder") {
            ReadItem(tag, mLadders);
        } else if (kind == "Light") {
            ReadItem(tag, mLights);
        } else {
            std::fprintf(stderr, "%s: there is no %s\n", source.c_str(), kind.GetText());
            return false;
        }
    }
    return !mSurfaces.empty();
}

const LevelSurface& Level::GetSurface(const BFString& name) const
{
    const auto surface = std::ranges::find(mSurfaces, name, &LevelSurface::mName);
    return surface == mSurfaces.end() ? mSurfaces.front() : *surface;
}

std::vector<LevelBlock> Level::GetBlocks(const LevelRoom& room) const
{
    return Select(mBlocks, room.mName);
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
