#pragma once

#include "common/code/animation/BFMorphManager.h"
#include "common/code/animation/BFSkinnedModel.h"
#include "common/code/animation/CharacterLoader.h"
#include "common/code/animation/MotionLoader.h"
#include "common/code/framework/BFRunnable.h"
#include "common/code/framework/BFSingleton.h"
#include "common/code/scene/view/BFSurface.h"

#include <optional>

// What all people share for as long as the program runs: their skeletons and motions. For the missions, also
// the arms and the items that players see of themselves, and how these move.
class OzeUIDataMgr : public BFRunnable, public BFSingleton<OzeUIDataMgr> {
public:
    int Initialize() override;
    void Notify(std::int32_t what) override;
    const char* GetName() const override { return "Data Manager"; }
    std::uint16_t GetClassID() const override { return 0x1A; }

    void SetMotionEvents(const MotionEventMaker& events) { mMotionEvents = &events; } // before Initialize
    const MotionTable& GetHumanMotions() const { return mHumanMotions; }
    const MorphMotionTable& GetMorphMotions() const { return mMorphMotions; } // of faces

    // First person, in OzeUIDataMgrItems.cpp. Who shares a screen has models of his own.
    static constexpr std::size_t kMostViews = 2;
    enum FPRow { kRightArm, kLeftArm, kItem, kFPRowCount }; // each has bones and motions of its own
    struct FPArms {
        BFString name;
        BFRef<BFSkinnedModel> left, right;
    };
    struct FPMotionSet {
        BFString name;
        std::array<MotionTable, kFPRowCount> motions;
    };
    struct FPItem {
        BFString name;
        std::vector<BFRef<BFSkinnedModel>> levels; // as held, and as seen through the sight
        BFRef<BFModelNode> model;                  // of one that has no bones
        const FPMotionSet* motions = nullptr;
    };
    struct FPItemSource {
        BFString file, motionSet;
        bool isCharacter = true, hasOneLevel = false, isLoaded = true;
    };

    // Each loads what is new, and answers its number; -1 when a file is missing.
    int LoadFPArms(const BFString& name, const CharacterLoader::Textures* textures);
    int CreateFPItem(const FPItemSource& source);
    bool FindArms(const BFString& name, std::uint32_t& index) const;
    bool FindFPItem(const BFString& name, std::uint32_t& index) const;
    bool FindFPMotionSet(const BFString& name, std::uint32_t& index) const;
    const FPArms& GetFPArms(std::size_t view, std::size_t index) const { return mViews[view].arms[index]; }
    const FPItem& GetFPItem(std::size_t view, std::size_t index) const { return mViews[view].items[index]; }
    void ReleaseData();

    // Signs of the HUD, kept so that none has to be read while people play. Sides are 1 for Corvale, else
    // that of the mercenaries.
    void LoadTeamGraphic(int side);
    BFSurface* GetTeamGraphic(int side) const { return mTeamGraphics[side == 1 ? 0 : 1].Get(); }
    BFSurface* GetSniperIndicator(); // which it loads
    void ReleaseTeamGraphics() { mTeamGraphics = {}; }

protected:
    int InitHandlers() override { return 0; }

private:
    friend class BFSingleton<OzeUIDataMgr>;
    OzeUIDataMgr() = default;

    struct View {                                                  // of a local player
        std::array<std::shared_ptr<SkeletonInstance>, 2> armBones; // which all arms share: right, left
        std::vector<FPArms> arms;
        std::vector<FPItem> items;
    };
    static std::size_t GetViewCount();
    static BFRef<BFSkinnedModel> LoadCharacterModel(const BFString& file,
                                                    std::shared_ptr<SkeletonInstance>& bones,
                                                    const CharacterLoader::Textures* textures);
    const FPMotionSet& GetFPMotionSet(const BFString& name);

    const MotionEventMaker* mMotionEvents = nullptr;
    MotionTable mHumanMotions;
    MorphMotionTable mMorphMotions;
    std::array<View, kMostViews> mViews;
    std::vector<std::unique_ptr<FPMotionSet>> mFPMotionSets;
    std::array<BFRef<BFSurface>, 2> mTeamGraphics;
    BFRef<BFSurface> mSniperIndicator;
};
