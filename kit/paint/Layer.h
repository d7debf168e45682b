#pragma once

// What a formula of a painting comes to: one or more channels, each with a number for every texel.

#include <algorithm>
#include <cstddef>
#include <vector>

namespace kit::paint {

// A channel that doesn't change across or upwards is one texel wide or high, and costs as little.
struct Channel {
    int width = 1, height = 1;
    std::vector<float> values{0.0f};

    float At(int x, int y) const { return values[(height > 1 ? y * width : 0) + (width > 1 ? x : 0)]; }
};

using Layer = std::vector<Channel>;

template <class Function>
Channel MakeChannel(int width, int height, Function function) {
    Channel channel{width, height, std::vector<float>(static_cast<size_t>(width) * height)};
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            channel.values[y * width + x] = function(x, y);
    return channel;
}

// Calls the function with the numbers of the channels at each texel.
template <class Function, class... Channels>
Channel Combine(Function function, const Channels&... channels) {
    return MakeChannel(std::max({channels.width...}), std::max({channels.height...}),
                       [&](int x, int y) { return function(channels.At(x, y)...); });
}

} // namespace kit::paint
