// The signs of families of troops and of filters, which lists and ledger share.
#pragma once

#include <string>

/// By the code of the family.
std::string GetFamilySymbol(int family);

// --- The filters of the ledger's lists, by their place. Any other place gives -1: all.
int GetUnitFilterFamily(int filter);
int GetGroupFilterCode(int filter);
std::string GetGroupFilterSymbol(int code);
