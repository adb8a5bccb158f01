/*
 * Gives hideSecrets() a text in each of several notations and compares the whole result, so that
 * what surrounds a secret is checked as strictly as the secret itself. The notations are JSON,
 * JSON nested as text, queries, program arguments and headers.
 */
#include "stage/core/secrets.h"
#include <gtest/gtest.h>

namespace stage {
namespace {

TEST(Secrets, AreBlankedInEveryForm) {
    const std::pair<const char*, const char*> cases[] = {
        // JSON, with quotes and backslashes in the value, numbers, trees
        {R"({"token":"s3c","id":5})", R"({"token":"***","id":5})"},
        {R"({"roomToken" : "s\"3\\", "passwordHash":"s3c"})", R"({"roomToken" : "***", "passwordHash":"***"})"},
        {R"({"roomToken":1234,"id":5})", R"({"roomToken":null,"id":5})"},
        {R"({"tokens":["s3c",{"a":"s}3"}],"id":5})", R"({"tokens":null,"id":5})"},
        // JSON as text in JSON, once and twice
        {R"({"info":"{\"Token\":\"s3\\\"c\",\"id\":5}","n":1})", R"({"info":"{\"Token\":\"***\",\"id\":5}","n":1})"},
        {R"("{\"a\":\"{\\\"token\\\":\\\"s3c\\\",\\\"id\\\":5}\"}")",
         R"("{\"a\":\"{\\\"token\\\":\\\"***\\\",\\\"id\\\":5}\"}")"},
        {R"({"info":"{\"token\":\"s3)", R"({"info":"{\"token\":\"***)"},
        // queries
        {"https://a.b/c?access_token=s3c&id=5 done", "https://a.b/c?access_token=***&id=5 done"},
        {"https://a.b/?to=http%3A%2F%2Fc%3Ftoken%3Ds3c&id=5", "https://a.b/?to=http%3A%2F%2Fc%3Ftoken***&id=5"},
        {R"({login(token:"s3c", input:{password: "s 3", id: 5}){ok}})",
         R"({login(token:"***", input:{password: "***", id: 5}){ok}})"},
        {R"({"url":"a?token\u003ds3c\u0026id=5"})", R"({"url":"a?token\u003d***\u0026id=5"})"},
        // program arguments
        {"client -password s&3\"c -map x", "client -password *** -map x"},
        {"client --token=s3c -map x", "client --token=*** -map x"},
        {R"(["-roomToken","s3c","-map"])", R"(["-roomToken","***","-map"])"},
        // headers
        {"Authorization: Bearer s3c.d-e_f\nAccept: */*", "Authorization: Bearer ***\nAccept: */*"},
        {R"({"Authorization":"Bearer s3c","Accept":"a"})", R"({"Authorization":"Bearer ***","Accept":"a"})"},
        {R"({"Authorization":"Bearer ","Accept":"a"})", R"({"Authorization":"Bearer ","Accept":"a"})"},
        {"token: bearer s3c", "token: bearer ***"},
        // nothing to hide
        {"the token has expired, 50% of the passwords too", "the token has expired, 50% of the passwords too"},
        {"token", "token"},
        {"", ""},
    };
    for (const auto& [text, expected] : cases) {
        EXPECT_EQ(hideSecrets(text), expected);
        // Hiding twice must change nothing more: a mask or a null is left as it is, so text may
        // pass through here repeatedly.
        EXPECT_EQ(hideSecrets(expected), expected);
    }
}

} // namespace
} // namespace stage
