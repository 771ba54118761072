// Objects without a texture, lit by the lights of the scene.

#include "lights.hlsl"

Seen main(Corner corner)
{
    return Show(corner);
}
