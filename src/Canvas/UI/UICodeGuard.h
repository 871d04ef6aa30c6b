// Runs the run loop's items as UI code of one plug-in instance.
#pragma once

#include "Canvas/UI/CanvasUICodeToken.h"
#include "Platform/Base/RunLoopGuard.h"

#include <memory>

namespace UI {

class UICodeGuard final : public Platform::RunLoopGuard {
public:
    explicit UICodeGuard(std::shared_ptr<CanvasUICodeToken> uiToken) : token(std::move(uiToken)) {}

    bool TryEnter() override;
    void Leave() override;

private:
    const std::shared_ptr<CanvasUICodeToken> token;
};

} // namespace UI
