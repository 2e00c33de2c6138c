// What hangs on the player's orders.
#pragma once

/// After every order that was given or taken back. Brings up to date what the forces can be told and how long they
/// march, the transport and power in use, the balance, the marks on the map, and all open windows.
void UpdateAfterOrder();
