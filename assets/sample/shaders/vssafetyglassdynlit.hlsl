// Panes and shards of safety glass, lit dynamically. The cracks have their own texture coordinates.

#include "lights.hlsl"

Seen main(Corner corner)
{
    return Show(corner);
}
