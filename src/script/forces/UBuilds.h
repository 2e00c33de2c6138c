// What Apply makes of a creation block.
#pragma once

class TCall;

// --- script/forces/UBuilds.cpp
void ApplyCreateGroup(TCall& call);
void ApplyCreateUnit(TCall& call);
void ApplyCreateSubUnit(TCall& call);
void ApplyCreateStruc(TCall& call);

// --- script/forces/UBuilds_Commit.cpp
/// Does what SetCommit has asked for, now that a unit has joined the selected group. False when it was refused.
bool CommitGroup(TCall& call);
