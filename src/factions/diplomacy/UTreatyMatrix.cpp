// The treaty matrix and its line in a saved game.
#include "factions/diplomacy/UDiplomacy.h"

#include "foundation/UGuard.h"
#include "foundation/lists/USymMatrix.h"

namespace {

constexpr std::string_view MatrixMarker = "[TMILM]";
constexpr std::string_view DatabaseMarker = "[TMTDB]";

} // namespace

TTreatyMatrix::TTreatyMatrix() : Matrix(std::make_unique<TIntListSymMatrix>()) {}

TTreatyMatrix::~TTreatyMatrix() = default;

void TTreatyMatrix::AddFaction(int factionUID) {
    Guarded({"TTreatyMatrix.AddFaction", Critical}, [&] { Matrix->AddColumn(factionUID); });
}

void TTreatyMatrix::Clear() {
    Matrix->Clear();
}

std::string TTreatyMatrix::Serialize() const {
    return Concat(MatrixMarker, Matrix->Serialize(), MatrixMarker, DatabaseMarker, NullText, DatabaseMarker);
}

bool TTreatyMatrix::UnSerialize(std::string_view text) {
    Matrix->Unserialize(TextBetween(text, MatrixMarker, 1));
    return true;
}
