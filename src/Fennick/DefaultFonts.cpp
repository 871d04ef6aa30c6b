#include "Fennick/DefaultFonts.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Text/DefaultFont.h"
#include "Fennick/Font.h"
#include "Platform/Graphics/Typeface.h"

namespace UI {

void InstallDefaultFonts(Canvas* canvas, const String& fontFile) {
    RegisterDefaultFontType(canvas->GetPropertySerializer());
    FontDescription description;
    description.name = fontFile;
    description.antialias = 1;
    description.kerning = false;
    for (const DefaultFont font : {DefaultFont::Normal, DefaultFont::Large})
        canvas->SetFont(static_cast<unsigned>(font), std::make_shared<Fennick::Font>(canvas, description));
    // Buttons and menus are written with the system's fonts, and there may be none.
    Platform::Graphics::Typeface::SetLastResort(canvas->GetFont()->GetTypeface());
}

} // namespace UI
