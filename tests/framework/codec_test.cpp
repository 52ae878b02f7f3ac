/*
 * Checks the helpers that pack, format, store and encrypt text. Backups are compressed, read back
 * and then damaged in known and random ways, to show that each fault is refused with its own
 * reason. The file tests work in a temporary folder and watch the log, while the encryption tests
 * change one character at a time. The groups share no state and can run in any order.
 */
#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <random>

#include "engine/core/log.h"
#include "framework/device/file_utils.h"
#include "framework/text/security_helper.h"
#include "framework/text/string_utils.h"
#include "framework/text/text_codec.h"

namespace {

std::string Long() {
    std::string text;
    // The multiplication and remainder scatter the numbers but give the same text on each run: i =
    // 2 gives 15838 % 10007 = 5831.
    for (int i = 0; i < 20000; ++i) text += "{\"i\":" + std::to_string(i * 7919 % 10007) + "},";
    return text;
}

// A backup with another length in front.
std::string WithLength(const std::string& backup, uint32_t length) {
    std::string bytes = *FromBase64(backup);
    // The length takes the first four bytes, lowest byte first, so 9 becomes 09 00 00 00. The
    // backup must decode to at least four bytes.
    for (size_t i = 0; i < 4; ++i) bytes[i] = static_cast<char>(length >> (8 * i) & 255);
    return ToBase64(bytes);
}

TEST(TextCodec, BringsTheRecordBackAsItWas) {
    for (const std::string& text :
         {std::string(), std::string("{}"), std::string("R\xC3\xB6mer \xE9\xBE\x8D"), Long()}) {
        const std::string backup = StringCompressor::CompressString(text);
        EXPECT_EQ(StringCompressor::DecompressString(backup), text);
        // The length counts bytes, not characters: the third text has 7 characters but 10 bytes.
        EXPECT_EQ(static_cast<unsigned char>((*FromBase64(backup))[0]), text.size() & 255);
    }
    const std::string backup = StringCompressor::CompressString("abcdef");
    // The length in front decides the size of the result: a longer one fills up with zero bytes, a
    // shorter one cuts. The explicit 9 is needed because a plain literal would end at the first
    // zero.
    EXPECT_EQ(StringCompressor::DecompressString(WithLength(backup, 9)), std::string("abcdef\0\0\0", 9));
    EXPECT_EQ(StringCompressor::DecompressString(WithLength(backup, 2)), "ab");
    // Written by another program.
    EXPECT_EQ(StringCompressor::DecompressString("BQAAAB+LCAAAAAAAAAPLSM3JyQcAhqYQNgUAAAA="), "hello");
}

TEST(TextCodec, ADamagedBackupSaysWhatIsWrong) {
    const std::string backup = StringCompressor::CompressString(Long());
    std::string flipped = *FromBase64(backup);
    // Flips a single bit in the middle, so the Base64 text and the length in front stay valid and
    // only the packed content is wrong.
    flipped[flipped.size() / 2] ^= 1;
    // Cuts that should reach the later checks keep a multiple of four characters, as a size of
    // 1004 becomes 1004 / 8 * 4 = 500. Dropping a single character already fails as Base64.
    struct Case {
        std::string text;
        const char* reason;
    } cases[] = {
        {"?", "the backup is no Base64 text"},
        {backup.substr(0, backup.size() - 1), "the backup is no Base64 text"},
        {"AAA=", "the backup has no length"},
        {"", "the backup has no length"},
        {backup.substr(0, backup.size() / 8 * 4), "the backup was cut off"},
        {backup.substr(0, backup.size() - 8), "the backup was cut off"},
        {ToBase64(std::string("\1\0\0\0", 4)), "the backup was cut off"},
        {ToBase64(std::string("\1\0\0\0no stream", 13)), "the backup is damaged"},
        {ToBase64(flipped), "the backup is damaged"},
        {WithLength(backup, 0x7FFFFFFF), "the backup's length is wrong"},
        {WithLength(backup, 0x80000000), "the backup's length is wrong"},
    };
    for (const Case& c : cases) {
        try {
            StringCompressor::DecompressString(c.text);
            // Reached only if nothing was thrown. An exception of another type is not caught below
            // and fails the test too.
            ADD_FAILURE() << c.reason;
        } catch (const std::runtime_error& e) {
            EXPECT_STREQ(e.what(), c.reason);
        }
    }
    // Whatever happens to a byte, it is read or refused.
    std::minstd_rand random(1);
    const std::string bytes = *FromBase64(StringCompressor::CompressString("{\"gems\":100}"));
    for (int i = 0; i < 2000; ++i) {
        // Keeps a random front part, from nothing up to the whole backup. The fixed seed makes a
        // failure repeatable.
        std::string broken = bytes.substr(0, random() % (bytes.size() + 1));
        // An empty part has no byte to change, and the remainder by its size would divide by zero.
        if (!broken.empty()) broken[random() % broken.size()] = static_cast<char>(random());
        try {
            StringCompressor::DecompressString(ToBase64(broken));
        } catch (const std::runtime_error&) {
        }
    }
}

TEST(StringUtils, ColoursAndNumbers) {
    // Half of 255 is 127.5, which rounds up to 128, or 80 in hex.
    EXPECT_EQ(StringUtils::GetColorText("5", {1, 0, 0.5f, 1}), "<color=#FF0080FF>5</color>");
    // A colour without alpha gets 80 appended. One that already has 80 keeps it and is not halved
    // to 40.
    EXPECT_EQ(
        StringUtils::ChangeAlphaColorText("<COLOR=#ff0000>a</color> <color=#00FF0080>b</color> <b>", 0.5f),
        "<COLOR=#FF000080>a</color> <color=#00FF0080>b</color> <b>");
    // Neither a colour that is not written in hex digits nor a tag cut off at the end may be
    // touched.
    EXPECT_EQ(StringUtils::ChangeAlphaColorText("<color=#red>a <color=#", 0), "<color=#red>a <color=#");
    // 999960 would round to 1000.0K at one decimal, so it has to move up to 1M.
    const std::pair<float, const char*> numbers[] = {
        {999, "999"}, {12.34f, "12.3"}, {1500, "1.5K"}, {999960, "1M"}, {2000000, "2M"}};
    for (const auto& [number, text] : numbers) EXPECT_EQ(StringUtils::ConvertBigNumberToString(number), text);
    // The purse is cut to two decimals, not rounded, so 9876543 shows as 9.87M and not 9.88M. Its
    // colour changes once it no longer covers the price.
    EXPECT_EQ(StringUtils::PurseOfPrice(9876543, 20), "<color='#2C6E32'>9.87M</color>/20");
    EXPECT_EQ(StringUtils::PurseOfPrice(19, 20), "<color='#AE2C46'>19</color>/20");
}

struct FilesTest : testing::Test {
    // The process id keeps test programs that run at the same time out of each other's folders.
    std::string folder =
        (std::filesystem::temp_directory_path() / ("files" + std::to_string(getpid()))).string();
    std::string logged;
    void SetUp() override {
        FileUtils::SafeClearDir(folder);
        // The listener holds this, so TearDown has to remove it before the fixture is gone. Only
        // the last line logged is kept.
        Log::listener = [this](Log::Level, std::string_view line) { logged = line; };
    }
    void TearDown() override {
        Log::listener = nullptr;
        FileUtils::SafeDeleteDir(folder);
    }
};

TEST_F(FilesTest, AreReplacedWholeAndNeverLost) {
    const std::string a = folder + "/deep/a.TXT", b = folder + "/b.png";
    EXPECT_TRUE(FileUtils::SafeWriteAllText(a, "old"));
    // The file may now only be read by its owner, and replacing it must still succeed.
    std::filesystem::permissions(a, std::filesystem::perms::owner_read);
    EXPECT_TRUE(FileUtils::SafeWriteAllLines(a, {"one", "", "three"}));
    EXPECT_EQ(FileUtils::SafeReadAllText(a), "one\n\nthree\n");
    EXPECT_EQ(FileUtils::SafeReadAllLines(a), (std::vector<std::string>{"one", "", "three"}));

    EXPECT_TRUE(FileUtils::SafeCopyFile(a, b));
    // The same file under another spelling. Its content must survive, which the comparison of
    // bytes below confirms.
    EXPECT_TRUE(FileUtils::SafeCopyFile(a, folder + "/deep/../deep/a.TXT")) << "onto itself";
    EXPECT_TRUE(FileUtils::SafeRenameFile(a, a));
    // Moving a missing file counts as success, copying one does not. Neither may touch the target
    // b.
    EXPECT_TRUE(FileUtils::SafeRenameFile(folder + "/none", b)) << "nothing to move";
    EXPECT_FALSE(FileUtils::SafeCopyFile(folder + "/none", b));
    EXPECT_EQ(FileUtils::SafeReadAllBytes(a), FileUtils::SafeReadAllBytes(b));

    // The last argument turns the filter round: everything but .png is listed, subfolders
    // included.
    EXPECT_EQ(FileUtils::GetSpecificFilesInFolder(folder, FileUtils::Paths{".png"}, true),
              FileUtils::Paths{a});
    EXPECT_EQ(FileUtils::GetSpecificFilesInFolder(folder, FileUtils::Paths{".png"}), FileUtils::Paths{b});
    EXPECT_EQ(FileUtils::GetSpecificFilesInFolder(folder, "?.png"), FileUtils::Paths{b});
    EXPECT_EQ(FileUtils::GetAllDirsInFolder(folder), FileUtils::Paths{folder + "/deep"});

    // Nothing so far may have been logged, not even the copy of a missing file. The write below
    // fails because b is a file and cannot hold another one.
    EXPECT_EQ(logged, "");
    EXPECT_FALSE(FileUtils::SafeWriteAllText(b + "/c.txt", "below a file"));
    EXPECT_TRUE(logged.starts_with("SafeWriteAllText failed! path = " + b + "/c.txt with err = ")) << logged;
    EXPECT_FALSE(FileUtils::SafeReadAllText(folder));
    EXPECT_TRUE(FileUtils::SafeDeleteFile(b));
    EXPECT_FALSE(FileUtils::SafeReadAllText(b));
}

TEST(SecurityHelper, OnlyThePasswordOpensAnUnchangedText) {
    using namespace SecurityHelper;
    EXPECT_EQ(HashHelper::HashMD5("abc"), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(HashHelper::HashSHA256(""), "e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855");
    EXPECT_THROW(AesEncryption("password", "short"), std::invalid_argument);

    const DataEncryption own("password", "salt and pepper"), other("Password", "salt and pepper");
    for (HashMode mode : {HashMode::NO_HASH, HashMode::MD5, HashMode::SHA256}) {
        DataEncryption data = own;
        data.hashMode = mode;
        for (const std::string& plain : {std::string(), std::string("gems 5"), std::string(100, 'x')}) {
            const std::string text = *data.Encrypt(plain);
            EXPECT_EQ(data.Decrypt(text), plain);
            // Encrypting the same text twice must give different results, so encrypted texts
            // cannot be compared to find equal contents.
            EXPECT_NE(data.Encrypt(plain), text);
            // The refusals below are demanded only of the two modes with a hash.
            if (mode == HashMode::NO_HASH) continue;
            EXPECT_FALSE(other.Decrypt(text));
            EXPECT_FALSE(data.Decrypt(text + ".x"));
            for (size_t i = 0; i + 3 < text.size(); ++i) {
                std::string changed = text;
                // An a becomes b and anything else becomes a, so the character differs from the
                // original in every round.
                changed[i] = changed[i] == 'a' ? 'b' : 'a';
                EXPECT_FALSE(data.Decrypt(changed)) << i;
            }
        }
    }
    DataEncryption sha = own;
    sha.hashMode = HashMode::SHA256;
    // A text written without a hash must not pass where one is expected, even with the right
    // password.
    EXPECT_FALSE(sha.Decrypt(*own.Encrypt("gems 5")));
    EXPECT_FALSE(own.Decrypt("no cipher"));
}

}  // namespace
