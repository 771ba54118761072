#pragma once

#include "common/code/core/BFBox.h"
#include "common/code/core/BFColor.h"
#include "common/code/core/BFString.h"

#include <functional>
#include <vector>

// Triangles that share a texture. Seen from the front, their corners go round counter-clockwise.
struct Mesh {
    struct Vertex {
        BFVector3 position, normal;
        BFVector2 texture;
        BFColor colour;    // light; 1 shows the texture as it is
        BFVector2 light{}; // coordinates in the light map
    };
    using Face = std::array<std::uint16_t, 3>;

    std::uint16_t Add(const Vertex& vertex);
    // Four corners, clockwise as seen from the front.
    void AddQuad(const std::array<std::uint16_t, 4>& corners);
    void AddFaces(const Mesh& part); // the part's vertices must be the last ones added

    BFString texture;
    BFString lightMap;         // replaces the vertex colours; empty: none
    BFString otherLightMap;    // used in the room's other lighting state; empty: none
    bool glows = false;        // bright in the dark, too
    std::uint8_t reflects = 0; // percent; only for flat meshes
    bool isDrawnFirst = false; // before all other transparent things, however near it is
    std::vector<Vertex> vertices;
    std::vector<Face> faces;
};

struct NamedPoint {
    BFString name;
    BFVector3 position;
};

struct ModelSource {
    BFString name;
    std::vector<Mesh> meshes;
    std::vector<NamedPoint> points;
    std::vector<BFBox> solids = {}; // boxes that approximate its parts
};

// A rectangle that may be cut into pieces. Across and up are its full sides; seen from the front, across
// points to the right.
struct Panel {
    BFVector3 corner, across, up;
    BFVector2 textureStart{}, textureSize = {1, 1};
    BFVector2 lightStart{}, lightSize{};

    BFVector3 GetNormal() const { return across.Cross(up).GetNormalized(); }
};

void AddPanel(Mesh& mesh, const Panel& panel, const BFColor& colour);
// Cuts the panel at these fractions of its sides. Pieces whose middle is in a hole are left out.
void AddPanel(Mesh& mesh, const Panel& panel, const std::vector<float>& cutsAcross,
              const std::vector<float>& cutsUp, const std::function<bool(const BFVector3& middle)>& isHole,
              const BFColor& colour);

void TidyCuts(std::vector<float>& cuts); // sorts them and merges near duplicates

BFBox GetBounds(const std::vector<BFBox>& boxes); // needs at least one box
BFBox Widen(const BFBox& box, float by);          // extends every side
std::array<Panel, 6> GetSides(const BFBox& box);  // seen from outside; the top is last
void AddBox(Mesh& mesh, const BFBox& box, const BFColor& colour);
// An upright plate along x with this outline in x and z, all of which must be visible from its first corner.
// Its edges are bevelled and look worn.
void AddPlate(Mesh& mesh, std::vector<BFVector2> outline, float fromY, float toY, float bevel,
              const BFColor& colour);
void AddCylinder(Mesh& mesh, const BFVector3& from, const BFVector3& to, float radius, float endRadius,
                 int sides, const BFColor& colour);
// A pipe, open at both ends.
void AddTube(Mesh& mesh, const BFVector3& from, const BFVector3& to, float radius, float bore, int sides,
             const BFColor& colour);
void AddSphere(Mesh& mesh, const BFVector3& centre, float radius, int sides, const BFColor& colour);
// A sky dome, seen from its middle: it reaches a little below the horizon.
void AddDome(Mesh& mesh, float radius, int sides, const BFColor& colour);
