// Ruler definitions: the heads of state and prime ministers that a faction can have.
#pragma once

#include "foundation/lists/ULists.h"
#include "foundation/lists/UUIDObject.h"
#include "rules/UAttributes.h"
#include "rules/UDefList.h"

/// The fields are named after the keys of the file.
class TRulerDef : public TUIDObject {
public:
    static constexpr int MaxRating = 9;

    std::string FactionTag, ShortName, Title, Government, PoliticalParty, FactionSwitch;
    std::string ImageSmall, ImageMedium, ImageLarge;
    int Imperialism = 0, Diplomacy = 0, Administration = 0;
    TAttributes Attributes, ElectionAttributes;
    std::string StartDate, EndDate, AbsEndDate; ///< yyyy/mm/dd
    int RemChanceEndDate = 0, Seniority = 0, IsActive = 0;
    int Position = 0; ///< 0 head of state, 1 prime minister
    int FactionOrganization = 0, TechnologicalApproach = 0, TradeAttitude = 0, GovernmentType = 0;
    int SocialOverture = 0, ReligiousAttitude = 0, EconomicModel = 0, MilitarySystem = 0;
    int PowerProjection = 0, EducationLevel = 0, Nationalidentity = 0, Bureaucracy = 0;
    TIntList FacModAdd;

    void Read(const TDefFile& file);

    void SetImperialism(int rating) { Imperialism = std::min(rating, MaxRating); }
    void SetDiplomacy(int rating) { Diplomacy = std::min(rating, MaxRating); }
    void SetAdministration(int rating) { Administration = std::min(rating, MaxRating); }
    void SetRemChanceEndDate(int percent) { RemChanceEndDate = std::clamp(percent, 0, 100); }

    /// The value that the ruler gives to a FacAttrib kind; 0 for any other number.
    int GetFacAttrib(int kind) const;

    bool HasAttribute(std::string_view tag) const { return Attributes.HasTag(tag); }
    bool HasElectionAttribute(std::string_view tag) const { return ElectionAttributes.HasTag(tag); }
    int GetElectionAttributeValue(std::string_view tag) const { return std::max(0, ElectionAttributes.GetValue(tag)); }
};

class TRulerDefList : public TDefList<TRulerDef> {
public:
    TRulerDefList();
    /// Leaves the list empty below DiplomacyMode::ByTreaties.
    void Load();
    void LoadFromFile(std::string_view folder) { LoadFiles(folder); }

    bool HasUID(int uid) const;
};

extern TRulerDefList RulerDefs;
