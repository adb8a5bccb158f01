// Digests and the old cipher that stored files still use. Neither protects anything by itself.
#pragma once
#include "stage/core/bytes.h"
#include <memory>

struct evp_md_ctx_st;

namespace stage {

// 32 small hexadecimal digits.
std::string md5(BytesView bytes);

std::string md5OfFile(const std::string& path);

// The same of what comes in pieces.
class Md5 {
public:
    Md5();
    void add(BytesView piece);
    std::string text() const;

private:
    std::shared_ptr<evp_md_ctx_st> m_context;
};

// DES in CBC mode with PKCS#7 padding. Key and start vector have 8 bytes each, anything else is an argument error.
Bytes encryptDes(BytesView plain, std::string_view key, std::string_view start);
// What doesn't decipher is a format error.
Bytes decryptDes(BytesView secret, std::string_view key, std::string_view start);

} // namespace stage
