#include "code/simulation/OzeSimController.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/SimVectorPairRecord.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/human/SimHumanStateUpdate.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/items/HandHeldItem.h"
#include "code/simulation/items/ProjectileItem.h"
#include "code/simulation/objects/SimAdvertisement.h"
#include "code/simulation/objects/SimCTFObject.h"
#include "code/simulation/objects/SimDestructible.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/simulation/objects/SimExplosive.h"
#include "code/simulation/objects/SimFluidContainer.h"
#include "code/simulation/objects/SimGlass.h"
#include "code/simulation/objects/SimHelicopter.h"
#include "code/simulation/objects/SimManipulatableObject.h"
#include "code/simulation/objects/SimProjectile.h"
#include "code/simulation/objects/SimProjectileStateUpdate.h"
#include "code/simulation/objects/SimSecurityCamera.h"
#include "code/simulation/objects/SimSoftBody.h"
#include "code/simulation/objects/SimTarget.h"
#include "common/code/framework/BFClassUtils.h"

int OzeSimulationMgr::InitCreators()
{
    BFClassUtils& classes = *BFClassUtils::Get();
    classes.RegisterClass<OzeSimController>(OzeSimController::kClassID);
    classes.RegisterClass<SimHuman>(SimHuman::kClassID);
    classes.RegisterClass<SimHumanState>();
    classes.RegisterClass<SimHumanStateUpdate>();
    classes.RegisterClass<SimVectorPairRecord>();
    classes.RegisterClass<SimDynamic>(SimDynamic::kClassID);
    classes.RegisterClass<SimDoor>(SimDoor::kClassID);
    classes.RegisterClass<SimGlass>(SimGlass::kClassID);
    classes.RegisterClass<SimFluidContainer>(SimFluidContainer::kClassID);
    classes.RegisterClass<SimTarget>(SimTarget::kClassID);
    classes.RegisterClass<SimDestructible>(SimDestructible::kClassID);
    classes.RegisterClass<SimManipulatableObject>(SimManipulatableObject::kClassID);
    classes.RegisterClass<SimSecurityCamera>(SimSecurityCamera::kClassID);
    classes.RegisterClass<SimCTFObject>(SimCTFObject::kClassID);
    classes.RegisterClass<SimAdvertisement>(SimAdvertisement::kClassID);
    classes.RegisterClass<SimHelicopter>(SimHelicopter::kClassID);
    classes.RegisterClass<SimSoftBody>(SimSoftBody::kClassID);
    classes.RegisterClass<SimExplosive>(SimExplosive::kClassID);
    classes.RegisterClass<SimProjectile>(SimProjectile::kClassID);
    classes.RegisterClass<SimProjectileState>(SimProjectileState::kClassID);
    classes.RegisterClass<SimProjectileStateUpdate>(SimProjectileStateUpdate::kClassID);
    classes.RegisterClass<Firearm>(Firearm::kClassID);
    classes.RegisterClass<ProjectileItem>(ProjectileItem::kClassID);
    classes.RegisterClass<HandHeldItem>(HandHeldItem::kClassID);
    return 0;
}
