#pragma once

#include "platform/physics/PhysShape.h"

class PhysWorld;

// Base of bodies and phantoms: a shape placed in a world, with a filter word and properties for the game.
class PhysCollidable : public BFCounted {
public:
    struct Impl;

    ~PhysCollidable() override;
    bool IsPhantom() const { return mIsPhantom; }
    PhysWorld* GetWorld() const { return mWorld; }
    PhysShape* GetShape() const { return mShape.Get(); }
    PhysTransform GetTransform() const;
    BFBox GetBox() const;
    std::uint32_t GetFilterWord() const { return mFilterWord; } // 0-15 categories, 16-20 layer, 21-31 group
    void SetFilterWord(std::uint32_t word);

    // Property 0 is the owner. It is stored separately because every ray reads it.
    void SetProperty(std::uint32_t key, void* value);
    void RemoveProperty(std::uint32_t key);
    bool HasProperty(std::uint32_t key) const;
    void* GetProperty(std::uint32_t key) const { return key == 0 ? mOwner : FindProperty(key); }
    Impl& GetImpl() const { return *mImpl; }

protected:
    PhysCollidable(PhysShape* shape, std::uint32_t filterWord, bool isPhantom);

    friend class PhysWorld;
    BFRef<PhysShape> mShape;
    PhysWorld* mWorld = nullptr;
    std::unique_ptr<Impl> mImpl;

private:
    void* FindProperty(std::uint32_t key) const;

    std::uint32_t mFilterWord;
    bool mIsPhantom;
    bool mHasOwner = false;
    void* mOwner = nullptr;
    std::vector<std::pair<std::uint32_t, void*>> mProperties;
};
