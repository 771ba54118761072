// Shared by all objects lit dynamically. Vertices and lights are in object space.

float4x4 g_mWVP : register(c4);
float4 g_CamPos : register(c8);
float4 g_FogParams : register(c9); // x: start, y: end
float4 g_Lights[12] : register(c11);

struct Corner {
    float4 place : POSITION;
    float3 normal : NORMAL;
    float4 color : COLOR0;
    float2 uv0 : TEXCOORD0;
    float2 uv1 : TEXCOORD1;
    float4 bones : BLENDINDICES; // indices of three bones
    float3 weights : BLENDWEIGHT;
};

struct Seen {
    float4 place : POSITION;
    float4 color : COLOR0;
    float4 t0 : TEXCOORD0;
    float4 t1 : TEXCOORD1;
    float4 t2 : TEXCOORD2;
    float fog : FOG; // 1: no fog
};

// NUM_DIR_LIGHTS, NUM_POINT_LIGHTS and NUM_SPOT_LIGHTS are the numbers of lights after the ambient one. 0.5
// is full brightness, so that a surface can be brighter than its texture.
float3 Light(float3 place, float3 normal)
{
    float3 light = g_Lights[0].rgb;
    int at = 1;
    for (int d = 0; d < NUM_DIR_LIGHTS; ++d) { // direction, colour
        light += max(dot(normal, -g_Lights[at].xyz), 0) * g_Lights[at + 1].rgb;
        at += 2;
    }
    for (int p = 0; p < NUM_POINT_LIGHTS; ++p) { // position, colour
        const float3 way = g_Lights[at].xyz - place;
        const float distance = length(way);
        light += max(dot(normal, way), 0) / (distance * distance * distance) * g_Lights[at + 1].rgb;
        at += 2;
    }
    for (int s = 0; s < NUM_SPOT_LIGHTS; ++s) { // position, direction, colour and cosine of half the cone
        const float3 way = g_Lights[at].xyz - place;
        const float distance = length(way);
        const float border = g_Lights[at + 2].w;
        const float inCone = max(dot(-g_Lights[at + 1].xyz, way) / distance - border, 0) / (1 - border);
        light += inCone * max(dot(normal, way), 0) / (distance * distance * distance) * g_Lights[at + 2].rgb;
        at += 3;
    }
    return light * 0.5;
}

float Fog(float3 place)
{
#if FOG_ON
    const float distance = length(g_CamPos.xyz - place);
    return saturate((g_FogParams.y - distance) / (g_FogParams.y - g_FogParams.x));
#else
    return 1;
#endif
}

Seen Show(Corner corner)
{
    Seen seen;
    seen.place = mul(corner.place, g_mWVP);
    seen.color = float4(Light(corner.place.xyz, corner.normal), 1) * corner.color;
    seen.t0 = float4(corner.uv0, 0, 1);
    seen.t1 = float4(corner.uv1, 0, 1);
    seen.t2 = 0;
    seen.fog = Fog(corner.place.xyz);
    return seen;
}
