// Research: who may work on what, how far each nation gets in a turn, and mastery.
#include "factions/politics/UResearch.h"
#include "factions/politics/UResearchDef.h"
#include "host/civil/UPeoplePhase.h"
#include "rules/UFacAttribDef.h"
#include "script/UScriptEngine.h"

namespace {

struct TAttributeLevels {
    int Code, TopLevel;
    std::string_view Name;
};

constexpr TAttributeLevels AttributeLevels[] = {
    {FacAttrib::Tech, 3, "Tech"},
    {FacAttrib::Trade, 2, "Trade"},
    {FacAttrib::Government, 3, "Government"},
    {FacAttrib::Social, 3, "Social"},
    {FacAttrib::Religion, 3, "Religion"},
    {FacAttrib::Economy, 3, "Economy"},
    {FacAttrib::Military, 2, "Military"},
    {FacAttrib::Projection, 3, "Projection"},
    {FacAttrib::Education, 2, "Education"},
    {FacAttrib::NationIdent, 3, "NationIdent"},
    {FacAttrib::Bureaucracy, 3, "Bureaucracy"},
    {FacAttrib::Organization, 3, "Organization"},
};

int RollHundredths(double hundredths) {
    return RandomRound(hundredths / 100);
}

/// One turn of one faction's work on one research.
class TResearchTurn {
public:
    TResearchTurn(TFaction& faction, const TResearchDef& def) : Faction(faction), Def(def) {}

    void Run() {
        if (const std::string bar = FindResearchBar(Faction, Def, ResearchNeeds::All); !bar.empty()) return Trace(bar);
        TResearchItem* item = FindOrBegin();
        if (!item) return;
        Gain("Give BaseProgression (%/100)", Def.BaseProg);
        if (!item->IsMastered()) {
            Advance(*item);
            Boost(*item);
            if (GameSim->CurrentTurn >= DateToTurn(Def.AutoGiveDate)) {
                Trace("Date = AutoGiveDate");
                item->SetProgress(TResearchItem::Mastery);
            }
            if (!Def.Progressive && !Spreads(*item)) return;
        }
        if (item->IsMastered()) Master(*item);
    }

private:
    template <class... Values>
    void Trace(const Values&... values) const {
        if (Verbosity_Tech) TResearch::Log({"CheckResearch:", Faction.GetTag(), Def.UID, Def.Name, values...});
    }

    /// Nothing when there is no work on it this turn.
    TResearchItem* FindOrBegin() {
        TResearchItem* item = Faction.Research->FindByDef(Def.UID);
        if (!item) return Begin();
        if (item->IsMastered()) {
            Trace("Requirements met, RI already mastered");
            return nullptr;
        }
        Trace("Requirements met, RI already known", "DiscoveryPerc:", item->Progress);
        if (!Def.Progressive)
            LogMsg({"CheckResearch",
                    "Erroneous logic, a Research Item was found but it is not Progressive and not mastered", item->UID,
                    Def.Name},
                   FullDebug ? Error : Reporting);
        if (item->TurnKnown != GameSim->CurrentTurn) return item;
        Trace("RI known in cuTurn");
        return nullptr;
    }

    TResearchItem* Begin() {
        Trace("Requirements met, RI not known, will be added", "Give BasePerc:", Def.BasePerc);
        TResearchItem* item = Faction.Research->AddNew(Def);
        if (Def.Progressive) Faction.Events->MakeTechKnownEvent(Def.Name);
        item->SetProgress(Def.BasePerc);
        item->TurnKnown = GameSim->CurrentTurn;
        return item;
    }

    // --- The progress of the turn

    void Gain(std::string_view source, double hundredths) {
        Progress += RollHundredths(hundredths);
        Trace(source, "Progress:", Progress);
    }

    void LearnFromOthers() {
        if (Def.ModByFriendlyFaction.Value == 0 && Def.ModByFriendlyMonopol.Value == 0 &&
            Def.ModByNeutralFaction.Value == 0 && Def.ModByNeutralMonopol.Value == 0 &&
            Def.ModByHostileFactionOnly.Value == 0 && Def.ModByHostileMonopol.Value == 0)
            return;
        int friends = 0, neutrals = 0, enemies = 0;
        for (const TFaction* other : *GameSim->Factions) {
            if (other == &Faction || !other->Research->IsMastered(Def.UID)) continue;
            friends += other->IsAllyOf(Faction);
            neutrals += other->IsNeutralTo(Faction);
            enemies += other->IsEnemyOf(Faction);
        }
        auto capped = [](const TResearchFacMod& mod, int count) {
            return std::min<double>(double(mod.Value) * count, mod.Cap);
        };
        const bool monopoly = friends + neutrals + enemies == 1;
        if (monopoly && friends == 1) return Gain("ModByFriendlyMonopol: Tech", Def.ModByFriendlyMonopol.Value);
        if (monopoly && neutrals == 1) return Gain("ModByNeutralMonopol: Tech", Def.ModByNeutralMonopol.Value);
        if (monopoly) return Gain("ModByHostileMonopol: Tech", Def.ModByHostileMonopol.Value);
        if (enemies > 0 && friends + neutrals == 0)
            return Gain("ModByHostileFactionOnly: Tech", capped(Def.ModByHostileFactionOnly, enemies));
        Progress += RollHundredths(capped(Def.ModByFriendlyFaction, friends));
        Gain("ModByFriendlyFaction + ModByNeutralFaction: Tech", capped(Def.ModByNeutralFaction, neutrals));
    }

    void LearnFromSociety() {
        for (const TAttributeLevels& attribute : AttributeLevels) {
            const int level = Faction.Attributes.GetValue(attribute.Code);
            if (level < 0 || level > attribute.TopLevel) continue;
            Progress += RollHundredths(Def.ModByFacAttribute.Get(attribute.Code, level));
            Trace("ModByFacAttribute:", attribute.Name, "Progress:", Progress);
        }
        constexpr PopRegions Home = PopRegions::NationalOnly;
        const int education = Def.ModByEducation == 0 ? 0 : Faction.GetAvgEducationPerc(Home);
        Gain("ModByEducation", education / 100.0 * Def.ModByEducation);
        for (const auto& [socialClass, value] : Def.ModBySocialClass)
            Gain("ModBySocialClass", double(value) * Faction.GetAvgSocialPerc(socialClass, Home) / 100);
        for (const auto& [ethnic, value] : Def.ModByEthnic)
            Gain("ModByEthnic", double(value) * Faction.GetAvgEthnicPerc(ethnic, Home) / 100);
        for (const auto& [religion, value] : Def.ModByReligion)
            Gain("ModByReligion", double(value) * Faction.GetAvgReligionPerc(religion, Home) / 100);
    }

    void LearnFromStructures() {
        if (Def.ModByStrucLevel.Rows.empty() && Def.ModByMaxStruc.IsEmpty()) return;
        const std::vector<TStructure*> structures = Faction.ListStructures();
        for (const auto& [attribute, perLevel, cap, leastLevel] : Def.ModByStrucLevel.Rows) {
            double sum = 0;
            for (const TStructure* structure : structures)
                if (structure->Level >= leastLevel && structure->HasAttribute(attribute))
                    sum += double(perLevel) * structure->Level;
            Gain("ModByStrucLevel", std::min<double>(cap, sum));
        }
        for (const auto& [perLevel, attribute] : Def.ModByMaxStruc) {
            int highest = 0;
            for (const TStructure* structure : structures)
                if (structure->HasAttribute(attribute)) highest = std::max(highest, structure->Level);
            Gain("ModByMaxStruc", double(perLevel) * highest);
        }
    }

    void LearnFromForces() {
        for (const auto& [family, value] : Def.ModBySUFamilyNb) {
            TFamilySet families;
            if (IsIndexOf(family, families)) families.set(family);
            Gain("ModBySUFamily", double(value) * Faction.CountElementsOfFamilies(families));
        }
        for (const auto& [value, attribute] : Def.ModBySUAttrNb)
            Gain("ModBySUAttrNb", double(value) * Faction.CountElementsMatching(attribute));
        for (const auto& [value, attribute] : Def.ModBySUAttribCbt)
            Gain("ModBySUAttribCbt", double(value) * Faction.History->GetKillsByAttribute(attribute));
        for (const auto& [family, value] : Def.ModBySUFamilyCbt)
            Gain("ModBySUFamilyCbt", double(value) * Faction.History->GetKillsByFamily(family));
    }

    void Advance(TResearchItem& item) {
        LearnFromOthers();
        LearnFromSociety();
        LearnFromStructures();
        LearnFromForces();
        const std::int64_t least = RollHundredths(Def.MinProg);
        Trace("Give at least MinProg", "DiscProgress:", Progress, "MinProg:", least);
        item.SetProgressBounded(ClampToInt(item.Progress + std::max(Progress, least)));
    }

    void Boost(TResearchItem& item) {
        if (item.TurnKnown < GameSim->CurrentTurn) {
            const TFaction* orders = GameSim->Host->RequestFactions->GetFactionByUID(Faction.UID);
            const TResearchItem* ordered = orders ? orders->Research->FindByDef(Def.UID) : nullptr;
            item.BoostRequested = ordered && ordered->BoostRequested;
        }
        if (!item.BoostRequested || item.IsMastered()) return; // there is nothing left to pay for
        if (!Faction.CanChangeAssets(Def.BoostCost)) {
            item.BoostRequested = false;
            Faction.Events->AddMessage(News::ResearchUnpaid, NoUID, {Def.Name});
            return Trace("ActiveBoost requested but faction cannot pay!");
        }
        item.AddProgress(RollHundredths(Def.BoostBonus));
        Faction.PayAssets(Def.BoostCost);
        Faction.History->Record(Stat::MoneyStudies, -Def.BoostCost.Money);
        Trace("ActiveBoost", "Discovery Percentage is now:", item.Progress);
    }

    // --- The outcome

    /// All or nothing: what does not catch on is forgotten.
    bool Spreads(TResearchItem& item) {
        const bool spreads = RollChance(item.Progress);
        Trace(spreads ? "Tech succeeded to spread:" : "Tech failed to spread:", item.Progress);
        if (spreads)
            item.SetProgress(TResearchItem::Mastery);
        else
            Retire(Faction.Research->Extract(&item));
        return spreads;
    }

    void Master(TResearchItem& item) {
        Trace("Tech mastered!");
        item.TurnMastered = GameSim->CurrentTurn;
        item.BoostRequested = false;
        Faction.Events->AddMessage(Def.IsInvention() ? News::InventionMastered : News::TechnologyMastered, NoUID,
                                   {Def.Name});
        item.ApplyEffects(RunScript::Yes);
    }

    TFaction& Faction;
    const TResearchDef& Def;
    std::int64_t Progress = 0; ///< percentage points
};

bool IsOfThisAge(const TResearchDef& def) {
    const int turn = GameSim->CurrentTurn;
    const char* refusal = turn < DateToTurn(def.MinDate)   ? "Date < MinDate"
                          : turn > DateToTurn(def.MaxDate) ? "Date > MaxDate"
                                                           : nullptr;
    if (refusal) TResearch::Log({"CheckResearch:", def.UID, def.Name, refusal});
    return !refusal;
}

} // namespace

bool THost::CheckResearch() {
    if (!rulResearches) return true;
    return Phase("CheckResearch", [&] {
        for (const TResearchDef* def : ResearchDefs)
            if (IsOfThisAge(*def))
                for (TFaction* faction : SnapshotOf(*GameSim->Factions))
                    if (!faction->IsTribal()) TResearchTurn(*faction, *def).Run();

        if (TFaction* player = GameSim->PlayerFaction)
            for (int uid : std::exchange(GrantedResearch, {}))
                player->GiveResearch(uid, AddToCurrent::No, TResearchItem::Mastery, RunScript::Yes);
        TScriptEngine::FinalizeParsing();
    });
}
