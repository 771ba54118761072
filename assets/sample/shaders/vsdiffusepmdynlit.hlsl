// Textured objects, lit by the lights of the scene.

#include "lights.hlsl"

Seen main(Corner corner)
{
    return Show(corner);
}
