#include "common/code/ui/BFScreenMetrics.h"

#include "common/code/scene/view/BFRenderer.h"

BFScreenMetrics& BFScreenMetrics::Get()
{
    static BFScreenMetrics metrics;
    return metrics;
}

void BFScreenMetrics::SetDisplaySize(float width, float height)
{
    view = {0, 0, width, height};
    displayWidth = width;
    displayHeight = height;
}

void BFScreenMetrics::Refresh()
{
    const BFRenderer* const renderer = BFRenderer::Get();
    const BFRect viewport = renderer ? renderer->GetViewData().viewport : BFRect();
    if (viewport.minX < viewport.maxX && viewport.minY < viewport.maxY) { // empty before the first frame
        view = {viewport.minX, viewport.minY, viewport.maxX, viewport.maxY};
    }
}
