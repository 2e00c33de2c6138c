// The search for the cheapest way. Nothing is reset between searches: round numbers tell what is current.
#include "foundation/maths/UPathFinder.h"

#include "foundation/UProfiler.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/maths/UTrigo.h"

namespace {

constexpr int Unreached = std::numeric_limits<int>::max();

void ReportSelfLink(const TPathNode& node) {
    LogMsg({"TPathNode.GetNodeCost", "The Node of UID", node.UID,
            "is adjacent to itself! Check the region files for an erroneous linkage or jumplink."},
           Error);
}

int CappedSum(int a, int b) {
    return static_cast<int>(Clamp<std::int64_t>(std::int64_t{a} + b, NotANumber, Unreached));
}

} // namespace

// --- Nodes

TPathNode::TPathNode(TPathFinder& owner, int uid, std::string_view name, int x, int y) : X(x), Y(y), Owner(owner) {
    UID = uid;
    Name = name;
}

TPathNode::Link* TPathNode::LinkTo(const TPathNode& node) {
    for (Link& link : Links)
        if (link.To == &node) return &link;
    return nullptr;
}

bool TPathNode::AddNeighborByUID(int uid, LogRefusal log) {
    const auto refuse = [&](LogValues reason) {
        if (log == LogRefusal::Yes) LogMsg(reason, Error);
        return false;
    };
    constexpr const char* operation = "TPathNode.AddNeighborByUID";
    if (NeighborCount() == MaxNeighbors)
        return refuse(
            {operation, "all neighbors are already filled in node (UID)", UID, "max allowed is:", MaxNeighbors});
    TPathNode* neighbor = Owner.FindNode(uid);
    if (!neighbor) return refuse({operation, "The Node of UID", uid, "has not been found in the Pathfinder"});
    if (LinkTo(*neighbor))
        return refuse({operation, "The Node of UID", uid, "is already registered in node (UID)", UID, ", not added."});

    constexpr std::size_t usual = 8;
    if (Links.empty()) Links.reserve(usual);
    Links.push_back({.To = neighbor});
    if (Link* back = neighbor->LinkTo(*this)) back->Mutual = Links.back().Mutual = true;
    return true;
}

int TPathNode::AskCost(const TPathNode& to) const {
    return Owner.OnGetNodeCost ? Owner.OnGetNodeCost(*this, to) : 1;
}

int TPathNode::StepCost(Link& link) {
    if (link.CostRound != Owner.CostRound) {
        link.Cost = AskCost(*link.To);
        if (link.Mutual && Owner.OnGetNodeCost) link.CostRound = Owner.CostRound;
    }
    return link.Cost;
}

int TPathNode::GetNodeCost(TPathNode& from) {
    if (from.UID == UID) ReportSelfLink(*this);
    Link* link = from.LinkTo(*this);
    return link ? from.StepCost(*link) : from.AskCost(*this);
}

int TPathNode::PathCost() const {
    return SearchRound == Owner.SearchRound ? G : 0;
}

int TPathNode::Heuristic() const {
    if (Owner.Weight == 0 || !Owner.Target) return 0;
    return Trunc(Distance(X, Y, Owner.Target->X, Owner.Target->Y) * Owner.Weight);
}

// --- The graph

TPathFinder::TPathFinder(float weight, int ceiling, UseHeuristic heuristic)
    : Weight(heuristic == UseHeuristic::Yes ? weight : 0), Ceiling(ceiling) {}

TPathNode* TPathFinder::Add(int uid, std::string_view name, int x, int y, LogRefusal log) {
    if (uid != NoUID && FindNode(uid)) {
        if (log == LogRefusal::Yes)
            LogMsg({"TPathFinder.Add", "The UID", uid, "is already registered into the pathfinder"}, Error);
        return nullptr;
    }
    const auto place = std::partition_point(Nodes.begin(), Nodes.end(), [&](auto* node) { return node->UID <= uid; });
    return Nodes.Insert(static_cast<int>(place - Nodes.begin()), std::make_unique<TPathNode>(*this, uid, name, x, y));
}

TPathNode* TPathFinder::FindNode(int uid) const {
    return Nodes.TryGet(FastFind(Nodes, uid));
}

void TPathFinder::ClearLinks() {
    for (TPathNode* node : Nodes) node->Links.clear();
}

// --- The search

bool TPathFinder::Find(int startUID, int endUID, TIntList& path, ResetCosts reset, FullSearch full) {
    path.clear();
    TPathNode *start = FindNode(startUID), *end = FindNode(endUID);
    if (!start) {
        LogMsg({"TPathFinder.Find", "Unable to find the start node of UID", startUID}, Error);
        return false;
    }
    if (!end) {
        LogMsg({"TPathFinder.Find", "Unable to find the end node of UID", endUID}, Error);
        return false;
    }
    std::vector<TPathNode*> nodes;
    const bool found = Search(*start, *end, nodes, reset, full);
    for (const TPathNode* node : nodes) path.push_back(node->UID);
    return found;
}

bool TPathFinder::Search(TPathNode& start, TPathNode& target, std::vector<TPathNode*>& path, ResetCosts reset,
                         FullSearch full) {
    const TStopwatch stopwatch;
    path.clear();
    OpenHeap.clear();
    Entries = 0;
    Target = &target;
    ++SearchRound;
    if (reset == ResetCosts::Yes) ++CostRound;

    bool found = ExpandStart(start, full);
    while (!found) {
        TPathNode* best = PopBest();
        if (!best) break;
        if (TotalCost(*best) >= Ceiling) {
            LogMsg({"TPathFinder.Search",
                    "OpenList has candidates, but all nodes have an impossible cost: Unable to find next node"},
                   Critical);
            return false;
        }
        best->Place = TPathNode::State::Closed;
        found = best == &target;
        if (!found) Expand(*best);
    }

    for (TPathNode* node = found ? &target : &ClosestNode(start); node; node = node->Parent) path.push_back(node);
    std::reverse(path.begin(), path.end());
    LastSearchMicroseconds = stopwatch.Microseconds();
    return found;
}

/// Gives the node its fresh state when this search meets it for the first time.
TPathNode& TPathFinder::Touch(TPathNode& node) const {
    if (node.SearchRound != SearchRound) {
        node.SearchRound = SearchRound;
        node.Place = TPathNode::State::Unseen;
        node.G = 0;
        node.H = Unreached;
        node.Parent = nullptr;
    }
    return node;
}

/// True when the target is next to the start and that is good enough.
bool TPathFinder::ExpandStart(TPathNode& start, FullSearch full) {
    Touch(start).Place = TPathNode::State::Closed;
    for (TPathNode::Link& link : start.Links) {
        if (link.To == &start) {
            ReportSelfLink(start);
            continue;
        }
        const int cost = start.StepCost(link);
        if (cost >= Ceiling) continue;
        Reach(Touch(*link.To), start, cost);
        if (full == FullSearch::No && link.To == Target) return true;
        Open(*link.To);
    }
    return false;
}

void TPathFinder::Expand(TPathNode& node) {
    for (TPathNode::Link& link : node.Links) {
        TPathNode& next = Touch(*link.To);
        if (&next == &node) ReportSelfLink(node);
        if (next.Place == TPathNode::State::Closed) continue;
        const int step = node.StepCost(link);
        if (step >= Ceiling) continue;

        const int cost = CappedSum(node.G, step);
        if (next.Place == TPathNode::State::Unseen) {
            Reach(next, node, cost);
            if (TotalCost(next) < Ceiling) Open(next);
        } else if (cost < next.G) {
            Reach(next, node, cost);
            Push(next);
        }
    }
}

void TPathFinder::Reach(TPathNode& node, TPathNode& parent, int cost) {
    node.Parent = &parent;
    node.G = cost;
    if (node.H == Unreached) node.H = node.Heuristic();
}

void TPathFinder::Open(TPathNode& node) {
    node.Place = TPathNode::State::Open;
    node.Entry = Entries++;
    Push(node);
}

/// A node that got cheaper is pushed again; its dearer candidate comes up after it is closed, and is skipped.
void TPathFinder::Push(TPathNode& node) {
    OpenHeap.push_back({std::int64_t{TotalCost(node)} << 32 | node.Entry, &node});
    std::push_heap(OpenHeap.begin(), OpenHeap.end());
}

TPathNode* TPathFinder::PopBest() {
    while (!OpenHeap.empty()) {
        TPathNode* node = OpenHeap.front().Node;
        std::pop_heap(OpenHeap.begin(), OpenHeap.end());
        OpenHeap.pop_back();
        if (node->Place == TPathNode::State::Open) return node;
    }
    return nullptr;
}

int TPathFinder::TotalCost(const TPathNode& node) {
    return CappedSum(node.G, node.H);
}

TPathNode& TPathFinder::ClosestNode(TPathNode& start) const {
    TPathNode* closest = &start;
    for (TPathNode* node : Nodes)
        if (node->SearchRound == SearchRound && node->H < closest->H) closest = node;
    return *closest;
}
