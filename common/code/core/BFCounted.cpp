#include "common/code/core/BFCounted.h"

void BFCounted::Recycle() // not inline: g++ 12 would warn of a delete that never happens
{
    delete this;
}
