#include "code/simulation/objects/ForceSource.h"

#include <vector>

namespace {

std::vector<ForceSource*>& GetSources()
{
    static std::vector<ForceSource*> sources;
    return sources;
}

} // namespace

void ForceSource::SetRegistered(bool on)
{
    if (on == mIsRegistered) {
        return;
    }
    mIsRegistered = on;
    if (on) {
        GetSources().insert(GetSources().begin(), this);
    } else {
        std::erase(GetSources(), this);
    }
}

bool ForceSource::FindForce(const BFVector3& point, Force& force)
{
    for (const ForceSource* const source : GetSources()) {
        if (source->GetForce(point, force)) {
            return true;
        }
    }
    return false;
}
