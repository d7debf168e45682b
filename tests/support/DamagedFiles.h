#pragma once

#include <functional>
#include <span>

// Hands a reader many damaged copies of a good file: cut at every length (at most a few hundred), and with
// some bytes changed at places that are the same in every run. Each copy is a block of its own, so that the
// address sanitiser sees every read past the end.
void ForEachDamagedCopy(std::span<const std::byte> file,
                        const std::function<void(std::span<const std::byte>)>& read);
