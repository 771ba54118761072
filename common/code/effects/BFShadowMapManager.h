#pragma once

#include "common/code/core/BFRef.h"
#include "common/code/effects/passes/ScreenPass.h"
#include "common/code/scene/view/BFCamera.h"

class Actor;
class BFLightNode;
class BFPCPrimitive;
class BFRoom;
class BFSurface;

// Real shadows: who casts one is drawn from where the light is, and what that light does not see behind him
// becomes darker.
class BFShadowMapManager {
public:
    explicit BFShadowMapManager(std::uint32_t size); // of the map, which all casters use in turn
    ~BFShadowMapManager();

    struct ShadowCaster {
        Actor* actor;
        BFLightNode* light;
        BFRoom* receiver;
        bool shadesItself;
        float strength = 1;
    };
    void AddCaster(const ShadowCaster& caster) { mCasters.push_back(caster); } // for the next picture
    void ClearCasters() { mCasters.clear(); }
    void RenderShadows(const BFCamera& camera); // onto what stands

private:
    void SetupLightCamera(const ShadowCaster& caster);
    void DrawMap(const ShadowCaster& caster);
    bool IsReached(const BFSphere& bounds) const;
    std::vector<BFRoom*> FindReceivers(const ShadowCaster& caster) const;
    void DrawReceivers(const ShadowCaster& caster, const std::vector<BFRoom*>& rooms, const BFCamera& camera);
    void ShowMap() const;

    BFRef<BFSurface> mColours, mDepths;
    BFRef<BFPCPrimitive> mMaterial;
    ScreenPass mView; // of the map, for developers
    BFCamera mLightCamera;
    float mRange = 0; // of the shadow, from the light camera on
    std::vector<ShadowCaster> mCasters;
};
