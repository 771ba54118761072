// People: each vertex follows three bones and is lit dynamically.

#include "lights.hlsl"

float4x3 g_mBones[23] : register(c24);

Seen Skin2DTex1(Corner corner)
{
    const int4 bones = D3DCOLORtoUBYTE4(corner.bones);
    const float4x3 bone = g_mBones[bones.x] * corner.weights.x + g_mBones[bones.y] * corner.weights.y
        + g_mBones[bones.z] * corner.weights.z;
    corner.place = float4(mul(corner.place, bone), 1);
    corner.normal = mul(corner.normal, (float3x3)bone);
    return Show(corner);
}
