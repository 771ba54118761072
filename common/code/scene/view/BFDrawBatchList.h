#pragma once

#include "common/code/render/material/BFBatchKey.h"
#include "common/code/scene/view/BFDrawInstance.h"

// Groups what the nodes of a camera hand over, so that the renderer changes its state once for a material.
class BFDrawBatchList {
public:
    void AddInstance(const BFCamera& camera, BFSceneNode& geometry, BFXformObject& node, bool second,
                     int category);
    void FlushBatches(BFCamera& camera); // draws the first list, then the second

    // Things that glow: a row for each way, in it a bucket for each colour. They stay until Reset, for the
    // effects to draw. A fading card brings a second piece of geometry.
    struct Overlay {
        BFDrawInstance instance;
        BFSceneNode* card;
    };
    struct Bucket {
        std::uint32_t colour;
        std::vector<Overlay> overlays;
    };
    struct Row {
        BFBatchKey key;
        std::vector<Bucket> buckets;
    };
    void AddOverlay(BFSceneNode& geometry, BFSceneNode* card, BFXformObject& node, const BFBatchKey& key,
                    int category);
    const std::vector<Row>& GetRows() const { return mRows; }
    static void DrawRow(BFCamera& camera, const Row& row); // its cards
    static void DrawRowBucket(BFCamera& camera, const Bucket& bucket);
    void Reset() { mRows.clear(); }

private:
    struct BFDrawBatch {
        BFPCPrimitive* material = nullptr;
        std::vector<BFPassEntry> lights;
        std::vector<BFDrawInstance> instances;
    };
    struct List { // keeps its batches from frame to frame, so that a frame like the last one needs no memory
        std::vector<BFDrawBatch> batches;
        std::size_t used = 0;
    };
    static void Draw(BFCamera& camera, BFDrawBatch& batch);

    std::array<List, 2> mLists;
    std::vector<Row> mRows;
};
