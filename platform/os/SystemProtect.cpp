#include "platform/os/System.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <fcntl.h>
#include <filesystem>
#include <optional>
#include <sodium.h>
#include <sys/file.h>
#include <unistd.h>

namespace {

using Key = std::array<unsigned char, crypto_secretbox_KEYBYTES>;
using Nonce = std::array<unsigned char, crypto_secretbox_NONCEBYTES>;

std::filesystem::path GetDataFolder()
{
    const char* data = std::getenv("XDG_DATA_HOME");
    if (data && *data == '/') {
        return std::filesystem::path(data) / "brimwall";
    }
    const char* home = std::getenv("HOME");
    return std::filesystem::path(home ? home : "/") / ".local/share/brimwall";
}

// Stays open and locked, so that programs that start at the same time agree on one key.
class KeyFile {
public:
    explicit KeyFile(int flags)
    {
        const std::filesystem::path folder = GetDataFolder();
        if (flags & O_CREAT) {
            std::error_code error; // open reports the failure
            std::filesystem::create_directories(folder, error);
        }
        mFile = open((folder / "key").c_str(), flags | O_CLOEXEC, S_IRUSR | S_IWUSR);
        if (mFile >= 0) {
            flock(mFile, flags & O_CREAT ? LOCK_EX : LOCK_SH);
        }
    }
    ~KeyFile()
    {
        if (mFile >= 0) {
            close(mFile);
        }
    }
    KeyFile(const KeyFile&) = delete;
    KeyFile& operator=(const KeyFile&) = delete;

    std::optional<Key> Read() const
    {
        std::array<unsigned char, sizeof(Key) + 1> bytes; // one more, to detect longer files
        if (pread(mFile, bytes.data(), bytes.size(), 0) != sizeof(Key)) {
            return std::nullopt;
        }
        Key key;
        std::copy_n(bytes.begin(), key.size(), key.begin());
        return key;
    }

    std::optional<Key> Create() const
    {
        Key key;
        randombytes_buf(key.data(), key.size());
        const bool written = ftruncate(mFile, 0) == 0 &&
                             pwrite(mFile, key.data(), key.size(), 0) == ssize_t(key.size()) &&
                             fsync(mFile) == 0;
        return written ? std::optional(key) : std::nullopt;
    }

private:
    int mFile;
};

unsigned char* Bytes(std::string& text)
{
    return reinterpret_cast<unsigned char*>(text.data());
}

} // namespace

// The text is the nonce followed by the encrypted secret.
std::string Protect(std::string_view secret)
{
    if (sodium_init() < 0) {
        return {};
    }
    const KeyFile file(O_RDWR | O_CREAT);
    std::optional<Key> key = file.Read();
    if (!key) {
        key = file.Create(); // also replaces a damaged one, whose secrets are already lost
    }
    if (!key) {
        return {};
    }
    Nonce nonce;
    randombytes_buf(nonce.data(), nonce.size());
    std::string sealed(nonce.begin(), nonce.end());
    sealed.resize(nonce.size() + crypto_secretbox_MACBYTES + secret.size());
    crypto_secretbox_easy(Bytes(sealed) + nonce.size(), reinterpret_cast<const unsigned char*>(secret.data()),
                          secret.size(), nonce.data(), key->data());
    std::string text(sodium_base64_ENCODED_LEN(sealed.size(), sodium_base64_VARIANT_ORIGINAL), '\0');
    sodium_bin2base64(text.data(), text.size(), Bytes(sealed), sealed.size(), sodium_base64_VARIANT_ORIGINAL);
    text.pop_back(); // the terminating zero
    return text;
}

bool Unprotect(std::string_view text, std::string& secret)
{
    std::string sealed(text.size(), '\0');
    std::size_t size = 0;
    if (sodium_init() < 0 ||
        sodium_base642bin(Bytes(sealed), sealed.size(), text.data(), text.size(), nullptr, &size, nullptr,
                          sodium_base64_VARIANT_ORIGINAL) != 0 ||
        size < sizeof(Nonce) + crypto_secretbox_MACBYTES) {
        return false;
    }
    const std::optional<Key> key = KeyFile(O_RDONLY).Read();
    std::string opened(size - sizeof(Nonce) - crypto_secretbox_MACBYTES, '\0');
    if (!key || crypto_secretbox_open_easy(Bytes(opened), Bytes(sealed) + sizeof(Nonce), size - sizeof(Nonce),
                                           Bytes(sealed), key->data()) != 0) {
        return false;
    }
    secret = opened;
    return true;
}
