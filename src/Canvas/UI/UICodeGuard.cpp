#include "Canvas/UI/UICodeGuard.h"

#include "VyxBase/Util/CriticalSection.h"

namespace UI {

bool UICodeGuard::TryEnter() {
    if (!token->GetLock().TryLock())
        return false;
    stretch.emplace(*token);
    return true;
}

void UICodeGuard::Leave() {
    stretch.reset();
    token->GetLock().Unlock();
}

} // namespace UI
