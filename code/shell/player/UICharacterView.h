#pragma once

#include "code/simulation/human/HumanGear.h"
#include "common/code/animation/BFMorphManager.h"
#include "common/code/scene/view/BFSceneCamera.h"
#include "common/code/ui/BFArea.h"

#include <memory>

class ActorData;
class OzePlayerLook;
class BFLightNode;
class BFModelNode;

// Shows a soldier with a gun in the menus, in a scene of its own.
class UICharacterView {
public:
    enum class Target { Whole, Face, Arm };

    explicit UICharacterView(const ActorData& actor);
    // Null when a file is missing.
    static std::unique_ptr<UICharacterView> LoadUICharacter(const BFString& modelFile,
                                                            const BFString& gameFile);
    // Also loads stock characters.
    static std::unique_ptr<UICharacterView> LoadCustomCharacter(const OzePlayerLook& look);
    ~UICharacterView();
    UICharacterView(const UICharacterView&) = delete;
    UICharacterView& operator=(const UICharacterView&) = delete;

    void LoadUIGunModel(const BFString& gun, std::uint32_t configuration); // replaces the current one
    void FrameCharacter(Target target, float distance);                    // points the camera at the target
    void DrawCharacterView(const BFArea& place);                           // `place`: fractions of the screen

private:
    void Move();

    std::array<BFRef<BFLightNode>, 2> mLights;
    BFRef<BFGroupNode> mRoot, mHand;
    BFRef<BFModelNode> mGun;
    MotionManager mBody;
    BFMorphManager mFace;
    HumanGear mGear;
    BFSceneCamera mCamera;
};
