/*
 * Takes the token's lock without waiting for it, and marks a stretch only while holding it.
 */
#include "Canvas/UI/UICodeGuard.h"

#include "VyxBase/Util/CriticalSection.h"

namespace UI {

bool UICodeGuard::TryEnter() {
    if (!token->GetLock().TryLock())
        return false;
    token->BeginStretch();
    return true;
}

void UICodeGuard::Leave() {
    token->EndStretch();
    token->GetLock().Unlock();
}

} // namespace UI
