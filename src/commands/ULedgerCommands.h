// The player's choices in the classic ledger.
#pragma once

void ChangeLedgerPage(int page);
