#include "stage/core/digest.h"
#include "stage/core/error.h"
#include <fstream>
#include <memory>
#include <openssl/evp.h>

namespace stage {
namespace {

Bytes runDes(BytesView input, std::string_view key, std::string_view start, bool encrypt) {
    if (key.size() != 8 || start.size() != 8) throw ArgumentError("a DES key and its start vector have 8 bytes each");
    // OpenSSL 3 has single DES switched off. Triple DES with one key three times is the same cipher.
    const std::string keys = std::string(key) + std::string(key) + std::string(key);
    const std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX*)> context(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    Bytes output(input.size() + 8);
    int count = 0;
    int rest = 0;
    if (!EVP_CipherInit_ex(context.get(), EVP_des_ede3_cbc(), nullptr, asBytes(keys).data(), asBytes(start).data(),
                           encrypt) ||
        !EVP_CipherUpdate(context.get(), output.data(), &count, input.data(), int(input.size())) ||
        !EVP_CipherFinal_ex(context.get(), output.data() + count, &rest))
        throw FormatError("the data cannot be deciphered");
    output.resize(std::size_t(count + rest));
    return output;
}

} // namespace

std::string md5(BytesView bytes) {
    Md5 digest;
    digest.add(bytes);
    return digest.text();
}

std::string md5OfFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    if (!file) throw NotFound("cannot read " + path);
    Md5 digest;
    Bytes piece(1 << 16);
    while (file.read(reinterpret_cast<char*>(piece.data()), std::streamsize(piece.size())), file.gcount() > 0)
        digest.add(BytesView(piece).first(std::size_t(file.gcount())));
    return digest.text();
}

Md5::Md5() : m_context(EVP_MD_CTX_new(), EVP_MD_CTX_free) {
    if (!EVP_DigestInit_ex(m_context.get(), EVP_md5(), nullptr)) throw NotSupported("this system has no MD5");
}

void Md5::add(BytesView piece) { EVP_DigestUpdate(m_context.get(), piece.data(), piece.size()); }

std::string Md5::text() const {
    const std::unique_ptr<EVP_MD_CTX, void (*)(EVP_MD_CTX*)> end(EVP_MD_CTX_new(), EVP_MD_CTX_free); // more may come
    EVP_MD_CTX_copy_ex(end.get(), m_context.get());
    std::uint8_t digest[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    EVP_DigestFinal_ex(end.get(), digest, &size);
    std::string text;
    for (const std::uint8_t byte : BytesView(digest, size)) {
        text += "0123456789abcdef"[byte >> 4];
        text += "0123456789abcdef"[byte & 15];
    }
    return text;
}

Bytes encryptDes(BytesView plain, std::string_view key, std::string_view start) {
    return runDes(plain, key, start, true);
}

Bytes decryptDes(BytesView secret, std::string_view key, std::string_view start) {
    return runDes(secret, key, start, false);
}

} // namespace stage
