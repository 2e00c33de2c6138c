// Faction definitions: a nation's tags, names, pictures and constants, before any game exists.
#pragma once

#include "foundation/lists/UUIDObject.h"
#include "foundation/maths/UGeometry.h"
#include "rules/UDefList.h"

#include <array>

/// One general headquarters that the faction can form.
struct TGHQInfo {
    std::string NationTag, Name, Text;
    int RegionUID = 0; ///< its base
};

/// The fields are named after the keys of the file. `Kind`: 0 major, 1 minor, 2 unstable, 3 tribal.
class TFactionDef : public TUIDObject {
public:
    std::string FactionTag, FactionFileID, NativeTag, DisplayTag, CoopTag;
    std::string ShortName, AdjectiveF, AdjectiveM, PopName;
    bool IsMajor = true;
    int StateEthnic = NoUID, AreaUIFilter = 0, ForeignEntryKind = 0, MaxCapitalNb = 1, RecoverRate = 100;
    int NationResilience = 1, NationResilienceAIN = 3, NationResilienceAIH = 6, NationResilienceAIVH = 9;
    int WarWeariness = 0;

    // Naming forces
    int GroupNumbering = 0, UnitNumbering = 0;
    std::string ForceName, DetachName, LeaderForce, HQStackName, FleetName, LeaderFleetName, ColoName;
    std::string Leader1Force, Leader2Force, Leader3Force, Leader1ColoForce, Leader2ColoForce, Leader3ColoForce;
    std::string SmallCombiName, MedCombiName, LargeCombiName, LeaderRank1, LeaderRank2, LeaderRank3;
    bool LdrNameInHQ = false;
    std::vector<TGHQInfo> GHQs;

    // Pictures and colours
    std::string BackgroundBmp, MiniFlagImg, CSFlagImg, RightFlagImg, LeftFlagImg, InspectorBmp;
    std::string ArmyBullet, FleetBullet, EventBackImg, FactionPickFlag, FactionPickFlagHL;
    std::string LedgerImage, LedgerSigImg, LedgerSigImgSmall, LedgerFinancialsImg, LedgerDraftsImg, LedgerPoliticsImg;
    std::string CapitalSymbol, Cursor, HQStackBadge;
    std::array<std::string, 3> InterfElts; ///< the keys InterfElt1 to InterfElt3
    int CSFlagNb = 0, HQStackBadNb = 0;
    TColor Color{}, SecondaryColor{}, MinimapColor{}, CounterColor{}, CounterWkColor{};
    bool ShadowCounterColor = true;
    TListCoo BlockadeCoo;

    void Read(const TDefFile& file);

    /// The entries of that nation; all of them for the empty text.
    int CountGHQ(std::string_view nationTag = {}) const;
    /// An index outside the list is an error and gives an empty entry.
    const TGHQInfo& GetGHQ(int index) const;
    /// The index of the entry with that name, accents and letter case ignored; -1 when there is none.
    int FindGHQ(std::string_view name) const;

    std::string MiniFlagImage() const;
    std::string CounterImage() const;
    std::string BannerImage() const;
};

class TFactionDefs : public TDefList<TFactionDef> {
public:
    enum class OwnTagOnly : bool { No, Yes };
    enum class LogMissing : bool { No, Yes };

    TFactionDefs();
    void Load();
    void LoadFromFile(std::string_view folder);

    /// Letter case counts.
    const TFactionDef* GetByTag(std::string_view tag) const;
    /// The last definition that uses those files.
    const TFactionDef* GetByFileID(std::string_view fileID, OwnTagOnly ownTagOnly) const;
    const TFactionDef* GetFactionByUID(int uid, LogMissing log) const;

    /// The definition tagged "CMN", which holds what all factions share.
    const TFactionDef* Common = nullptr;
};

extern TFactionDefs FactionDefs;
