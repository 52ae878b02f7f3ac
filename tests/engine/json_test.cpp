/*
 * Checks the program's own JSON printer against the library's output, and the reading of a single
 * top-level member against a full parse.
 */
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "engine/core/json_member.h"

TEST(Json, IsWrittenAsTheLibraryDoes) {
    const std::string broken = "\xff half a letter \xc3";
    for (const Json& json :
         {Json(nullptr), Json::object(), Json::array(), Json::parse(R"({"a":{},"b":[],"c":[[],{"d":null}]})"),
          Json({0, -7, INT64_MIN, INT64_MAX, UINT64_MAX, true, false, 1.0, 0.1, -2.5e30, 1e-7}),
          Json({"", "plain", "\"quoted\" \\ \n\t\x01\x7f", "Žluťoučký 勇者", broken}),
          Json({{"key \"of\" ü", 1}, {"", 2}})})
        EXPECT_EQ(JsonTree::Print(json), json.dump(-1, ' ', false, Json::error_handler_t::replace));
}

TEST(Json, OneMemberIsReadWithoutTheOthers) {
    const std::string text = R"({"a":{"b":[1,{"b":2}]},"b":{"c":[{"a":3},[]],"d":"x"},"e":[{"b":4}],"f":5})";
    const Json whole = Json::parse(text);
    for (const char* key : {"a", "b", "e", "f"}) EXPECT_EQ(ParseMember(text, key), Json({{key, whole[key]}}));
    EXPECT_EQ(ParseMember(text, "c"), Json::object());
    // Without its last four characters the text ends inside the key "f". That is noticed even
    // though the wanted member "a" stands whole before it.
    EXPECT_THROW(ParseMember(text.substr(0, text.size() - 4), "a"), Json::exception);
}
