#pragma once

#include "engine/base/Names.h"

namespace game {

enum class Currency { CO, GE, KE };                           // coins, gems, keys
enum class StoreCurrency { None = -10, CO = 0, GE, RM, AD };  // RM: real money, AD: watching an advertisement
enum class Token { AD, GE };                                  // how a turn of the prize wheel is paid
ENUM_BY_NAME(Currency, CO, GE, KE)
ENUM_BY_NAME(StoreCurrency, None, CO, GE, RM, AD)
ENUM_BY_NAME(Token, AD, GE)

}  // namespace game
