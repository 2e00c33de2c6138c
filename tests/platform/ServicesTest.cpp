// The code page, digests, the clock, other programs and archives.
#include "platform/Clock.h"
#include "platform/CodePage.h"
#include "platform/Digest.h"
#include "platform/Passwords.h"
#include "platform/System.h"
#include "platform/Zip.h"
#include "support/Support.h"

using namespace platform;

TEST(CodePage, EveryByteComesBack) {
    std::string all;
    for (int byte = 0; byte < 256; ++byte) all += static_cast<char>(byte);
    EXPECT_EQ(TryUtf8ToWestern(WesternToUtf8(all)), all);
    EXPECT_EQ(WesternToUtf8("\x80\xE9"), "\xE2\x82\xAC\xC3\xA9");
}

TEST(CodePage, ForeignCharactersAreRefusedOrMarked) {
    EXPECT_EQ(TryUtf8ToWestern("a\xCE\xA9"), std::nullopt);
    EXPECT_EQ(Utf8ToWestern("a\xCE\xA9z\xC3"), "a?z?");
}

TEST(Digest, MatchesThePublishedValues) {
    EXPECT_EQ(Md5Hex("abc"), "900150983cd24fb0d6963f7d28e17f72");
}

TEST(Fingerprint, TellsTextsApartByEachByteAndTheirLength) {
    const std::string text(100, 'a');
    std::set<std::string> prints{Fingerprint(text), Fingerprint(""), Fingerprint(std::string(1, '\0')),
                                 Fingerprint(text + '\0'), Fingerprint(text.substr(1))};
    for (std::size_t at = 0; at < text.size(); ++at) {
        std::string other = text;
        other[at] = 'b';
        prints.insert(Fingerprint(other));
    }
    EXPECT_EQ(prints.size(), 5 + text.size());
}

TEST(Passwords, TheLockTellsWhoHasThePasswordAndOpensNothing) {
    const std::string key = MakePasswordKey("open sesame"), lock = MakeLock(key);
    EXPECT_NE(key, MakePasswordKey("open sesame"));
    EXPECT_EQ(FindKey("open sesame", lock), key);
    EXPECT_EQ(FindKey(key, lock), key);
    EXPECT_NE(FindKey("\xC3\xBC", MakeLock(MakePasswordKey("\xFC"))), "") << "as most editors write it";
    for (const std::string& wrong : {std::string("open Sesame"), lock, MakePasswordKey("open sesame"), std::string()})
        EXPECT_EQ(FindKey(wrong, lock), "") << wrong;
    for (const std::string& other : {std::string("open sesame"), key.substr(0, key.size() - 1), key + "0", lock})
        EXPECT_FALSE(IsPasswordKey(other)) << other;
}

TEST(Passwords, OnlyTheKeySigns) {
    const std::string key = MakePasswordKey("open sesame"), lock = MakeLock(key), signature = Sign("March!", key);
    EXPECT_TRUE(IsSigned("March!", signature, lock));
    EXPECT_FALSE(IsSigned("Halt!", signature, lock));
    EXPECT_FALSE(IsSigned("March!", signature, MakeLock(MakePasswordKey("open sesame"))));
    EXPECT_FALSE(IsSigned("March!", signature.substr(2), lock));
    EXPECT_EQ(Sign("March!", lock), "");
}

TEST(Clock, AFixedClockMovesOnlyBySleeping) {
    FixClock(86400 + 3600);
    const std::int64_t before = Milliseconds();
    Sleep(61'000);
    EXPECT_EQ(Milliseconds() - before, 61'000);
    EXPECT_EQ(DateText() + " " + TimeText(), "1970-01-02 01:01:01");
    FixClock(std::nullopt);
}

TEST(Programs, ArgumentsReachNoShell) {
    TempFolder temp;
    const std::string name = "a b; echo $HOME";
    EXPECT_EQ(RunProgram("touch", {temp.Path() / name}).ExitCode, 0);
    EXPECT_TRUE(temp.Has(name));
    EXPECT_EQ(RunProgram("false", {}, [] {}).ExitCode, 1);
    EXPECT_FALSE(OpenWithDesktop(temp.GamePath("missing"), {}).Started);
    EXPECT_FALSE(RunProgram(temp.GamePath("missing"), {}).Started);
}

TEST(Zip, OurArchivesOpenWithUnzip) {
    TempFolder temp;
    temp.Write("ours.zip", Zip("game.tmp", "line\r\n\xA7", "secret").value());
    const auto unzip = [&](const char* password) {
        return RunProgram("unzip", {"-qq", "-P", password, temp.Path() / "ours.zip", "-d", temp.Path()}).ExitCode;
    };
    EXPECT_EQ(unzip("secret"), 0);
    EXPECT_EQ(temp.Read("game.tmp"), "line\r\n\xA7");
}

TEST(Zip, ArchivesOfZipOpenHere) {
    TempFolder temp;
    const std::string text(5000, 'z');
    temp.Write("game.tmp", text);
    ASSERT_EQ(RunProgram("zip", {"-qj", "-P", "secret", temp.Path() / "theirs.zip", temp.Path() / "game.tmp"}).ExitCode,
              0);
    const std::string archive = temp.Read("theirs.zip");
    EXPECT_EQ(Unzip(archive, "secret").Bytes, text);
    EXPECT_EQ(Unzip(archive, "wrong").Bytes, std::nullopt);
    EXPECT_EQ(Unzip(archive, "").Bytes, std::nullopt);
}

TEST(Zip, DamageNeverGivesOtherBytes) {
    const std::string text = "A saved game, short as it is.";
    const std::string archive = Zip("game.tmp", text, "").value();
    EXPECT_EQ(Unzip(archive, "not needed").Bytes, text);
    EXPECT_EQ(Unzip(Zip("empty.tmp", "", "secret").value(), "secret").Bytes, "");
    for (std::size_t at = 0; at < archive.size(); ++at) {
        std::string damaged = archive;
        damaged[at] ^= 1;
        EXPECT_EQ(Unzip(damaged, "").Bytes.value_or(text), text) << at;
        EXPECT_EQ(Unzip(archive.substr(0, at), "").Bytes, std::nullopt) << at;
    }
}

TEST(Zip, WhatAnArchiveClaimsIsNotTakenOnTrust) {
    const std::string zeros(1 << 22, '\0');
    EXPECT_TRUE(Unzip(Zip("game.tmp", zeros, "").value(), "").Bytes == zeros) << "the best that deflating can do";

    const std::string archive = Zip("game.tmp", "text", "").value();
    const struct {
        const char* Case;
        std::size_t InDirectory;
        char Byte;
    } cases[] = {
        {"a size of 1 GB", 27, 0x3F}, {"an unknown encryption", 8, 0x61}, {"an unknown compression", 10, 0x33}};
    for (const auto& c : cases) {
        std::string forged = archive;
        forged[archive.find("PK\1\2") + c.InDirectory] = c.Byte;
        EXPECT_EQ(Unzip(forged, "secret").Bytes, std::nullopt) << c.Case;
    }
}
