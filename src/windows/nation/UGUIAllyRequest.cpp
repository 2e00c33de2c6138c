// Choosing an ally and a brush, and painting.
#include "windows/nation/UGUIAllyRequest.h"

#include "ai/UAIFactionGuide.h"
#include "ai/policy/UAnswers.h"
#include "ai/survey/UAITheaters.h"
#include "commands/UScreen.h"
#include "factions/UFaction.h"
#include "factions/politics/URuler.h"
#include "game/UGameSim.h"
#include "rules/URulerDef.h"

namespace {

/// The levels of interest: what counts as each, and what is asked for it.
struct TLevel {
    int Highest, Asked;
};
constexpr TLevel Levels[] = {{25, 1}, {89, 35}, {140, 100}, {250, 250}, {INT_MAX, TAIFactionGuide::MostInterestAsked}};

/// Nothing when he is no ally any more, or a person has taken over.
TFaction* FindAlly(int uid) {
    TFaction* ally = GameSim->Factions->GetFactionByUID(uid);
    return ally && GameSim->PlayerFaction->IsMilitaryAllyOf(ally) && !IsLedByPerson(*ally) ? ally : nullptr;
}

std::string GetRoundel(const TFaction& nation) {
    return Concat("Roundel_", nation.GetDisplayTag(), ".png");
}

std::string GetPortrait(const TFaction& nation) {
    const TRulerItem* ruler = nation.Rulers->GetByPosition(RulerPosition::HeadOfState);
    const TRulerDef* def = ruler ? ruler->GetDefinition() : nullptr;
    return def ? def->ImageSmall : GetRoundel(nation);
}

TAIFactionGuide& GetRequests() {
    return *GameSim->PlayerFaction->AI.Guide;
}

} // namespace

void TGUIAllyRequest::Init() {
    CopiedUID = NoUID;
    SetText("lbTitle", GetLocalString("strGUI_AIR_Title"));
    BindBrush("btnPaintSingle", "strGUI_AIR_PaintSingle", RequestScope::Region);
    BindBrush("btnPaintAdjacent", "strGUI_AIR_PaintAdjacent", RequestScope::Neighbours);
    BindBrush("btnPaintArea", "strGUI_AIR_PaintArea", RequestScope::MidArea);
    BindTool("btnCopy", "strGUI_AIR_CopyNation", [this] { CopiedUID = AllyUID; });
    BindTool("btnPaste", "strGUI_AIR_Paste", [this] {
        if (CopiedUID != NoUID) GetRequests().CopyAllyRequests(CopiedUID, AllyUID);
    });
    BindTool("btnClearNation", "strGUI_AIR_Clear", [this] { GetRequests().ClearAllyRequestsOf(AllyUID); });
    BindTool("btnClearAll", "strGUI_AIR_ClearAll", [] { GetRequests().ClearAllyRequests(); });
}

void TGUIAllyRequest::BindTool(std::string_view button, std::string_view hint, std::function<void()> action) {
    SetHint(button, GetLocalString(hint));
    OnClick(button, std::move(action));
}

void TGUIAllyRequest::BindBrush(std::string_view button, std::string_view hint, RequestScope scope) {
    BindTool(button, hint, [this, scope] {
        Scope = scope;
        Update();
    });
}

void TGUIAllyRequest::OnClose() {
    Reset();
    Screen.Selection.Ally = nullptr;
}

/// It stays open while a turn is hosted, and then finds a new world.
void TGUIAllyRequest::OnFrame() {
    if (!Initialised && !IsHosting()) Update();
}

void TGUIAllyRequest::Fill() {
    TFaction* ally = FindAlly(AllyUID);
    if (!ally) ally = FindStrongestMilitaryAlly(*GameSim->PlayerFaction);
    AllyUID = ally ? ally->UID : NoUID;
    Screen.Selection.Ally = ally;
    SetImage("imgCurrentFaction", ally ? GetPortrait(*ally) : "blank");
    SetText("lbcuFaction", ally ? ally->GetName() : "");
    for (const auto& [name, scope] : {std::pair("btnPaintSingle", RequestScope::Region),
                                      {"btnPaintAdjacent", RequestScope::Neighbours},
                                      {"btnPaintArea", RequestScope::MidArea}})
        if (auto* button = Find<TZekGraphicButton>(name)) button->Checked = Scope == scope;
    ShowAllies();
}

void TGUIAllyRequest::ShowAllies() {
    std::vector<TFaction*> allies = GameSim->PlayerFaction->GetMilitaryAllies();
    std::erase_if(allies, [](const TFaction* ally) { return IsLedByPerson(*ally); });
    constexpr int behindTitle = 12, step = 40;
    const auto* title = Find<TZekLabel>("lbTitle");
    const int left = title ? title->Left + TextWidthByFont(title->GetCaption(), title->FontID) + behindTitle : 0;
    for (int place = 0;; ++place) {
        auto* flag = Find<TZekImage>(Concat("imgFlag", place + 1), Missing::Ignore);
        if (!flag) return;
        Clear(*flag);
        if (place >= CountOf(allies)) continue;
        flag->SetImage(GetRoundel(*allies[place]));
        flag->Left = left + place * step;
        flag->SetHint(allies[place]->GetName());
        OnClick(*flag, [this, uid = allies[place]->UID] {
            AllyUID = uid;
            Update();
        });
    }
}

bool TGUIAllyRequest::ClickRegion(int region, bool raise) {
    const TFaction* ally = FindAlly(AllyUID);
    if (!ally) return true;
    TAIFactionGuide& requests = GetRequests();
    int interest = requests.GetEntryValue(AllyUID, region);
    if (interest == 0) interest = ally->AI.Guide->GetInterest(region);
    const int level = int(std::ranges::find_if(Levels, [&](const TLevel& row) { return interest <= row.Highest; }) -
                          std::begin(Levels));
    const int last = int(std::size(Levels)) - 1;
    requests.PaintAllyRequest(AllyUID, region, Levels[std::clamp(raise ? level + 1 : level - 1, 0, last)].Asked, Scope);
    return true;
}
