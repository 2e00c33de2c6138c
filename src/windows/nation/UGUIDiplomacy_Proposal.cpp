// Setting the terms of a proposal, and sending it.
#include "ai/policy/UAnswers.h"
#include "commands/UClickSounds.h"
#include "commands/UScreen.h"
#include "commands/forces/USpecialOrders.h"
#include "factions/UFactions.h"
#include "factions/colonies/UColonialModule.h"
#include "factions/diplomacy/UDiplomacy.h"
#include "factions/diplomacy/UEnvoys.h"
#include "factions/diplomacy/UFreedLand.h"
#include "factions/diplomacy/UPeaceSettlement.h"
#include "factions/military/ULendings.h"
#include "forces/groups/UGroup.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"
#include "gui/UFittedText.h"
#include "windows/nation/UGUIDiplomacy.h"
#include "windows/nation/UNationWidgets.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"

namespace {

constexpr int MaxMargin = 50;

bool IsTerm(std::string_view name, const TTermTags& tags) {
    return SameText(name, tags.Ask) || SameText(name, tags.Give);
}

/// The terms that are two numbers. The texts take the number, and for a share of wealth what it comes to.
struct TSliders {
    const TTermTags& Tags;
    int MaxFirst, MaxSecond; ///< 0: as many years as the treaty lasts
    std::string_view FirstText, FirstTextOfGift, SecondText, Hint;
};
constexpr TSliders Sliders[] = {
    {Term::Reparations, 100, 0, "strGUIDIP_ReparationWealthPerc", "strGUIDIP_ReparationWePay",
     "strGUIDIP_ReparationDuration", ""},
    {Term::Demobilize, MostDisarmament, MostDisarmament, "strGUIDIP_Demobilize", "strGUIDIP_Demobilize",
     "strGUIDIP_Scuttle", "strGUIDIP_DemobilizeHint"},
};

const TSliders* FindSliders(std::string_view term) {
    const auto found = std::ranges::find_if(Sliders, [&](const TSliders& row) { return IsTerm(term, row.Tags); });
    return found == std::end(Sliders) ? nullptr : &*found;
}

/// Nothing where the terms of a peace do not count.
bool IsPeace(const TDiplomacyDef* option) {
    return option && option->Has(DiploTrait::Peace);
}

/// Whether we have a cause of our own for war on them, or are making one.
bool MeansWar(const TFaction& other) {
    const TFaction& player = *GameSim->PlayerFaction;
    return GameSim->DiploObjects->Holds(player.UID, other.UID, DiploTrait::CB) ||
           std::ranges::any_of(player.GetSentRequests(), [&](const TDiploObject* request) {
               return request->GetToFaction() == &other && request->Has(DiploTrait::CB);
           });
}

/// Of a war that we have a cause for, or get one by this, and that those who are left can't declare.
std::string WarnOfNoWar(const TDiplomacyDef& option, const TFaction& target, int free, int left) {
    const TFaction& player = *GameSim->PlayerFaction;
    const TDiplomacyDef* war = DiplomacyDefs.GetByAttribute("*DOW*");
    if (!war) return "";
    const bool makesCause = option.Has(DiploTrait::CB) && !target.IsTribal(); // tribes answer it with war
    const bool endsWithWar = !option.Has(DiploTrait::CB) && option.HasAnyAttribute(war->RemByAttribs.Text());
    for (const TFaction* other : *GameSim->Factions) {
        const bool isTarget = other == &target, getsCause = isTarget && makesCause;
        if (other == &player || !(getsCause || MeansWar(*other)) || player.IsEnemyOf(*other) ||
            player.IsDeclaringWarOn(other) || (isTarget && option.Has(DiploTrait::DOW)) ||
            !TDiplomacy::MeetsPrerequisites(player, *other, *war))
            continue;
        const int now = CountDiplomatsFor(player, *war, *other);
        const int later = now + (isTarget && endsWithWar ? option.DiplomatCost : 0);
        if (later > left && (now <= free || getsCause))
            return " " + FormatLocal(GetLocalString("strGUIDIP_NoWarLater"), {other->GetShortName(), later});
    }
    return "";
}

/// What the diplomats who are left after it can no longer do. New ones come once a year, and that is often too late.
std::string WarnOfLast(const TDiplomacyDef& option, const TFaction& target) {
    const TFaction& player = *GameSim->PlayerFaction;
    const int free = CountFreeDiplomats(player), needed = CountDiplomatsFor(player, option, target);
    if (needed == 0 || needed > free) return "";
    const int left = free - needed;
    std::string warning = FormatLocal(GetLocalString("strGUIDIP_LeavesDiplomats"), {left});
    if (left == 0 && (option.Has(DiploTrait::DOW) || player.IsAtWar()))
        warning += " " + GetLocalString("strGUIDIP_NoPeaceLater");
    return warning + WarnOfNoWar(option, target, free, left);
}

std::string NameOthers(const std::vector<TFaction*>& nations) {
    Lines names;
    for (const TFaction* nation : nations)
        if (nation != GameSim->PlayerFaction) names.push_back(nation->GetShortName());
    return Join(names, ", ");
}

/// Who may join them against us: allies, and those who get a cause for it since they have promised them support.
std::string DescribeFriendsOf(const TFaction& target) {
    const std::vector<TFaction*> allied = target.GetMilitaryAllies();
    std::vector<TFaction*> pledged = target.GetDipSupporters();
    std::erase_if(pledged, [&](TFaction* nation) { return Contains(allied, nation); });
    const std::string allies = NameOthers(allied), supporters = NameOthers(pledged);
    const std::string text = allies.empty() ? GetLocalString("strGUIDIP_NoAllies")
                                            : FormatLocal(GetLocalString("strGUIDIP_TheirAllies"), {allies});
    if (supporters.empty()) return text;
    return Concat(text, "\xA7", FormatLocal(GetLocalString("strGUIDIP_TheirSupporters"), {supporters}));
}

/// Which of the player's goals a war with them could win for good: peace takes back what he has no claim to.
std::string DescribeClaimsToGoals(const TFaction& target) {
    const TFaction& player = *GameSim->PlayerFaction;
    const TDoubleList claims = player.GetClaimableRegions(target);
    Lines claimed, others;
    for (int index = 0; index < player.GetObjectivesCount(); ++index)
        if (const int region = player.GetObjective(index); target.GetLegitRegions().Contains(region))
            (claims.HasKey(region) ? claimed : others).push_back(RegionDefs.Get(region)->Name);
    if (claimed.empty() && others.empty()) return "";
    if (claimed.empty()) return FormatLocal(GetLocalString("strGUIDIP_NoClaimToGoals"), {Join(others, ", ")});
    if (others.empty()) return FormatLocal(GetLocalString("strGUIDIP_ClaimToGoals"), {Join(claimed, ", ")});
    return FormatLocal(GetLocalString("strGUIDIP_ClaimToSomeGoals"), {Join(claimed, ", "), Join(others, ", ")});
}

/// What the player has built there, and loses to their first troops.
std::string DescribeWorksIn(const TFaction& target) {
    Lines places;
    for (const TRegion* view : *GameSim->PlayerFaction->Regions)
        if (view->HasStructures() && GameSim->Regions->GetOwner(view->UID) == &target)
            places.push_back(view->GetName());
    return places.empty() ? ""
                          : "\xA7" + FormatLocal(GetLocalString("strGUIDIP_WorksInTheirLand"), {Join(places, ", ")});
}

/// Whichever they will name as their reason, the player has been told of it, or that there are more.
std::string DescribeMatters(const std::vector<int>& matters) {
    constexpr std::size_t mostNamed = 2;
    if (matters.empty()) return GetLocalString("strGUIDIP_Matter0");
    Lines named;
    for (const int matter : std::span(matters).first(std::min(matters.size(), mostNamed)))
        named.push_back(GetLocalString(Concat("strGUIDIP_Matter", matter)));
    const bool hasMore = matters.size() > mostNamed;
    return FormatLocal(GetLocalString(hasMore ? "strGUIDIP_TheirReasons" : "strGUIDIP_TheirReason"),
                       {Join(named, ", ")});
}

/// One word for each third of the scale.
std::string DescribeLikelihood(int percent) {
    constexpr int words = 3;
    const int word = std::min(percent * words / 100, words - 1);
    return FormatLocal(GetLocalString("strGUIDIP_Chance"), {GetLocalString(Concat("strGUIDIP_Chance", word))});
}

/// What they would say to it, and why.
std::string DescribeAnswer(const TDiploObject& draft) {
    const TDiplomacyDef& option = *draft.GetDefinition();
    TFaction& target = *draft.GetToFaction();
    if (option.Has(DiploTrait::DOW)) return Concat(DescribeFriendsOf(target), DescribeWorksIn(target));
    if (option.Unilateral) return DescribeMood(option, target);
    TFaction& player = *GameSim->PlayerFaction;
    if (const TFaction* lender = FindBareLender(target, player, option))
        return GetLocalString(lender == &player ? "strGUIDIP_NoForcesOfOurs" : "strGUIDIP_NoForces");
    if (IsLedByPerson(target)) return GetLocalString("strGUIDIP_FriendAnswers");
    const std::optional<TForeseenAnswer> answer = ForeseeAnswer(draft);
    if (!answer) return "";
    const std::string text = DescribeLikelihood(answer->Chance) + "\xA7";
    if (const std::string idle = DescribeIdleRequest(option, target); !idle.empty()) return idle + text;
    if (option.Has(DiploTrait::PeaceLoseProp)) return text + GetLocalString("strGUIDIP_MatterPlea");
    if (option.Has(DiploTrait::Peace)) return text + GetLocalString("strGUIDIP_MatterPeace");
    return text + DescribeMatters(answer->Matters);
}

/// Which of our forces would leave us, as things stand now. `lends` is the attribute by which the option takes ours:
/// Give when we offer them, and Get when the others ask.
std::string DescribeLoan(const TDiplomacyDef& option, TFaction& receiver, std::string_view TLending::* lends) {
    TFaction& player = *GameSim->PlayerFaction;
    Lines names;
    for (const TLending& arm : Lendings) {
        if (!option.HasAttribute(arm.*lends)) continue;
        const int strength = player.GetPowerValue(arm.Power);
        for (const TGroup* group : player.LeaseGroups(receiver, strength, arm.Flags, arm.Kind, DryRun::Yes).Groups)
            names.push_back(group->GetName());
    }
    return names.empty() ? "" : FormatLocal(GetLocalString("strGUIDIP_WouldGo"), {Join(names, ", ")}) + "\xA7";
}

std::string WarscorePicture(int score) {
    constexpr int step = 5;
    const int shown = Round(std::min(std::abs(score), 100) / double(step)) * step;
    if (std::abs(score) < step) return "Warscore_00_s1.png";
    return Concat("Warscore_", score < 0 ? "R" : "", shown < 10 ? "0" : "", shown, "_s1.png");
}

/// What a freed nation takes with it.
std::string DescribeFreedLand(const TFaction& nation, const TFaction& holder) {
    if (nation.IsTribal()) return "";
    Lines lands;
    for (const int region : GetHeartland(nation))
        if (holder.GetLegitRegions().Contains(region)) lands.push_back(RegionDefs.Get(region)->Name);
    return lands.empty() ? "" : Concat(FormatLocal(GetLocalString("strGUIDIP_FreedLand"), {Join(lands, ", ")}), "\xA7");
}

/// Nothing where the land is worth nothing to us.
std::string DescribeLandLoss(const TCosts& loss, std::string_view text) {
    if (loss.VP <= 0 && loss.EP <= 0) return "";
    const int engagement = std::min(loss.EP, GameSim->PlayerFaction->GetEP()); // who has few loses no more than these
    return FormatLocal(GetLocalString(text),
                       {FormatLocal(GetLocalString("strGUIDIP_LandLoss"), {loss.VP, loss.Morale, engagement})});
}

/// A winner keeps only the conquests that he claims, and a loser cedes land besides. Empty unless it ends a war of
/// ours.
std::vector<int> ListLandGivenUp(const TDiploObject& peace, const TFaction& other) {
    const TFaction& player = *GameSim->PlayerFaction;
    const TDiploObject* war = peace.Has(DiploTrait::Peace) ? player.GetWarObject(other) : nullptr;
    if (!war) return {};
    const std::vector<int> claims = peace.GetClaims();
    const bool claimsThem = war->GetBalanceFor(player) > 0;
    std::vector<int> land = claimsThem ? std::vector<int>() : claims;
    for (const int region : other.GetLegitRegions())
        if (!Contains(claims, region)) land.push_back(region);
    return land;
}

std::string DescribeLandGivenUp(const TDiploObject& peace, const TFaction& other) {
    TCosts loss;
    for (const int region : ListLandGivenUp(peace, other))
        AddAssets(loss, GameSim->Regions->GetLossWith(region, *GameSim->PlayerFaction, other));
    return DescribeLandLoss(loss, "strGUIDIP_LandLost");
}

/// What is theirs by right goes back to them as long as the treaty binds us, whoever we take it from.
std::string DescribeGoalsGivenUp(const TDiploObject& peace, const TFaction& other) {
    const TFaction& player = *GameSim->PlayerFaction;
    const TDiplomacyDef* treaty = DiplomacyDefs.GetByAttribute("*PeaceIE*");
    const std::vector<int> land = ListLandGivenUp(peace, other);
    Lines goals;
    for (int index = 0; index < player.GetObjectivesCount(); ++index)
        if (const int region = player.GetObjective(index); Contains(land, region))
            goals.push_back(RegionDefs.Get(region)->Name);
    if (!treaty || goals.empty()) return "";
    const bool outlastsGame = GameSim->CurrentTurn + treaty->DIDuration >= GameSim->LastTurn;
    return FormatLocal(GetLocalString(outlastsGame ? "strGUIDIP_GoalsLost" : "strGUIDIP_GoalsDelayed"),
                       {Join(goals, ", ")});
}

/// What is offered comes first: that is what the player wants to know.
std::string DescribeRequest(const TDiploObject& request) {
    const TDiplomacyDef& kind = *request.GetDefinition();
    const std::string terms = request.GetProposalText(TermLines::Joined);
    const bool hasNone = terms.empty() && !kind.GetSubProposal(0).empty();
    return Concat(hasNone ? GetLocalString("strGUIDIP_NoTerms") + "\xA7" : terms,
                  request.HasWarTurned() ? GetLocalString("strGUIDIP_WarHasTurned")
                                         : DiplomacyDefs.GetCounterpart(kind).Text,
                  "\xA7", DescribeMood(kind, *request.GetFromFaction()),
                  DescribeLoan(kind, *request.GetFromFaction(), &TLending::Get));
}

/// What a plea for peace brings beyond what we hold already, and whether it is worth more than earlier ones.
std::string DescribePlea(const TDiploObject& request) {
    if (!request.Has(DiploTrait::PeaceLoseProp) || request.HasWarTurned()) return "";
    const TFaction &player = *GameSim->PlayerFaction, &loser = *request.GetFromFaction();
    int points = 0;
    for (const int region : request.GetClaims()) points += GameSim->Regions->GetVPWonWith(region, loser, player);
    return Concat(points > 0 ? FormatLocal(GetLocalString("strGUIDIP_PleaBrings"), {points}) : "",
                  request.GetWorthRefused() == 0
                      ? ""
                      : GetLocalString(request.OffersMore() ? "strGUIDIP_PleaIsBetter" : "strGUIDIP_PleaIsNoBetter"));
}

/// In each payment: such a part of the other's wealth.
int GetReparations(const TFaction& other, int percent) {
    return PercentOf(other.GetWealth(), percent);
}

} // namespace

void TGUIDiplomacy::BindEditor() {
    ForEach<TZekGraphicButton>("btnPropTab", [&](TZekGraphicButton& button, int tab) {
        OnClick(button, [this, tab] {
            PlayTick();
            ShowTab(tab);
        });
    });
    OnClick("btValidateSend", [this] { Send(); });
    // Where terms are set with sliders, no text tells why it can't be sent.
    if (auto* send = Find<TZekGraphicButton>("btValidateSend")) send->HintWhenDisabled = true;
    for (const std::string_view name : {"tbSendMargin", "tbReplyMargin"}) {
        auto* margin = Find<TZekTrackBar>(name);
        if (!margin) continue;
        margin->SetMin(0);
        margin->SetMax(MaxMargin);
        margin->OnChange = MakeEvent([this] { FillMargin(); });
    }
}

void TGUIDiplomacy::HideEditor() {
    Option = nullptr;
    Terms.clear();
    Tab = AnsweredIndex = -1;
    if (List != Listed::Nations) Root->SetScrollPos(0);
    List = Listed::Nations;
}

void TGUIDiplomacy::OpenEditor(const TDiplomacyDef& option) {
    HideEditor();
    Option = &option;
    Terms.resize(std::min(option.SubProposalCount(), CountFamily("btnPropTab")));
    if (auto* margin = Find<TZekTrackBar>("tbSendMargin")) margin->SetPosition(0);
    if (!Terms.empty()) return ShowTab(0);
    Update();
}

void TGUIDiplomacy::ShowTab(int tab) {
    if (!Option || !IsIndexOf(tab, Terms)) return;
    Tab = tab;
    const std::string term = Option->GetSubProposal(tab);
    List = IsTerm(term, Term::Claims)        ? Listed::Claims
           : IsTerm(term, Term::Colonies)    ? Listed::Colonies
           : IsTerm(term, Term::FreeNations) ? Listed::Freeable
                                             : Listed::Nations;
    Root->SetScrollPos(0);
    Update();
}

/// Everything below the treaties: what is proposed, or the answer to a request.
void TGUIDiplomacy::FillEditor() {
    ForEach<TZekGraphicButton>("btnPropTab", [&](TZekGraphicButton& button, int tab) {
        button.Show(IsIndexOf(tab, Terms));
        ::ShowTab(button, tab == Tab);
        if (button.Visible) button.SetCaption(GetLocalString(Option->GetSubProposalLabel(tab)));
    });
    const std::string term = Tab < 0 ? "" : Option->GetSubProposal(Tab);
    FillSliders(term);

    const TDiploObject* request = GetAnswered();
    const TDiplomacyDef* answered = request ? request->GetDefinition() : nullptr;
    SetVisible("tbSendMargin", Option && !Option->Unilateral && Option->HasMargin);
    SetVisible("tbReplyMargin", answered && answered->HasMargin);
    FillMargin();
    SetVisible("btReplyAcceptTreaty", request);
    SetVisible("btReplyRejectTreaty", request);
    SetText("lbProposal", Option ? Option->Name : answered ? answered->Name : "");
    const bool isTooDear = Option && IsTooDear(*Option, *GetTarget());
    SetHint("btValidateSend", GetLocalString(isTooDear ? "strGUIDIP_TooDear" : "strGUIDIP_btValidateSend"));
    if (auto* send = Find<TZekGraphicButton>("btValidateSend")) isTooDear ? send->ShowDisabled() : send->ShowNormal();
    TellTerms(answered ? request : nullptr, term, isTooDear);
    const std::string warning = Option ? WarnOfLast(*Option, *GetTarget()) : "";
    if (!Terms.empty() && !IsPeace(Option)) AddToTerms(warning); // their tabs take the place of the advice
    const bool canWithdraw =
        TreatyKind == Treaties::Sent && std::ranges::any_of(GameSim->PlayerFaction->GetSentRequests(), CanWithdraw);
    const std::string_view advice = canWithdraw ? "strGUIDIP_AdviceSent" : "strGUIDIP_Advice";
    SetText("lbAdvice", Option ? warning : GetLocalString(advice));
    SetVisible("lbAdvice", Terms.empty() && !request);
    FillWarscore();
}

/// Of what is proposed to others or to us, and what is likely to come of it.
void TGUIDiplomacy::TellTerms(const TDiploObject* request, std::string_view term, bool isTooDear) {
    const std::string about = !Option                  ? ""
                              : isTooDear              ? GetLocalString("strGUIDIP_TooDear")
                              : List == Listed::Claims ? DescribeClaims()
                                                       : Option->Text;
    SetHint("lbTerms", "");
    SetText("lbTerms",
            Option && !FindSliders(term)
                ? Concat(about, "\xA7", isTooDear ? "" : DescribeLoan(*Option, *GetTarget(), &TLending::Give),
                         DescribePrice(*Option, *GetTarget()),
                         Option->Unilateral ? "" : DescribeMood(*Option, *GetTarget()))
            : request ? DescribeRequest(*request)
                      : "");
    const bool canBeSent = CanBeSent();
    FillNote(request ? DescribePlea(*request) : canBeSent && !FindSliders(term) ? DescribeAnswer(MakeDraft()) : "");
    if (canBeSent && Option->Has(DiploTrait::DOW)) AddToTerms(DescribeClaimsToGoals(*GetTarget()));
}

/// It stands above "Send", or below the terms when the war score is shown there. Below the goodwill there is room for
/// its first lines.
void TGUIDiplomacy::FillNote(const std::string& note) {
    const bool hasMargin = Option && Option->HasMargin && !IsPeace(Option);
    const bool hasRoom = Option ? !hasMargin && !IsPeace(Option) : !IsAtRest() || !HasWarWithTarget();
    constexpr std::string_view besideGoodwill = "\xA7\xA7\xA7";
    SetText("lbNote", hasRoom ? note : hasMargin ? Concat(besideGoodwill, KeyBefore(note, '\xA7')) : "");
    if (!hasRoom) AddToTerms(hasMargin ? ValueAfter(note, '\xA7') : note);
}

void TGUIDiplomacy::AddToTerms(const std::string& text) {
    auto* terms = Find<TZekLabel>("lbTerms");
    if (text.empty() || !terms) return;
    const std::string before = terms->Hint.empty() ? terms->GetCaption() : terms->Hint; // the hint has what did not fit
    const std::string all = Concat(before, before.ends_with('\xA7') ? "" : "\xA7", text);
    ShowSentencesThatFit(*terms, all);
    terms->SetHint(terms->GetCaption() == all ? "" : all);
}

bool TGUIDiplomacy::HasWarWithTarget() const {
    return GetTarget() && GameSim->PlayerFaction->GetWarObject(*GetTarget());
}

bool TGUIDiplomacy::IsAtRest() const {
    return !Option && !GetAnswered();
}

void TGUIDiplomacy::FillMargin() const {
    std::string text;
    for (const auto& [name, key] :
         {std::pair("tbSendMargin", "strGUIDIP_MarginOffered"), {"tbReplyMargin", "strGUIDIP_MarginAsked"}})
        if (const auto* margin = Find<TZekTrackBar>(name); margin && margin->Visible)
            text = FormatLocal(GetLocalString(key), {margin->GetPosition()});
    SetText("lbMargin", text);
}

void TGUIDiplomacy::FillSliders(std::string_view term) {
    const TSliders* sliders = FindSliders(term);
    const auto fill = [&](int number, int& value, int most, std::string_view text) {
        const std::string label = Concat("lbParamInt", number);
        auto* track = Find<TZekTrackBar>(Concat("tbParamInt", number));
        if (!track) return;
        const TFaction* target = GetTarget();
        const auto tell = [this, label, text, target](int set) {
            SetText(label, FormatLocal(GetLocalString(text), {set, target ? GetReparations(*target, set) : 0}));
        };
        track->OnChange = nullptr;
        track->SetMin(0);
        track->SetMax(most);
        track->SetPosition(value);
        tell(value);
        SetHint(label, sliders->Hint.empty() ? "" : GetLocalString(sliders->Hint));
        track->OnChange = MakeEvent([this, &value, track, tell] {
            value = track->GetPosition();
            tell(value);
            FillWarscore();
        });
    };
    for (const std::string_view name : {"lbParamInt0", "tbParamInt0", "lbParamInt1", "tbParamInt1"})
        SetVisible(name, sliders);
    if (!sliders) return;
    fill(0, Terms[Tab].First, sliders->MaxFirst,
         SameText(term, sliders->Tags.Give) ? sliders->FirstTextOfGift : sliders->FirstText);
    fill(1, Terms[Tab].Second, sliders->MaxSecond > 0 ? sliders->MaxSecond : MostReparationPayments(*Option),
         sliders->SecondText);
}

// --- Regions, colonies and nations to choose from

std::vector<int> TGUIDiplomacy::ListTermItems() const {
    const TFaction &player = *GameSim->PlayerFaction, *target = GetTarget();
    std::vector<int> uids;
    if (!target || !IsOwnView() || !player.GetWarObject(*target)) return uids;
    const int balance = GetBaseBalance();
    const TFaction& holder = balance < 0 ? player : *target;
    const TFaction& claimant = balance < 0 ? *target : player;
    switch (List) {
    case Listed::Claims:
        for (const auto& [region, worth] : GetCedableRegions(holder, claimant)) uids.push_back(region);
        break;
    case Listed::Colonies:
        for (const TColonialArea* colony : claimant.GetColoniesHeldBy(holder)) uids.push_back(colony->UID);
        break;
    case Listed::Freeable:
        for (const TFaction* nation : claimant.GetFreeableNations(GetPayer())) uids.push_back(nation->UID);
        break;
    case Listed::Nations: break;
    }
    return uids;
}

/// Which conquests can't be kept, and why. Whoever pleads for peace gives all of them back.
std::string TGUIDiplomacy::DescribeClaims() const {
    if (GetBaseBalance() < 0) return GetLocalString("strGUIDIP_ClaimsGiven");
    const TFaction &player = *GameSim->PlayerFaction, &target = *GetTarget();
    const std::vector<int> claims = ListTermItems();
    Lines lost;
    for (const int region : target.GetLegitRegions())
        if (GameSim->Regions->GetStructureOwner(region) == &player && !Contains(claims, region))
            lost.push_back(RegionDefs.Get(region)->Name);
    return Concat(GetLocalString("strGUIDIP_ClaimsText"),
                  lost.empty() ? "" : " " + FormatLocal(GetLocalString("strGUIDIP_NoClaimTo"), {Join(lost, ", ")}));
}

std::string TGUIDiplomacy::NameTermItem(int uid) const {
    if (List == Listed::Claims) return RegionDefs.Get(uid)->Name;
    if (List == Listed::Colonies) return Areas.Get(uid)->Name;
    return GameSim->Factions->GetFactionByUID(uid)->GetShortName();
}

/// Of a region, who has it now: it may be a conquest. A nation that can be set free flies its own flag.
const TFaction& TGUIDiplomacy::FindHolder(int uid) const {
    const TFaction* holder = List == Listed::Claims     ? GameSim->Regions->GetStructureOwner(uid)
                             : List == Listed::Freeable ? GameSim->Factions->GetFactionByUID(uid)
                                                        : nullptr;
    return holder ? *holder : GetPayer();
}

void TGUIDiplomacy::FillTermList() {
    const std::vector<int> uids = ListTermItems();
    ForEach<TZekImage>("imgHeadFlag", [](TZekImage& flag, int) { flag.SetImage("blank"); });
    FillRows(CountFamily("btnListImg"), CountOf(uids), [&](int row, int entry) {
        auto* button = Find<TZekGraphicButton>(Concat("btnListImg", row));
        if (!button) return;
        button->Show(entry >= 0);
        SetImage(Concat("imgListFlag", row), entry < 0 ? "blank" : FindHolder(uids[entry]).GetMiniFlagImage());
        SetText(Concat("lbListName", row), entry < 0 ? "" : NameTermItem(uids[entry]));
        for (int column = 0; column < CountFamily("imgHeadFlag"); ++column) ShowOpinion(row, column, nullptr, nullptr);
        if (entry < 0) return;
        const int uid = uids[entry];
        TDiploObject alone = MakeDraft();
        alone.Terms.clear();
        const std::array item{uid};
        if (List == Listed::Claims) alone.AddClaimsTerm(TermSide::Ask, item);
        if (List == Listed::Colonies) alone.AddColoniesTerm(TermSide::Ask, item);
        if (List == Listed::Freeable) alone.AddFreeNationsTerm(TermSide::Ask, item);
        SetText(Concat("lbListvalue", row), WriteFigure(GetPrice(alone, GetPayer())));
        const TFaction* freed = List == Listed::Freeable ? GameSim->Factions->GetFactionByUID(uid) : nullptr;
        const TCosts loss = List == Listed::Claims
                                ? GameSim->Regions->GetLossWith(uid, *GameSim->PlayerFaction, *GetTarget())
                                : TCosts();
        button->SetHint(Concat(freed ? DescribeFreedLand(*freed, GetPayer()) : "",
                               DescribeLandLoss(loss, "strGUIDIP_LandLostHere"), GetLocalString("strGUIDIP_PickHint")));
        button->Checked = Contains(Terms[Tab].Picked, uid);
        OnClick(*button, [this, uid] { PickTermItem(uid); });
    });
    constexpr std::string_view none[] = {"", "strGUIDIP_NoRegion", "strGUIDIP_NoColony", "strGUIDIP_NoNation"};
    const std::string_view giver = GetBaseBalance() < 0 ? "OfOurs" : "";
    SetText("lbPickNote",
            GetLocalString(uids.empty() ? Concat(none[static_cast<int>(List)], giver) : "strGUIDIP_PickNote"));
}

void TGUIDiplomacy::PickTermItem(int uid) {
    if (!IsIndexOf(Tab, Terms)) return;
    PlayTick();
    std::vector<int>& picked = Terms[Tab].Picked;
    if (std::erase(picked, uid) == 0) picked.push_back(uid);
    Update();
}

// --- What it costs

int TGUIDiplomacy::GetBaseBalance() const {
    const TFaction &player = *GameSim->PlayerFaction, *target = GetTarget();
    const TDiploObject* war = target && IsPeace(Option) ? player.GetWarObject(*target) : nullptr;
    return war ? war->GetBalanceFor(player) : 0;
}

const TFaction& TGUIDiplomacy::GetPayer() const {
    return GetBaseBalance() > 0 ? *GetTarget() : *GameSim->PlayerFaction;
}

/// A term without a tab cannot be set.
TDiploObject TGUIDiplomacy::MakeDraft() const {
    const TFaction& target = *GetTarget();
    TDiploObject draft;
    draft.FromFactionUID = GameSim->PlayerFaction->UID;
    draft.ToFactionUID = target.UID;
    draft.DefUID = Option->UID;
    const auto add = [&](const TTermTags& tags, auto&& write) {
        const TermSide side = Option->HasSubProposal(tags.Ask) ? TermSide::Ask : TermSide::Give;
        const int tab = Option->IndexOfSubProposal(tags.Of(side));
        if (IsIndexOf(tab, Terms)) write(side, Terms[tab]);
    };
    add(Term::Reparations, [&](TermSide side, const TTerms& terms) {
        const int amount = GetReparations(target, terms.First);
        if (amount > 0 && terms.Second > 0) draft.AddReparationsTerm(side, amount, terms.Second);
    });
    add(Term::Demobilize, [&](TermSide side, const TTerms& terms) {
        if (terms.First + terms.Second > 0) draft.AddDemobilizationTerm(side, terms.First, terms.Second);
    });
    add(Term::Claims, [&](TermSide side, const TTerms& terms) {
        if (!terms.Picked.empty()) draft.AddClaimsTerm(side, terms.Picked);
    });
    add(Term::Colonies, [&](TermSide side, const TTerms& terms) {
        if (!terms.Picked.empty()) draft.AddColoniesTerm(side, terms.Picked);
    });
    add(Term::FreeNations, [&](TermSide side, const TTerms& terms) {
        if (!terms.Picked.empty()) draft.AddFreeNationsTerm(side, terms.Picked);
    });
    return draft;
}

/// As the peace will be settled, so that what can be sent can also be carried out.
int TGUIDiplomacy::GetPrice(const TDiploObject& draft, const TFaction& payer) {
    return ClampToInt(PriceTerms(draft, payer, TPeaceSettlement::PriceLand(draft)));
}

int TGUIDiplomacy::GetBalance() const {
    const int base = GetBaseBalance();
    if (!GetTarget() || !IsPeace(Option)) return base;
    const int price = GetPrice(MakeDraft(), GetPayer());
    return base > 0 ? base - price : base + price;
}

/// What a peace costs or risks besides its price.
std::string TGUIDiplomacy::DescribeRisk() const {
    const TDiploObject* request = GetAnswered();
    if (!Option) return request ? DescribeLandGivenUp(*request, *request->GetFromFaction()) : "";
    const std::string landLost = DescribeLandGivenUp(MakeDraft(), *GetTarget());
    const int left = GetBalance();
    const bool isBought = left >= 0 && left < GetBaseBalance();
    return landLost.empty() && isBought ? GetLocalString("strGUIDIP_ScoreMayFall") : landLost;
}

void TGUIDiplomacy::FillWarscore() {
    SetText("lbLandLost", DescribeRisk());
    const TDiploObject* request = GetAnswered();
    SetText("lbGoalsLost", Option && GetTarget() ? DescribeGoalsGivenUp(MakeDraft(), *GetTarget())
                           : request             ? DescribeGoalsGivenUp(*request, *request->GetFromFaction())
                                                 : "");
    const TDiploObject* war = IsAtRest() && GetTarget() ? GameSim->PlayerFaction->GetWarObject(*GetTarget()) : nullptr;
    const int balance = war ? war->GetBalanceFor(*GameSim->PlayerFaction) : GetBalance();
    const bool isShown = war || IsPeace(Option);
    SetVisible("imgCuWarscore", isShown);
    SetVisible("lbWarscore", isShown);
    SetVisible("btValidateSend", Option && balance >= 0);
    // Sliders leave room for the first line alone.
    const bool hasSliders = Option && Tab >= 0 && FindSliders(Option->GetSubProposal(Tab));
    SetText("lbAnswer", hasSliders && CanBeSent() ? KeyBefore(DescribeAnswer(MakeDraft()), '\xA7') : "");
    if (!isShown) return;
    SetImage("imgCuWarscore", WarscorePicture(balance));
    const bool asksNothing = Option && !Terms.empty() && MakeDraft().Terms.empty();
    const std::string text =
        FormatLocal(GetLocalString(asksNothing ? "strGUIDIP_AsksNothing" : "strGUIDip_Warscore"), {balance});
    for (const char* name : {"imgCuWarscore", "lbWarscore"}) SetHint(name, GetLocalString("strGUIDIP_WarscoreHint"));
    // Why it can't be sent: the winner asks for too much, or the loser offers too little.
    SetText("lbWarscore",
            balance < 0 && !war ? FormatLocal(GetLocalString("strGUIDIP_WarscoreLacking"), {-balance}) : text);
}

bool TGUIDiplomacy::CanBeSent() const {
    return Option && GetTarget() && GetBalance() >= 0 && !IsTooDear(*Option, *GetTarget());
}

void TGUIDiplomacy::Send() {
    if (!IsOwnView() || !CanBeSent()) return;
    Dispatch(*Option, *GetTarget(), [this, draft = MakeDraft()](TDiploObject& request) {
        request.Warscore = GetBaseBalance();
        request.Terms = draft.Terms;
        if (const auto* margin = Find<TZekTrackBar>("tbSendMargin")) request.SendMargin = margin->GetPosition();
    });
}

void TGUIDiplomacy::Dispatch(const TDiplomacyDef& act, const TFaction& receiver,
                             const std::function<void(TDiploObject&)>& setTerms) {
    SetStatusMessage(FormatLocal(GetLocalString("strGUIDIP_SentNow"), {act.Name, receiver.GetShortName()}));
    FindWaysAfter([&] {
        TDiploObject& request = GameSim->PlayerFaction->CreatePlanObject(receiver, act.UID);
        if (setTerms) setTerms(request);
    });
    ShowTreaties(Treaties::Sent);
}
