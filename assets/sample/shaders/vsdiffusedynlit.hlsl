// Untextured objects, lit dynamically.

#include "lights.hlsl"

Seen main(Corner corner)
{
    return Show(corner);
}
