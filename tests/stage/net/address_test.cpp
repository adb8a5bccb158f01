/*
 * Checks how text is escaped for use within an address, and how the scheme and authority are cut
 * from its front.
 */
#include "stage/core/error.h"
#include "stage/net/address.h"
#include <gtest/gtest.h>

using namespace stage;

TEST(Address, TextIsEscapedAsAPartOfIt) {
    EXPECT_EQ(escaped("aZ09-._~"), "aZ09-._~");
    // Bytes are escaped, not letters: é has two in UTF-8.
    EXPECT_EQ(escaped("a b&c=d/é%"), "a%20b%26c%3Dd%2F%C3%A9%25");
}

TEST(Address, SchemeAndAuthorityAreItsFirstPart) {
    EXPECT_EQ(schemeAndAuthority("https://api.example.org:8080/graphql?a=://b"), "https://api.example.org:8080");
    EXPECT_EQ(schemeAndAuthority("http://[::1]"), "http://[::1]");
    EXPECT_EQ(schemeAndAuthority("http://a?b"), "http://a");
    for (const char* bad : {"", "api.example.org/graphql", "://x", "https:///path"})
        EXPECT_THROW(schemeAndAuthority(bad), FormatError) << bad;
}
