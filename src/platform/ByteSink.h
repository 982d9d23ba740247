#pragma once

#include <functional>
#include <string_view>

// Takes the bytes of a file, a piece at a time.
using ByteSink = std::function<void(std::string_view)>;
