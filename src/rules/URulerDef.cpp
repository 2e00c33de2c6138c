// Reading ruler definitions.
#include "rules/URulerDef.h"

#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "rules/UFacAttribDef.h"
#include "settings/USettings.h"

namespace {

constexpr TDefListInfo ListInfo{
    .Loader = "TRulerDefList.LoadFromFile",
    .Extension = "rul",
    .BadUID = TDefFile::IncorrectUID,
    .Loaded = " Rulers loaded from ",
    .Files = " Ruler Definition files in",
    .Timed = true,
    .GapIndex = "Index",
    .GapIn = "Ruler definitions",
    .Getter = "TRulerDefList.Get",
};

/// The value that a ruler gives to one faction attribute.
struct TLeaning {
    int Kind;
    std::string_view Label, Key;
    int TRulerDef::* Field;
};

constexpr TLeaning Leanings[] = {
    {FacAttrib::Organization, "Organization", "FactionOrganization", &TRulerDef::FactionOrganization},
    {FacAttrib::Tech, "Tech", "TechnologicalApproach", &TRulerDef::TechnologicalApproach},
    {FacAttrib::Trade, "Trade", "TradeAttitude", &TRulerDef::TradeAttitude},
    {FacAttrib::Government, "Government", "GovernmentType", &TRulerDef::GovernmentType},
    {FacAttrib::Social, "Social", "SocialOverture", &TRulerDef::SocialOverture},
    {FacAttrib::Religion, "Religion", "ReligiousAttitude", &TRulerDef::ReligiousAttitude},
    {FacAttrib::Economy, "Economy", "EconomicModel", &TRulerDef::EconomicModel},
    {FacAttrib::Military, "Military", "MilitarySystem", &TRulerDef::MilitarySystem},
    {FacAttrib::Projection, "Projection", "PowerProjection", &TRulerDef::PowerProjection},
    {FacAttrib::Education, "Education", "EducationLevel", &TRulerDef::EducationLevel},
    {FacAttrib::NationIdent, "NationIdent", "Nationalidentity", &TRulerDef::Nationalidentity},
    {FacAttrib::Bureaucracy, "Bureaucracy", "Bureaucracy", &TRulerDef::Bureaucracy},
};

constexpr std::string_view EarliestDate = "0001/01/01";

int Required(const TDefFile& file, std::string_view key) {
    return file.RequiredInt(key, TDefFile::IncorrectValueOf(key));
}

std::string ReadDate(const TDefFile& file, std::string_view key, std::string_view absent) {
    std::string date = file.Text(key, absent);
    if (date.size() != EarliestDate.size())
        file.Complain(Concat("Incorrect entry for database object (", key, "): Length <> 10 (yyyy/mm/dd)"));
    return date;
}

} // namespace

TRulerDefList RulerDefs;

void TRulerDef::Read(const TDefFile& file) {
    FactionTag = file.Text("FactionTag");
    if (FactionTag.empty()) file.Complain(TDefFile::IncorrectValueOf("FactionTag"));
    Name = file.Text("Name");
    ShortName = file.Text("ShortName");
    Government = file.Text("Government");
    PoliticalParty = file.Text("PoliticalParty");
    Title = file.Text("Title");
    Text = file.Text("Text");
    ImageSmall = file.Text("ImageSmall");
    ImageMedium = file.Text("ImageMedium");
    ImageLarge = file.Text("ImageLarge");
    SetImperialism(Required(file, "Imperialism"));
    SetDiplomacy(Required(file, "Diplomacy"));
    SetAdministration(Required(file, "Administration"));
    Attributes = TAttributes(file.Text("Attributes"));
    ElectionAttributes = TAttributes(file.Text("ElectionAttributes"));
    StartDate = ReadDate(file, "StartDate", EarliestDate);
    EndDate = ReadDate(file, "EndDate", EarliestDate);
    SetRemChanceEndDate(file.Int("RemChanceEndDate"));
    AbsEndDate = ReadDate(file, "AbsEndDate", "");
    Seniority = Required(file, "Seniority");
    Position = Required(file, "Position");
    IsActive = Required(file, "IsActive");
    FactionSwitch = file.Text("FactionSwitch");
    for (const TLeaning& leaning : Leanings)
        this->*leaning.Field = file.CheckedInt(leaning.Key, 0, TDefFile::IncorrectValueOf(leaning.Label));
    FacModAdd.FromStr(file.Text("FacModAdd"));
}

int TRulerDef::GetFacAttrib(int kind) const {
    for (const TLeaning& leaning : Leanings)
        if (leaning.Kind == kind) return this->*leaning.Field;
    return 0;
}

TRulerDefList::TRulerDefList() : TDefList(ListInfo) {}

void TRulerDefList::Load() {
    Clear();
    if (rulDiplomacyMode < DiplomacyMode::ByTreaties) return;
    if (FolderExists(RulersFolder))
        LoadFromFile(RulersFolder);
    else if (FolderExists(Rulers102Folder))
        LoadFromFile(Rulers102Folder);
}

bool TRulerDefList::HasUID(int uid) const {
    return FastFind(Items, uid) >= 0;
}
