#pragma once

#include "common/code/core/BFRef.h"
#include "common/code/effects/passes/ScreenPass.h"
#include "common/code/scene/view/BFCamera.h"

class Actor;
class BFLightNode;
class BFPCPrimitive;
class BFRoom;
class BFSurface;

// Shadow mapping: renders each caster from the light's point of view and darkens what it hides from the
// light.
class BFShadowMapManager {
public:
    explicit BFShadowMapManager(std::uint32_t size); // width and height of the map, which casters use in turn
    ~BFShadowMapManager();

    struct ShadowCaster {
        Actor* actor;
        BFLightNode* light;
        BFRoom* receiver;
        bool shadesItself;
        float strength = 1;
    };
    void AddCaster(const ShadowCaster& caster) { mCasters.push_back(caster); } // for the next frame
    void ClearCasters() { mCasters.clear(); }
    void RenderShadows(const BFCamera& camera); // onto rooms and their actors

private:
    void SetupLightCamera(const ShadowCaster& caster);
    void DrawMap(const ShadowCaster& caster);
    bool IsReached(const BFSphere& bounds) const;
    std::vector<BFRoom*> FindReceivers(const ShadowCaster& caster) const;
    void DrawReceivers(const ShadowCaster& caster, const std::vector<BFRoom*>& rooms, const BFCamera& camera);
    void ShowMap() const;

    BFRef<BFSurface> mColours, mDepths;
    BFRef<BFPCPrimitive> mMaterial;
    ScreenPass mView; // shows the map to developers
    BFCamera mLightCamera;
    float mRange = 0; // distance from the light camera at which shadows end
    std::vector<ShadowCaster> mCasters;
};
