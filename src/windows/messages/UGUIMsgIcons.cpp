// The icons beside the messages.
#include "windows/messages/UGUIMsgIcons.h"

#include "commands/UClickSounds.h"
#include "commands/forces/UNextForce.h"
#include "commands/messages/UMessageCategories.h"
#include "commands/messages/UOpenMessages.h"
#include "commands/states/UGameStates.h"
#include "foundation/texts/ULabels.h"

namespace {

/// What the form keeps: how far it is moved while the list of messages is open, and while it is not.
enum Storage { WithListStored = 2, AloneStored };

/// Behind the last icon a word says what they are. More icons leave it no room.
constexpr int MostWithWord = 6, IconStep = 40, BesideIcons = 12;

/// One leader who may be promoted stands for all.
std::vector<int> ListUnread() {
    std::vector<int> unread;
    if (GameSim->IsTutorial) return unread;
    bool hasLeader = false;
    for (int index = 0; TGameEvent* message = FindPlayersMessage(index); ++index) {
        if (message->DisplayKind != MessageDisplay::PopUp || message->Dismissed || IsTableOfTurn(*message)) continue;
        const bool isLeader = message->SubType == MessageType::LeaderPromotable;
        if (isLeader && std::exchange(hasLeader, true))
            message->Dismissed = true;
        else
            unread.push_back(index);
    }
    return unread;
}

void SetIcon(TZekGraphicButton& icon, std::string_view word) {
    const std::string picture = Concat("MessagePopup_", word);
    icon.SetDefaultImage(picture + "_ON.png");
    icon.SetDisabledImage(picture + "_DIS.png");
    icon.SetOverImage(picture + "_HL.png");
    icon.SetDownImage(picture + "_OFF.png");
}

/// Signs of one kind are told apart by numbers.
std::string GetNumberAmongLikes(const std::vector<int>& unread, int place) {
    if (!IsIndexOf(place, unread)) return "";
    const auto isAlike = [&](int index) {
        return GetCategory(*FindPlayersMessage(index)) == GetCategory(*FindPlayersMessage(unread[place]));
    };
    const auto here = unread.begin() + place;
    return std::ranges::count_if(unread, isAlike) > 1 ? std::to_string(std::count_if(unread.begin(), here, isAlike) + 1)
                                                      : "";
}

std::string DescribeIcon(const TGameEvent& message) {
    return Concat(RemoveChar(message.GetDisplayText(), '@'), "\xA7", GetLocalString("strGUIMSG_ClickCenter"));
}

} // namespace

void TGUIMsgIcons::Fill() {
    const std::vector<int> unread = ListUnread();
    int used = 0;
    SetText("lbIdle", unread.empty() || CountOf(unread) > MostWithWord ? "" : GetLocalString("strGUIMSG_ToRead"));
    for (int place = 0;; ++place) {
        auto* icon = Find<TZekGraphicButton>(Concat("btnMsg", place + 1), Missing::Ignore);
        if (!icon) break;
        icon->Reset();
        const std::string number = GetNumberAmongLikes(unread, place);
        SetText(Concat("lbNumber", place + 1), number);
        SetImage(Concat("imgNumber", place + 1), number.empty() ? NoPicture : "MessageNumber.png");
        if (IsIndexOf(place, unread)) FillMessage(*icon, unread[place]);
        if (place == 0) {
            icon->Word = Find<TZekLabel>("lbIdle", Missing::Ignore);
            if (unread.empty()) FillIdleForces(*icon);
        }
        if (icon->OnClick) ++used;
    }
    if (auto* word = Find<TZekLabel>("lbIdle", Missing::Ignore)) {
        word->Left = BesideIcons + used * IconStep;
        word->Width = word->DesignWidth = TextWidthByFont(word->GetCaption(), word->FontID) + 1;
    }
    Root->BackImage = used == 0        ? std::string(NoPicture)
                      : unread.empty() ? "MessagePanelPopup_Idle.png"
                                       : Concat("MessagePanelPopup_", used, ".png");
    Root->OffsetY = Root->GetStorageInt(GameStates.IsInState(stGUIMsgCat) ? WithListStored : AloneStored);
}

void TGUIMsgIcons::FillMessage(TZekGraphicButton& icon, int index) {
    const TGameEvent& message = *FindPlayersMessage(index);
    SetIcon(icon, MessageCategoryLabel(GetCategory(message)));
    icon.PlainHint = true;
    icon.SetHint(DescribeIcon(message));
    OnClick(icon, [this, index] { OpenFromIcon(index); });
}

void TGUIMsgIcons::OpenFromIcon(int index) {
    TGameEvent* message = FindPlayersMessage(index);
    if (!message) return;
    PlaySoftTick();
    CentreOnMessage(*message);
    while (CloseMessage()) continue; // an open one would close in its place
    OpenMessage(*message);
}

/// Armies first.
void TGUIMsgIcons::FillIdleForces(TZekGraphicButton& icon) {
    const TFaction* player = GameSim->PlayerFaction;
    const auto waits = [&](int kind) { return player && player->HasMobileGroupOfKind(kind); };
    const int kind = waits(ForceKind::Land) ? ForceKind::Land : ForceKind::Naval;
    if (!waits(kind)) return;
    SetIcon(icon, kind == ForceKind::Land ? "Army" : "Fleet");
    SetText("lbIdle", GetLocalString(kind == ForceKind::Land ? "strGUIMSG_IdleArmy" : "strGUIMSG_IdleFleet"));
    icon.PlainHint = true;
    icon.SetHint(GetLocalString(kind == ForceKind::Land ? "strGUIMSG_NextLand" : "strGUIMSG_NextNav"));
    OnClick(icon, [kind] {
        PlaySoftTick();
        SelectNextIdleGroup(kind);
    });
}
