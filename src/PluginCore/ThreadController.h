// An instance's two host locks.
#pragma once

#include "VyxBase/Util/CriticalSection.h"

#include <memory>

// Taken in the order main lock, UI lock, processing lock. Both are recursive.
struct ThreadController {
    explicit ThreadController(const String& owner)
        : processing(std::make_shared<Atomic::CriticalSection>(String("%1 Processing CritSec").Arg(owner))),
          ui(std::make_shared<Atomic::CriticalSection>(String("%1 UI CritSec").Arg(owner))) {}

    const std::shared_ptr<Atomic::CriticalSection> processing;
    const std::shared_ptr<Atomic::CriticalSection> ui;
};
