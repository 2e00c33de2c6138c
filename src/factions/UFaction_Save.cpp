// The "{Faction}" block of saved games, turn files and orders files: 60 numbers, 85 texts, then the groups, the
// views of regions and the messages.
#include "factions/UFaction.h"

#include "ai/UAIFactionGuide.h"
#include "factions/UFactionHistory.h"
#include "factions/UFactions.h"
#include "factions/UOrderChecks.h"
#include "factions/colonies/UAdvRevolts.h"
#include "factions/diplomacy/UDiploObject.h"
#include "factions/diplomacy/UDiploOrders.h"
#include "factions/economy/UEcoResources.h"
#include "factions/messages/UGameEvent.h"
#include "factions/military/UKnowledge.h"
#include "factions/politics/UResearch.h"
#include "factions/politics/URuler.h"
#include "forces/groups/UGroup.h"
#include "foundation/UGuard.h"
#include "foundation/UProfiler.h"
#include "foundation/display/UDisplay.h"
#include "foundation/files/UBlockText.h"
#include "foundation/files/UDataFaults.h"
#include "foundation/files/UPaths.h"
#include "foundation/lists/UUIDs.h"
#include "foundation/texts/UConvert.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "platform/Passwords.h"
#include "rules/UFactionDef.h"
#include "rules/UFactionMods.h"
#include "rules/UMerchandise.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"
#include "world/views/URegion.h"

namespace {

constexpr std::string_view BlockTag = "Faction";
constexpr int UIDLine = 1, DefLine = 3, AILevelLine = 6, VerdictLine = 15, TurnLine = 16, FirstSlotLine = 61;

/// Also for a faction that has no definition yet.
std::string NameForLog(const TFaction& faction) {
    return FactionDefs.TryGet(faction.DefUID) ? faction.GetName() : std::string();
}

// --- Objects as the text of one slot. An empty text empties the object.

template <class Object>
std::string Pack(Object& object) {
    return object.Serialize();
}
template <class Object>
void Unpack(Object& object, std::string_view text) {
    object.UnSerialize(text);
}

std::string Pack(TIntList& list) {
    return list.ToStr();
}
void Unpack(TIntList& list, std::string_view text) {
    list.FromStr(text);
}

void Unpack(TZEKStringList& list, std::string_view text) {
    list.Unserialize(text);
}

void Unpack(TAdvRevolts& revolts, std::string_view text) {
    text.empty() ? revolts.Reset() : revolts.UnSerialize(text);
}

std::string Pack(Lines& items) {
    std::string text;
    for (const std::string& item : items) text += '|' + item;
    return text;
}
void Unpack(Lines& items, std::string_view text) {
    items = SplitToList(text);
}

std::string PackReplacements(const std::vector<TReplacementRecord>& records) {
    std::string text;
    for (const TReplacementRecord& record : records) {
        if (record.Slots == TReplacementRecord().Slots) continue;
        text += record.Key + '|';
        for (int count : record.Slots) {
            AppendInt(text, count);
            text += '|';
        }
    }
    return text;
}

void UnpackReplacements(TFaction& faction, std::string& text) {
    faction.Military.Replacements.clear();
    if (CountFields(text) % (1 + TReplacementRecord::SlotCount) != 0) {
        LogMsg({"TFaction.UnSerialize: Unexpected number of records in the replacement field:", text,
                "Remplacements ignored for faction", NameForLog(faction)},
               Warning);
        text.clear();
    }
    for (Fields fields(text, '|', Collapse::No); !fields.AtEnd();) {
        TReplacementRecord& record = faction.Military.Replacements.emplace_back();
        record.Key = fields.Next();
        for (int& count : record.Slots) count = fields.NextInt();
    }
}

/// The table of units that loyalty raises is saved column by column.
void PackAutoRaise(const TFaction& faction, std::string& unitDefsText, std::string& maximaText) {
    TIntList unitDefs, maxima;
    for (const auto& [unitDef, maximum] : faction.Military.AutoRaise) {
        unitDefs.push_back(unitDef);
        maxima.push_back(maximum);
    }
    unitDefsText = Pack(unitDefs);
    maximaText = Pack(maxima);
}

void UnpackAutoRaise(TFaction& faction, std::string_view unitDefsText, std::string_view maximaText) {
    TIntList unitDefs, maxima;
    Unpack(unitDefs, unitDefsText);
    Unpack(maxima, maximaText);
    maxima.resize(unitDefs.size());
    faction.Military.AutoRaiseDismissPercs.resize(unitDefs.size());

    faction.Military.AutoRaise.Clear();
    for (int row = 0; row < unitDefs.Count(); ++row) faction.Military.AutoRaise.Add(unitDefs[row], maxima[row]);
}

void NotePowerTotals(TFaction& faction) {
    if (sysNFS) return faction.CalcPowerAndOOBHistory();
    faction.CalcPowerValues();
    faction.Slots[Slot::PowerTotals] = faction.Power.Text();
}

/// A lock that still fits stays, so that saving twice gives the same text.
void NotePassword(std::string& lock) {
    if (Password.empty())
        lock.clear();
    else if (platform::FindKey(Password, lock).empty())
        lock = platform::MakeLock(platform::IsPasswordKey(Password) ? Password : platform::MakePasswordKey(Password));
}

/// Older files hold the key itself, or the password as it was typed.
std::string LockOf(const std::string& stored) {
    if (stored.empty() || platform::IsLock(stored)) return stored;
    if (platform::IsPasswordKey(stored)) return platform::MakeLock(stored);
    if (const std::string own = platform::MakeLock(Password); !platform::FindKey(stored, own).empty()) return own;
    return platform::MakeLock(platform::MakePasswordKey(stored));
}

// --- What a file may show

bool WritingTurnFile() {
    return GameSim->Host->CurrentFactionUID != NoUID;
}

bool KnowsPlans(const TFaction& viewer, const TGroup& group) {
    return viewer.GetStackVisibility(group) == StackVisibility::Full;
}

/// Its block goes into another's turn file.
bool IsWrittenForAnother(const TFaction& faction) {
    return WritingTurnFile() && !GameSim->Host->Serializing && GameSim->Host->CurrentFactionUID != faction.UID;
}

void WriteChildren(const TFaction& faction, TBlockWriter& out) {
    const TFaction* viewer = GameSim->Factions->GetFactionByUID(GameSim->Host->CurrentFactionUID);

    const bool allGroups = !viewer || faction.SeesEverything();
    for (TGroup* group : faction.Groups)
        if (allGroups || (KnowsOfForce(*viewer, *group) && KnowsPlans(*viewer, *group)))
            group->Serialize(out);
        else if (KnowsOfForce(*viewer, *group))
            group->SerializeWithoutPlans(out);

    for (const TRegion* view : faction.Regions->Snapshot())
        if (!view->IsEmpty()) view->Serialize(out);

    const bool allMessages = !WritingTurnFile() || GameSim->Host->Serializing;
    for (const TGameEvent* message : *faction.Events)
        if (allMessages || (viewer && message->FactionUID == viewer->UID)) message->Serialize(out);
}

// --- Reading the nested blocks

void DropForcesAndViews(TFaction& faction) {
    for (TGroup* group : faction.Groups.Snapshot()) {
        if (TRegion* view = faction.Regions->Find(group->StartSubSpace))
            view->DetachGroup(*group, TRegion::Complain::No);
        group->Killed = true;
        Retire(faction.ExtractGroup(*group));
    }
    faction.Territory.CapitalRegion = nullptr;
    faction.Regions->Clear();
}

void ReadViews(TFaction& faction, LineSpan children) {
    for (LineSpan block : FindBlocks(children, "Region"))
        if (auto view = TRegion::CreateFromBlock(block, *faction.Regions)) faction.Regions->Add(std::move(view));
}

/// Whatever its lines say, a group belongs to the faction in whose block it stands.
void ClaimGroup(const TFaction& faction, TGroup& group) {
    group.FactionUID = faction.UID;
    for (TUnit* unit : group.Units) unit->FactionUID = faction.UID;
    for (TSubUnit* element : group.Elements()) element->FactionUID = faction.UID;
}

void ReadGroups(TFaction& faction, LineSpan children) {
    for (LineSpan block : FindBlocks(children, "Group")) {
        std::unique_ptr<TGroup> read = TGroup::CreateFromBlock(block);
        if (!read) {
            if (GameSim->Loading) NoteLoss("The game holds a force that can't be read.");
            continue;
        }
        if (!RegionDefs.IsRegion(read->StartSubSpace)) {
            if (GameSim->Loading) NoteUndefined(RegionsFolder, read->StartSubSpace);
            LogMsg({"TFaction.UnSerialize", "Group in no region of the map (UID, region):", read->UID,
                    read->StartSubSpace},
                   Warning);
            continue;
        }
        ClaimGroup(faction, *read);
        TGroup& group = *faction.AddGroup(std::move(read));
        group.RebindUnits();
        faction.Regions->At(group.StartSubSpace).AttachGroup(group);
    }
}

void KillEmptyGroups(TFaction& faction) {
    for (int index = faction.Groups.Count() - 1; index >= 0; --index)
        if (TGroup& group = *faction.Groups[index]; group.IsEmpty()) faction.KillGroup(group);
}

void SettleGroups(TFaction& faction) {
    KillEmptyGroups(faction);
    for (TGroup* group : faction.Groups.Snapshot()) {
        const ScopedValue loading(group->Loading, true);
        group->Update(UpdateLevel::Values);
        for (TUnit* unit : group->Units.Snapshot())
            if (unit->Count() == 0) group->RemoveUnit(*unit);
    }
    KillEmptyGroups(faction);

    // A stack's command depends on the others of its chain, which are all known only now.
    for (TGroup* group : faction.Groups) {
        group->CalcCommands();
        group->ResetCaches();
    }
}

void ReadMessages(TFaction& faction, LineSpan children) {
    faction.Events->Clear();
    for (LineSpan block : FindBlocks(children, "Event"))
        faction.Events->Add(std::make_unique<TGameEvent>())->UnSerialize(block);
}

/// These messages open the reports. Each is posted once: the log is saved, and a game is loaded often. Their icons
/// greet whoever opens a game; after a turn they only stand in the list.
void PostSummaries(TFaction& faction) {
    if (EditorMode || !inoCustomReports || !faction.IsPlayerOrMajor() || GameSim->IsTutorial) return;
    const auto isPosted = [&](int type) {
        return std::ranges::any_of(*faction.Events, [type](const TGameEvent* each) { return each->SubType == type; });
    };

    const TCommandStackCounts counts = faction.CountCommandStacks();
    if (counts.GHQStacks + counts.HQStacks + counts.CombiUnits > 0 && !isPosted(MessageType::ArmyHierarchySummary))
        faction.Events->MakeArmyHierarchySummaryEvent(counts.GHQStacks, counts.HQStacks, counts.CombiUnits);
    if (faction.GetFacModGroupCount() > 0 && !isPosted(MessageType::FMSummary))
        faction.Events->MakeFMSummaryEvent(faction.GetFacModGroupCount());
    if (!GameSim->Host->Hosting) return;
    for (TGameEvent* message : *faction.Events)
        message->Dismissed |=
            message->SubType == MessageType::ArmyHierarchySummary || message->SubType == MessageType::FMSummary;
}

} // namespace

/// The layout of the block, for both writing and reading.
struct TFactionBlock {
    static void VisitLines(auto& lines, TFaction& faction) {
        const auto unused = [&](int first, int last) {
            for (int place = first; place <= last; ++place) lines.Ints(faction.Carried.Numbers[place]);
        };
        TFaction::TSeat& seat = faction.Seat;
        TFaction::TVictory& victory = faction.Victory;
        TFaction::TEconomy& economy = faction.Economy;
        TFaction::TMilitary& military = faction.Military;

        lines.Ints(faction.UID, faction.Carried.StoredKind, faction.DefUID);
        unused(3, 4);
        lines.Ints(faction.AILevel, seat.ViewX, seat.ViewY, faction.Side, military.AutoRaiseOn);
        lines.Ints(victory.ObjectivesToWin, victory.VictoryEveryTurn, victory.PettyWar);
        unused(13, 13);
        lines.Ints(victory.State, seat.SavedTurn, seat.Eliminated, seat.Inactive);
        unused(18, 19);
        lines.Ints(faction.Trade.BlockadePercent, victory.MoraleWinLevel, victory.MoraleLoseLevel);
        unused(23, 25);
        lines.Ints(economy.PendingFEChange, victory.LossPoints, faction.Battle.LossesTowardsMorale);
        lines.Ints(military.StratRedeploysUsed, military.MaxEntrenchBase);
        unused(31, 40);
        for (int& pool : economy.PHAssets) lines.Ints(pool);
        lines.Ints(economy.EconomicCrisis, seat.FacStyle, seat.MPSeatTaken, seat.MPOrdersIn);
        for (int& turns : faction.Politics.ElectionCountdown) lines.Ints(turns);
        lines.Ints(military.PrisonersRegion, faction.Diplomacy.PotentialSatellite);
        unused(53, 59);

        for (std::string& text : faction.Slots.Texts) lines.Texts(text);
    }

    /// Calls visit(slot, object) for every object that has a Slot::Packed to itself.
    static void VisitObjects(TFaction& faction, auto visit) {
        visit(Slot::Attributes, faction.Attributes);
        visit(Slot::History, *faction.History);
        visit(Slot::Rulers, *faction.Rulers);
        visit(Slot::Research, *faction.Research);

        visit(Slot::Objectives, faction.Victory.Objectives);
        visit(Slot::KeyRegions, faction.Victory.KeyRegions);

        visit(Slot::NationalRgns, faction.Territory.NationalRgnsScript);
        visit(Slot::ClaimedRgns, faction.Territory.ClaimedRgnsScript);
        visit(Slot::DeJureRgns, faction.Territory.DeJureRgnsScript);
        visit(Slot::RegionNativeDefs, faction.Territory.RegionNativeDefs);
        visit(Slot::LoyaltyCoeffs, faction.Territory.LoyaltyCoeffs);

        visit(Slot::ElectionCandidates, faction.Politics.ElectionCandidates);
        visit(Slot::ElectionResults, faction.Politics.ElectionResults);
        visit(Slot::FacModGroups, faction.Politics.FacModGroups);
        visit(Slot::FAOverrides, faction.Politics.FAOverrides);
        visit(Slot::RulerActiveStates, faction.Politics.RulerActiveStates);

        visit(Slot::Stocks, faction.Economy.Stocks);
        visit(Slot::TaxLevels, faction.Economy.TaxLevels);
        visit(Slot::IntrinsicProd, faction.Economy.IntrinsicProd);
        visit(Slot::ResDiscovery, faction.Economy.ResDiscovery);
        visit(Slot::ConversionPercs, faction.Economy.ConversionPercs);
        visit(Slot::StructurePool, faction.Economy.StructurePool);
        visit(Slot::StrucNames, faction.Economy.StrucNames);
        visit(Slot::BuiltActors, faction.Economy.BuiltActors);
        visit(Slot::ActorPool, faction.Economy.ActorPool);
        visit(Slot::DecisionLimits, faction.Economy.DecisionLimits);
        visit(Slot::TakenDecisions, faction.Economy.TakenDecisions);
        visit(Slot::DecisionExcludedAreas, faction.Economy.DecisionExcludedAreas);
        visit(Slot::PopMarketPercs, faction.Population.PopMarketPercs);

        visit(Slot::TradeProduction, *faction.Trade.TradeProduction);
        visit(Slot::SellOffers, *faction.Trade.SellOffers);
        visit(Slot::BuyRequests, *faction.Trade.BuyRequests);
        visit(Slot::UnsoldProduction, *faction.Trade.UnsoldProduction);
        visit(Slot::CommerceZones, faction.Trade.CommerceZones);
        visit(Slot::BlockadeZones, faction.Trade.BlockadeZones);
        visit(Slot::HarborOpenMods, faction.Trade.HarborOpenMods);
        visit(Slot::HarborBlockedMods, faction.Trade.HarborBlockedMods);

        visit(Slot::OutgoingDiplomacy, *faction.Diplomacy.Outgoing);
        visit(Slot::IncomingDiplomacy, *faction.Diplomacy.Incoming);
        visit(Slot::SpheresOfInfluence, faction.Diplomacy.SpheresOfInfluence);
        visit(Slot::Revolts, *faction.Diplomacy.Revolts);

        visit(Slot::ForcePool, faction.Military.ForcePool);
        visit(Slot::LeadersPool, faction.Military.LeadersPool);
        visit(Slot::ProvidedLeaders, faction.Military.ProvidedLeaders);
        visit(Slot::ModelsSeen, faction.Military.ModelsSeen);
        visit(Slot::AutoRaiseDismissPercs, faction.Military.AutoRaiseDismissPercs);
        visit(Slot::OnAttackRecords, faction.Military.OnAttackRecords);
        visit(Slot::KeyValues, faction.Military.KeyValues);

        visit(Slot::AIPoolRatios, faction.AI.PoolRatios);
        visit(Slot::AIGuide, *faction.AI.Guide);

        visit(Slot::UnreadOrders55, faction.Carried.UnreadOrders55);
        visit(Slot::UnreadOrders65, faction.Carried.UnreadOrders65);
    }

    static void PackSlots(TFaction& faction) {
        // First, since it adds to the history.
        NotePowerTotals(faction);
        auto& texts = faction.Slots.Texts;
        VisitObjects(faction, [&](int slot, auto& object) { texts[slot] = Pack(object); });
        texts[Slot::Name] = faction.GetName();
        texts[Slot::Replacements] = PackReplacements(faction.Military.Replacements);
        PackAutoRaise(faction, texts[Slot::AutoRaiseUnitDefs], texts[Slot::AutoRaiseMaxima]);
        if (&faction == GameSim->PlayerFaction) NotePassword(faction.Slots[Slot::GamePassword]);
    }

    static void UnpackSlots(TFaction& faction) {
        auto& texts = faction.Slots.Texts;
        VisitObjects(faction, [&](int slot, auto& object) { Unpack(object, texts[slot]); });
        // Whoever answers them looks at both sides.
        for (TDiploObject* request : *faction.Diplomacy.Incoming) request->ToFactionUID = faction.UID;
        if (!faction.IsRequest) texts[Slot::GamePassword] = LockOf(texts[Slot::GamePassword]);
        UnpackReplacements(faction, texts[Slot::Replacements]);
        UnpackAutoRaise(faction, texts[Slot::AutoRaiseUnitDefs], texts[Slot::AutoRaiseMaxima]);
        faction.Victory.Objectives.Sort(Descending::Yes, ByValue::Yes);
        faction.Military.KnownRegions.clear();
        faction.ForgetDisplayOverrides();
    }

    static bool ReadHead(TFaction& faction, TBlockReader& reader) {
        VisitLines(reader, faction);
        MakeGameUID(faction.UID);
        faction.Events->OwnerFactionUID = faction.UID;
        faction.SetKind(faction.Carried.StoredKind);
        if (!FactionDefs.TryGet(faction.DefUID)) {
            if (GameSim->Loading) NoteUndefined(FactionsFolder, faction.DefUID);
            LogMsg({"TFaction.UnSerialize", "Unknown faction definition:", faction.DefUID}, Warning);
            return false;
        }

        if (faction.GetMaxEntrenchLevel() == 0) faction.Military.MaxEntrenchBase = cbtMaxEntrenchLevel;
        UnpackSlots(faction);
        if (faction.IsRequest)
            std::erase_if(faction.Politics.FacModGroups, [](int group) { return !FactionMods.TryGet(group); });
        // Before the forces are read, since their values and their transport depend on it.
        faction.CalcFactionModifiers();
        return true;
    }

    static void TakeOverOrders(TFaction& faction, const TFaction& request) {
        static constexpr int orders[] = {Slot::BuiltActors,     Slot::SellOffers,     Slot::BuyRequests,
                                         Slot::TaxLevels,       Slot::PopMarketPercs, Slot::UnreadOrders55,
                                         Slot::ConversionPercs, Slot::UnreadOrders65, Slot::TakenDecisions};
        // They stay in everybody's files, and nobody has as much to say of each region.
        const std::size_t longest = 10'000 + 400 * RegionDefs.Count();
        VisitObjects(faction, [&](int slot, auto& object) {
            const std::string& text = request.Slots.Texts[slot];
            if (Contains(orders, slot) && text.size() <= longest) Unpack(object, text);
        });
    }

    static std::string_view TextOf(const TFaction& faction, Slot::Packed slot) { return faction.Slots.Texts[slot]; }
};

void TFaction::Serialize(TBlockWriter& out) {
    if (IsRequest && WritingTurnFile() && AILevel == -1)
        LogMsg({"TFaction.Serialize", "Faction (UID, Name):", UID, GetName(), "Saving a request file while hosting."},
               Warning);

    const std::optional<TMapOffset> view = Display().GetMapOffset();
    if (view && !EditorMode && GameSim->GameFileKind == GameFile::Turn) {
        Seat.ViewX = view->X;
        Seat.ViewY = view->Y;
    }
    Seat.SavedTurn = GameSim->CurrentTurn;
    TFactionBlock::PackSlots(*this);
    // Nobody else learns its password, nor where its player has looked.
    const bool isForAnother = IsWrittenForAnother(*this);
    std::string& password = Slots[Slot::GamePassword];
    const ScopedValue hidden(password, isForAnother ? std::string() : password);
    const ScopedValue viewX(Seat.ViewX, isForAnother ? 0 : Seat.ViewX),
        viewY(Seat.ViewY, isForAnother ? 0 : Seat.ViewY);

    out.Begin(BlockTag);
    TFactionBlock::VisitLines(out, *this);
    WriteChildren(*this, out);
    out.End(BlockTag);
}

bool TFaction::UnSerialize(LineSpan block) {
    const TStopwatch stopwatch;
    const bool read = Guarded("TFaction.UnSerialize", false, [&] {
        const ScopedValue loading(Loading, true);
        block = WithoutBlankEnds(block);
        if (!CheckBlockTags(block, BlockTag, {"TFaction.UnSerialize", "Faction (UID, Name):", UID, NameForLog(*this)}))
            return false;
        if (IsRequest) UID = DefUID = Carried.StoredKind = 0;

        TBlockReader reader(block);
        if (!TFactionBlock::ReadHead(*this, reader)) return false;
        if (!IsRequest && !WritingTurnFile() && GameSim->PlayerFaction && GameSim->PlayerFaction->UID == UID)
            Display().SetMapOffset({Seat.ViewX, Seat.ViewY});

        DropForcesAndViews(*this);
        ReadViews(*this, block);
        ReadGroups(*this, block);
        Regions->AddNeighbourViews();
        SettleGroups(*this);
        ReadMessages(*this, block);

        // Whatever was asked for while the views were incomplete.
        for (TIntList* regions : {&Caches.NationalRgns, &Caches.ClaimedRgns, &Caches.FrontRgns}) regions->Clear();
        Caches.StockTotals.fill(NotComputed);
        Caches.CommerceShipping = NotComputed;
        Caches.MoveRegions.clear();
        ResetPrecalcData();
        PostSummaries(*this);
        return true;
    });
    // Troops are worth less far from home, and none count as such while their faction is being read.
    if (read)
        for (const TGroup* group : Groups) group->CalcStrength();

    LogMsg({"Faction data", UID, NameForLog(*this), "loaded in:", stopwatch.Milliseconds(), "ms"});
    return read;
}

int TFaction::PeekBlockUID(LineSpan block) {
    return IntOfLine(block, UIDLine);
}

int TFaction::PeekBlockDef(LineSpan block) {
    return IntOfLine(block, DefLine);
}

int TFaction::PeekBlockAILevel(LineSpan block) {
    return IntOfLine(block, AILevelLine);
}

bool TFaction::PeekBlockIsDecided(LineSpan block) {
    constexpr int undecided = static_cast<int>(VictoryState::Undecided);
    return IntOfLine(block, VerdictLine, undecided) != undecided;
}

int TFaction::PeekBlockTurn(LineSpan block) {
    return IntOfLine(block, TurnLine);
}

bool TFaction::HasAllLines(LineSpan block) {
    constexpr int next = FirstSlotLine + Slot::Count;
    return IsIndexOf(next, block) && Trim(block[next]).starts_with('{');
}

std::optional<int> TFaction::PeekBlockStock(LineSpan block, int merchUID) {
    constexpr int line = FirstSlotLine + Slot::Stocks;
    if (!IsIndexOf(line, block)) return {};
    std::optional<int> held;
    for (Fields stocks(block[line]); !stocks.AtEnd();) {
        const int merchandise = stocks.NextInt(), stock = stocks.NextInt();
        if (merchandise == merchUID) held = stock;
    }
    return held;
}

std::string PeekLock(LineSpan factionBlock) {
    constexpr int line = FirstSlotLine + Slot::GamePassword;
    const std::string stored(IsIndexOf(line, factionBlock) ? Trim(factionBlock[line]) : "");
    return stored == "NULL" ? "" : LockOf(stored);
}

bool TFaction::SeesEverything() const {
    const THost& host = *GameSim->Host;
    return host.Serializing || host.CurrentFactionUID == UID || !FoWActivated || IsRequest || GameSim->SeeAll ||
           EditorMode;
}

void TFaction::TakeOverOrderSlots(const TFaction& request) {
    const TKnownOrders known(*this);
    TFactionBlock::TakeOverOrders(*this, request);

    if (const std::string& lock = request.Slots[Slot::GamePassword]; lock.empty() || platform::IsLock(lock))
        Slots[Slot::GamePassword] = lock;

    // All else that guides the computer comes from scripts. By it the others judge what the nation is up to.
    AI.Guide->AllyRequests = request.AI.Guide->AllyRequests;
    AI.Guide->Agents.CalcAllHosts(); // their leaders may be in other groups now
    TakeOverDiplomacy(*this, request);
    VetNationalOrders(*this, known);
}

void TFaction::RestoreHistory() {
    History->UnSerialize(TFactionBlock::TextOf(*this, Slot::History));
}

bool TFaction::WasSavedWithMarkets() const {
    return HasText(TFactionBlock::TextOf(*this, Slot::CommerceZones));
}
