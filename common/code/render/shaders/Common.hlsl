// Shared by all shaders. Vertices, lights and the camera are in object space. Texture coordinates n belong to
// texture stage n unless a file says otherwise. Macros such as FOG_ON, SKINNED and GREY select the variants
// of a shader.

float4x4 g_mWVP : register(c4);      // object to clip space
float4 g_CamPos : register(c8);      // camera position
float4 g_FogParams : register(c9);   // x: distance where the fog begins, y: where it is opaque
float4 g_FogColor : register(c10);
float4 g_Lights[12] : register(c11);
float4x3 g_mBones[23] : register(c24);

struct Corner {
    float4 place : POSITION;
    float3 normal : NORMAL;
    float4 color : COLOR0;
    float2 uv0 : TEXCOORD0;
    float2 uv1 : TEXCOORD1;
    float2 uv2 : TEXCOORD2;
    float4 bones : BLENDINDICES; // indices of three bones
    float3 weights : BLENDWEIGHT;
    float3 tangent : TANGENT;
    float3 binormal : BINORMAL;
};

struct Seen { // output of the vertex shader
    float4 place : POSITION;
    float4 color : COLOR0;
    float4 t0 : TEXCOORD0;
    float4 t1 : TEXCOORD1;
    float4 t2 : TEXCOORD2;
    float4 t3 : TEXCOORD3;
    float4 t4 : TEXCOORD4;
    float fog : FOG; // 1: no fog
};

void Pose(inout Corner corner)
{
#ifdef SKINNED
    const int4 bones = D3DCOLORtoUBYTE4(corner.bones);
    const float4x3 bone = g_mBones[bones.x] * corner.weights.x + g_mBones[bones.y] * corner.weights.y
        + g_mBones[bones.z] * corner.weights.z;
    corner.place = float4(mul(corner.place, bone), 1);
    corner.normal = mul(corner.normal, (float3x3)bone);
#endif
}

float Clearness(Corner corner)
{
    const float distance = length(g_CamPos.xyz - corner.place.xyz);
    return saturate((g_FogParams.y - distance) / (g_FogParams.y - g_FogParams.x));
}

Seen Show(Corner corner)
{
    Seen seen;
    seen.place = mul(corner.place, g_mWVP);
    seen.color = corner.color;
    seen.t0 = float4(corner.uv0, 0, 1);
    seen.t1 = float4(corner.uv1, 0, 1);
    seen.t2 = float4(corner.uv2, 0, 1);
    seen.t3 = 0;
    seen.t4 = 0;
#if FOG_ON
    seen.fog = Clearness(corner);
#else
    seen.fog = 1;
#endif
    return seen;
}

// Final colour of a pixel. The monochrome view (GREY) turns it into a slightly green luminance.
float4 Paint(float4 color)
{
#ifdef GREY
    const float brightness = dot(saturate(color.rgb), float3(0.3, 0.59, 0.11));
    color.rgb = brightness * float3(0.960784, 1.0, 0.898039);
#endif
    return color;
}
