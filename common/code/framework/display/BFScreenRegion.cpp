#include "common/code/framework/display/BFScreenRegion.h"

#include "common/code/framework/display/BFDisplayMgr.h"

#include <algorithm>

namespace {

int gLeft = 0, gTop = 0, gRight = 0, gBottom = 0;

} // namespace

void BFScreenRegion::Set(int left, int top, int right, int bottom)
{
    gLeft = left;
    gTop = top;
    gRight = std::max(left, right);
    gBottom = std::max(top, bottom);
}

void BFScreenRegion::SetFullScreen()
{
    const BFDisplayMgr& display = *BFDisplayMgr::Get();
    Set(0, 0, display.GetWidth() - 1, display.GetHeight() - 1);
}

void BFScreenRegion::Confine(int& x, int& y)
{
    x = std::clamp(x, gLeft, gRight);
    y = std::clamp(y, gTop, gBottom);
}
