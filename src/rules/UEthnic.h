// Ethnic groups and religions: what the population of a region is made of.
#pragma once

#include "foundation/lists/UUIDObject.h"
#include "rules/UAttributes.h"
#include "rules/UDefList.h"

struct TPeopleDef : TUIDObject {
    TColor Color{};
    std::string ImageSmall, ImageMedium;
    TAttributes Attributes;

    void Read(const TDefFile& file);
};

struct TEthnic : TPeopleDef {};
struct TReligion : TPeopleDef {};

class TEthnics : public TDefList<TEthnic> {
public:
    TEthnics();
    void Load();
    void LoadFromFile(std::string_view folder) { LoadFiles(folder); }
};

class TReligions : public TDefList<TReligion> {
public:
    TReligions();
    void Load();
    void LoadFromFile(std::string_view folder) { LoadFiles(folder); }
};

extern TEthnics Ethnics;
extern TReligions Religions;
