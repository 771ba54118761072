// Panes and shards of safety glass, lit by the lights of the scene. The cracks have coordinates of their own.

#include "lights.hlsl"

Seen main(Corner corner)
{
    return Show(corner);
}
