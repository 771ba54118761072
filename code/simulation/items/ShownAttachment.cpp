#include "code/simulation/items/ShownAttachment.h"

#include "code/simulation/items/Firearm.h"
#include "common/code/scene/nodes/BFGroupNode.h"

#include <algorithm>

namespace {

constexpr const char* kName = "attachment"; // names the node, as guns may share the model

} // namespace

void ShowAttachment(BFGroupNode& holder, const Item* gun)
{
    const auto* const firearm = dynamic_cast<const Firearm*>(gun);
    const BFRef<BFXformObject> model(firearm ? firearm->GetAttachment().Get() : nullptr);
    const auto shown = std::ranges::find_if(holder.GetChildren(), [](const BFRef<BFXformObject>& child) {
        return child->AsGroup() && child->AsGroup()->GetName().View() == kName;
    });
    BFRef<BFGroupNode> node(shown == holder.GetChildren().end() ? nullptr : (*shown)->AsGroup());
    if (node && (!model || node->GetChildren().front() != model)) {
        holder.RemoveChild(*node);
        node = {};
    }
    if (!model) {
        return;
    }
    if (!node) {
        node = CreateSceneNode();
        node->SetName(kName);
        node->AddChild(model);
        holder.AddChild(BFRef<BFXformObject>(node.Get()));
    }
    if (const BFHelperPoint* const point = firearm->GetSightPoint()) {
        node->SetPosition(point->position);
        node->SetOrientation(point->orientation);
    }
}
