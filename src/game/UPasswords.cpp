// Keeping the keys of the player's passwords in his settings, and finding the one that a game asks for.
#include "game/UPasswords.h"

#include "foundation/files/UFileParser.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/UText.h"
#include "platform/FileSystem.h"
#include "platform/Passwords.h"
#include "settings/USettings.h"

namespace {

std::string FileOfSecrets() {
    return JoinPath(SettingsFolder, "General.opt");
}

void WriteSecret(const char* name, std::string_view value) {
    platform::MakePrivate(FileOfSecrets());
    TFileParser::WriteValue(FileOfSecrets(), name, value);
}

/// The keys of all passwords that have given way to others, separated by bars. Which games still need them can't be
/// told, so none is ever dropped.
constexpr const char* FormerKeys = "FormerPasswords";

std::string ReadFormerKeys() {
    return TFileParser::GetValueFromList(ReadLines(FileOfSecrets()).value_or(Lines()), FormerKeys);
}

void KeepFormerKey(std::string_view key) {
    const std::string former = ReadFormerKeys();
    if (!ContainsStr(former, key)) WriteSecret(FormerKeys, Concat(former, key, '|'));
}

void Hide(const char* name, std::string& secret, std::string_view lockOfGame) {
    if (secret.empty() || platform::IsPasswordKey(secret)) return;
    const std::string key = platform::FindKey(secret, lockOfGame);
    secret = key.empty() ? platform::MakePasswordKey(secret) : key;
    WriteSecret(name, secret);
}

} // namespace

std::string FindOwnKey(std::string_view lock) {
    const std::string former = ReadFormerKeys();
    std::vector<std::string_view> secrets = SplitFields(former);
    secrets.insert(secrets.begin(), {Password, OldPassword});
    for (std::string_view secret : secrets)
        if (std::string key = platform::FindKey(secret, lock); !key.empty()) return key;
    return {};
}

bool KnowsPassword(std::string_view lock) {
    return lock.empty() || !FindOwnKey(lock).empty();
}

void HidePasswords(std::string_view lockOfGame) {
    Hide("Password", Password, lockOfGame);
    Hide("OldPassword", OldPassword, lockOfGame);
    if (!OldPassword.empty()) KeepFormerKey(OldPassword); // another one may soon stand in its place
}

void ChangePassword(const std::string& typed) {
    if (platform::IsPasswordKey(Password)) KeepFormerKey(Password);
    Password = typed;
    WriteSecret("Password", typed.empty() ? "" : platform::MakePasswordKey(typed));
}
