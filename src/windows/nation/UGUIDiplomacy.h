// Relations with other nations: who they are, what has been agreed, and what is proposed, answered or cancelled.
#pragma once

#include "factions/UFaction.h"
#include "factions/diplomacy/UDiploObject.h"
#include "factions/diplomacy/UDiplomacyDef.h"
#include "windows/ledger/ULedgerPage.h"

/// "Caldrevin and Ormivel"; "Caldrevin > Mervanth" when only one of them is bound.
std::string DescribeParties(const TDiploObject& treaty);

/// All that it costs us towards that nation.
std::string DescribePrice(const TDiplomacyDef& option, const TFaction& other);
/// With what it ends. The host gives up what the nation cannot pay for after its other orders.
bool IsTooDear(const TDiplomacyDef& option, const TFaction& other);
/// What it does to relations with them, at once and in a year.
std::string DescribeMood(const TDiplomacyDef& option, const TFaction& other);
/// That it asks for what we may do without it; empty when we may not.
std::string DescribeIdleRequest(const TDiplomacyDef& option, const TFaction& other);

class TGUIDiplomacy final : public TLedgerPage {
public:
    TGUIDiplomacy();

    void Reset() override;
    void OnFrame() override;

protected:
    void Init() override;
    void Fill() override;

private:
    enum class Treaties { InEffect, Available, ToReply, Sent };
    enum class Listed { Nations, Claims, Colonies, Freeable };
    static constexpr int FilterGroups = 5;

    // --- The two nations, and the list of all: windows/nation/UGUIDiplomacy.cpp. The world is read anew with each
    // hosted turn, so nothing of it is kept but UIDs.
    TFaction* GetViewer() const;
    TFaction* GetTarget() const;
    bool IsOwnView() const;
    std::vector<TFaction*> ListNations() const;
    /// Whether the viewer has, or could have, anything to do with it.
    bool IsInPlay(const TFaction& nation) const;
    bool IsListed(const TFaction& nation) const;
    std::vector<const TFaction*> ListColumns() const;
    /// What the nation of that row and that of the column think of each other.
    void ShowOpinion(int row, int column, const TFaction* nation, const TFaction* other) const;
    void FillSide(std::string_view side, std::string_view flag, std::string_view name, TFaction* nation);
    void FillNations();
    std::string DescribeTreaties(const TFaction& nation) const;
    void BindFilters();
    void ShowFilters() const;
    void SwapSides();

    // --- The list of treaties and requests: windows/nation/UGUIDiplomacy_Treaties.cpp
    struct TTreatyRow {
        const TDiplomacyDef* Option = nullptr;
        std::string Text, Hint;
        std::function<void()> Action; ///< of a click; without one the row takes none
    };
    std::vector<TTreatyRow> ListTreaties();
    TTreatyRow DescribeInEffect(const TDiploObject& treaty, int index, int count);
    TTreatyRow DescribeReceived(TDiploObject& request);
    TTreatyRow DescribeSent(TDiploObject& request);
    /// What has been handed over in an earlier turn cannot be taken back.
    static bool CanWithdraw(const TDiploObject* request);
    void FillTreaties();
    void ScrollTreaties(int rows);
    void ShowTreaties(Treaties kind);
    /// The request that the player is about to answer. Null without one.
    TDiploObject* GetAnswered() const;
    void PrepareAnswer(int index);
    void Answer(DiploState answer);
    void AskToEnd(const TDiploObject& treaty);

    // --- The editor of proposals: windows/nation/UGUIDiplomacy_Proposal.cpp
    /// What the player has set on one tab: two numbers, or regions, colonies or nations by their UIDs.
    struct TTerms {
        int First = 0, Second = 0;
        std::vector<int> Picked;
    };
    void BindEditor();
    void HideEditor();
    void Face(int nationUID);
    void OpenEditor(const TDiplomacyDef& option);
    void FillEditor();
    void TellTerms(const TDiploObject* request, std::string_view term, bool isTooDear);
    void FillNote(const std::string& note);
    void AddToTerms(const std::string& text); ///< as a paragraph of its own
    bool HasWarWithTarget() const;
    /// Nothing is proposed or answered.
    bool IsAtRest() const;
    void ShowTab(int tab);
    void FillMargin() const;
    void FillSliders(std::string_view term);
    void FillTermList();
    std::vector<int> ListTermItems() const;
    std::string NameTermItem(int uid) const;
    const TFaction& FindHolder(int uid) const;
    std::string DescribeClaims() const;
    void PickTermItem(int uid);
    /// The proposal as it would be sent now.
    TDiploObject MakeDraft() const;
    int GetBaseBalance() const;
    int GetBalance() const;
    static int GetPrice(const TDiploObject& draft, const TFaction& payer);
    const TFaction& GetPayer() const;
    std::string DescribeRisk() const;
    void FillWarscore();
    /// As it is now, and paid for.
    bool CanBeSent() const;
    void Send();
    /// It leaves at the end of the turn, and is seen among what was sent, where a click withdraws it.
    void Dispatch(const TDiplomacyDef& act, const TFaction& receiver,
                  const std::function<void(TDiploObject&)>& setTerms = nullptr);

    void StartTurn();
    std::string Game; ///< for which the chosen nation is kept from one opening to the next
    int Turn = -1;
    int ViewerUID = NoUID, TargetUID = NoUID;
    std::array<int, FilterGroups> Filters; ///< the chosen one of each group, or -1
    Treaties TreatyKind = Treaties::InEffect;
    int TreatyOffset = 0, TreatyCount = 0, TreatyRows = 0;
    int AnsweredIndex = -1;                ///< of the request that the player is about to answer
    const TDiplomacyDef* Option = nullptr; ///< being proposed
    std::vector<TTerms> Terms;             ///< one for each tab
    int Tab = -1;
    Listed List = Listed::Nations;
};
