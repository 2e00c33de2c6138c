// Best-first search for the cheapest way through a graph whose step costs the owner supplies.
#pragma once

#include "foundation/lists/ULists.h"
#include "foundation/lists/UUIDObject.h"

#include <new>

class TPathFinder;
class TPathNode;

/// The cost of a step. Takes a lambda that captures a few pointers or numbers:
///     finder.OnGetNodeCost = [this](const TPathNode& from, const TPathNode& to) { return ...; };
class TNodeCostEvent {
public:
    TNodeCostEvent(std::nullptr_t = nullptr) {}
    template <class Cost>
        requires std::is_invocable_r_v<int, const Cost&, const TPathNode&, const TPathNode&> &&
                 (!std::same_as<Cost, TNodeCostEvent>)
    TNodeCostEvent(Cost cost) {
        static_assert(sizeof(Cost) <= sizeof(Captures) && std::is_trivially_copyable_v<Cost>);
        new (Captures) Cost(cost);
        Call = [](const void* captures, const TPathNode& from, const TPathNode& to) -> int {
            return (*static_cast<const Cost*>(captures))(from, to);
        };
    }

    explicit operator bool() const { return Call != nullptr; }
    int operator()(const TPathNode& from, const TPathNode& to) const { return Call(Captures, from, to); }

private:
    int (*Call)(const void*, const TPathNode&, const TPathNode&) = nullptr;
    alignas(void*) std::byte Captures[6 * sizeof(void*)]{};
};

enum class LogRefusal : bool { No, Yes };
enum class UseHeuristic : bool { No, Yes };
/// No keeps the step costs that earlier searches asked for.
enum class ResetCosts : bool { No, Yes };
/// No takes a target next to the start at once, even when a detour is cheaper.
enum class FullSearch : bool { No, Yes };

class TPathNode : public TUIDObject {
public:
    static constexpr int MaxNeighbors = 32;

    TPathNode(TPathFinder& owner, int uid = NoUID, std::string_view name = {}, int x = 0, int y = 0);

    bool AddNeighborByUID(int uid, LogRefusal log = LogRefusal::Yes);
    int NeighborCount() const { return CountOf(Links); }
    TPathNode* Neighbor(int slot) const { return Links.at(slot).To; }

    /// The cost of the step from the other node into this one; 1 without a cost event.
    int GetNodeCost(TPathNode& from);
    /// The cost of the way to here that the last search found; 0 for its start and for nodes it did not reach.
    int PathCost() const;
    /// The estimate of what is left from here to the target of the search.
    int Heuristic() const;

    int X = 0, Y = 0;

private:
    friend class TPathFinder;

    struct Link {
        TPathNode* To = nullptr;
        int Cost = 0;
        /// The cost is known while this equals the owner's CostRound.
        unsigned CostRound = 0;
        /// The neighbour links back. Only then is the cost kept.
        bool Mutual = false;
    };
    enum class State : std::uint8_t { Unseen, Open, Closed };

    Link* LinkTo(const TPathNode& node);
    int StepCost(Link& link);
    int AskCost(const TPathNode& to) const;

    TPathFinder& Owner;
    std::vector<Link> Links;

    /// The fields below hold while this equals the owner's SearchRound.
    unsigned SearchRound = 0;
    State Place = State::Unseen;
    int G = 0, H = 0;
    /// When it became open: the earlier node wins a tie.
    int Entry = 0;
    TPathNode* Parent = nullptr;
};

class TPathFinder {
public:
    /// A step or a whole way that costs `ceiling` or more is impassable.
    TPathFinder(float weight, int ceiling, UseHeuristic heuristic);
    TPathFinder(const TPathFinder&) = delete;
    TPathFinder& operator=(const TPathFinder&) = delete;

    /// The new node; nothing when the UID is taken.
    TPathNode* Add(int uid, std::string_view name, int x, int y, LogRefusal log = LogRefusal::Yes);
    int Count() const { return Nodes.Count(); }
    /// In UID order.
    TPathNode* Get(int index) const { return Nodes[index]; }
    TPathNode* FindNode(int uid) const;
    void ClearLinks();

    /// `path` runs from the start to the end, both included. When there is no way it leads to the node that came
    /// closest. A start that is the end gives false.
    bool Find(int startUID, int endUID, TIntList& path, ResetCosts reset = ResetCosts::Yes,
              FullSearch full = FullSearch::Yes);
    bool Search(TPathNode& start, TPathNode& target, std::vector<TPathNode*>& path, ResetCosts reset, FullSearch full);

    TNodeCostEvent OnGetNodeCost;
    std::int64_t LastSearchMicroseconds = 0;

private:
    friend class TPathNode;

    struct Candidate {
        /// The total cost in the upper half, the order of entry in the lower.
        std::int64_t Rank;
        TPathNode* Node;

        /// A heap has its greatest item on top.
        bool operator<(const Candidate& other) const { return Rank > other.Rank; }
    };

    TPathNode& Touch(TPathNode& node) const;
    bool ExpandStart(TPathNode& start, FullSearch full);
    void Expand(TPathNode& node);
    void Reach(TPathNode& node, TPathNode& parent, int cost);
    void Open(TPathNode& node);
    void Push(TPathNode& node);
    TPathNode* PopBest();
    static int TotalCost(const TPathNode& node);
    TPathNode& ClosestNode(TPathNode& start) const;

    TUIDObjectList<TPathNode> Nodes;
    float Weight;
    int Ceiling;
    const TPathNode* Target = nullptr;
    std::vector<Candidate> OpenHeap;
    int Entries = 0;
    unsigned SearchRound = 0, CostRound = 1;
};
