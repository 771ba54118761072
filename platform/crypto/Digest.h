#pragma once

#include <cstddef>
#include <memory>
#include <span>

struct evp_md_ctx_st;

namespace crypto {

class Digest {
public:
    enum Kind { Md5, Sha1 };
    explicit Digest(Kind kind);
    ~Digest();

    void Reset();
    void Update(std::span<const std::byte> bytes);
    void Final(std::span<std::byte> digest); // GetSize() bytes; only Reset may follow
    std::size_t GetSize() const { return mKind == Md5 ? 16 : 20; }

private:
    struct Free {
        void operator()(evp_md_ctx_st* context) const;
    };
    std::unique_ptr<evp_md_ctx_st, Free> mContext;
    Kind mKind;
};

void FillRandom(std::span<std::byte> bytes); // cryptographically secure
void Wipe(std::span<std::byte> bytes);       // never optimised away

} // namespace crypto
