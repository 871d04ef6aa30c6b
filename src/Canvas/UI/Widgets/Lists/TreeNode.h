// One entry of a tree list.
#pragma once

#include "Canvas/UI/Window.h"

#include <array>
#include <memory>
#include <vector>

namespace Fennick {
class DesignInterface;
}

namespace UI {

struct TreeNode {
    String text;
    Fennick::DesignInterface* object = nullptr; // what it stands for
    unsigned id = 0;
    int depth = 0; // 1 at the top level
    TreeNode* parent = nullptr;
    std::vector<std::shared_ptr<TreeNode>> children{};
    std::unique_ptr<Window> row{};
    bool selected = false;
    bool collapsed = true;
    std::array<bool, 3> listed{}; // by the list's Mode
};

} // namespace UI
