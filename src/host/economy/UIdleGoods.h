// What has lain in the stores of a nation for months, though others would buy it.
#pragma once

/// Only players are told: the computer sells by itself.
void TellOfIdleGoods();
