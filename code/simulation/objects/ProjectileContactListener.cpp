#include "code/simulation/objects/ProjectileContactListener.h"

#include "code/simulation/objects/SimGlass.h"
#include "code/simulation/objects/SurfaceMaterials.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/simcore/BFFilterWord.h"

void ProjectileContactListener::Attach(PhysBody* body)
{
    if (mBody) {
        mBody->RemoveListener(this);
    }
    mBody = body;
    if (body) {
        body->AddListener(this);
    }
    Clear();
}

void ProjectileContactListener::Clear()
{
    mNotes = {};
    mPane = -1;
}

void ProjectileContactListener::EndFrame(bool hasMoved)
{
    if (hasMoved && !mNotes.mIsInPane) {
        mPane = -1;
    }
    mNotes = {};
}

bool ProjectileContactListener::PassesGlass(const PhysContact& contact, const SimGlass& pane)
{
    if (mPane == pane.GetObjectID()) {
        mNotes.mIsInPane = true;
        return true;
    }
    const BFVector3 velocity = mBody->GetLinearVelocity();
    if (!IsAuthority(kPlayersTeam) || !pane.YieldsAt(velocity.Length())) {
        return false;
    }
    mPane = mNotes.mBrokenPane = pane.GetObjectID();
    mNotes.mIsInPane = true;
    mNotes.mPanePoint = contact.point;
    mNotes.mPaneDirection = velocity.GetNormalized();
    return true;
}

void ProjectileContactListener::OnContactAdded(PhysContact& contact)
{
    const std::size_t otherSide = contact.body[0] == mBody.Get() ? 1 : 0;
    const PhysBody& other = *contact.body[otherSide];
    if (other.GetFilterWord() & (kDestructible | kProp)) {
        const auto* const thing = dynamic_cast<OzeSimController*>(BFSimEntity::GetOwner(other));
        const auto* const pane = dynamic_cast<const SimGlass*>(thing);
        if (pane && PassesGlass(contact, *pane)) {
            contact.rejected = true;
            return;
        }
        mNotes.mHitObject = thing ? thing->GetObjectID() : -1;
    }
    mNotes.mMaterial = GetContactSurfaceMaterial(contact.side[otherSide]);
    mNotes.mHasHit = true;
}
