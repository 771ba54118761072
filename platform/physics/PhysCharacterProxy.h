#pragma once

#include "platform/physics/PhysPhantom.h"

struct PhysProxyPlane {
    BFVector3 normal;
    float distance;
    PhysHit hit;
    bool enabled = true;
};

class PhysProxyListener {
public:
    virtual ~PhysProxyListener() = default;
    virtual void ProcessPlanes(std::vector<PhysProxyPlane>& planes) = 0;
};

struct PhysProxyInfo {
    BFVector3 position, up;
    float keepDistance = 0.02f, slope = 0.3f;
    int iterations = 4;
    PhysPhantom* phantom = nullptr;
};

// Character controller: moves a phantom and slides it along obstacles.
class PhysCharacterProxy : public BFCounted {
public:
    explicit PhysCharacterProxy(const PhysProxyInfo& info);

    const BFVector3& GetPosition() const { return mPosition; }
    const BFVector3& GetVelocity() const { return mVelocity; }
    void SetPosition(const BFVector3& position);
    void SetVelocity(const BFVector3& velocity) { mVelocity = velocity; }
    void SetCollector(PhysHitCollector* accept) { mAccept = accept; } // AcceptObject selects obstacles
    void SetListener(PhysProxyListener* listener) { mListener = listener; }
    void Integrate(float dt);
    bool IsWedged() const; // between obstacles on opposite sides, so that it can't move

private:
    std::vector<PhysProxyPlane> FindPlanes(float distance) const; // of obstacles within this distance

    PhysProxyInfo mInfo;
    BFRef<PhysPhantom> mPhantom;
    BFVector3 mPosition, mVelocity;
    PhysHitCollector* mAccept = nullptr;
    PhysProxyListener* mListener = nullptr;
};
