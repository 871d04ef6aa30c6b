#include "Kelvane/Primitive/Button.h"

#include "Canvas/UI/KeyCode.h"
#include "Canvas/UI/Window.h"

#include <algorithm>

namespace Kelvane::Primitive {

namespace {

constexpr Color Resting = Color::FromRGB(0x566068), Hovering = Color::FromRGB(0x6C7882),
                Lit = Color::FromRGB(0x1BAED8), TextGrey = Color::FromRGB(0xEBEBEB);

// How text and picture are arranged. The text edge is the one that faces the picture.
struct Arrangement {
    FlexDirection direction;
    FlexEdge textEdge;
    bool textFirst;
};

constexpr Arrangement arrangements[] = {
    {FlexDirection::Row, FlexEdge::Right, true},
    {FlexDirection::Row, FlexEdge::Left, false},
    {FlexDirection::Column, FlexEdge::Bottom, true},
    {FlexDirection::Column, FlexEdge::Top, false},
};

bool IsEnter(const Event& event) {
    const auto* key = event.Get<KeyboardEvent>();
    return key && key->keyCode == UI::KeyCode::Enter;
}

} // namespace

Button::Button(const Rect& viewFrame)
    : View(viewFrame),
      backgroundColors{{{Resting, Hovering, Resting, Lit}, {Lit, Lit, Lit, Lit}}},
      imageView(MakeView<ImageView>(DefaultFrame)),
      label(MakeView<Label>(DefaultFrame)) {
    for (auto& row : textColors)
        row.fill(TextGrey);
    GetBackingWindow().wantsMouseMoves = true;
    imageView->GetFlex().SetFlexShrink(0);
    imageView->GetFlex().SetFlexGrow(0);
    GetFlex().SetPadding(FlexEdge::All, 10);
    GetFlex().SetJustifyContent(JustifyContent::Center);
}

void Button::Init() { UpdateContents(); }

template <typename T>
const std::optional<T>& Button::LookUp(const Table<T>& table) const {
    const auto& row = table[active];
    const auto& normal = row[static_cast<std::size_t>(Mode::Normal)];
    const auto& hover = row[static_cast<std::size_t>(Mode::Hover)];
    const auto& press = row[static_cast<std::size_t>(Mode::Pressed)];
    const auto& both = row[static_cast<std::size_t>(Mode::HoverPressed)];
    if (hovered && pressed && both)
        return both;
    if (pressed && press)
        return press;
    return hovered && hover ? hover : normal;
}

void Button::SetBackgroundColor(const std::optional<Color>& color, Mode mode, State state) {
    Store(backgroundColors, color, mode, state);
}

void Button::SetBorderColor(const std::optional<Color>& color, Mode mode, State state) {
    Store(borderColors, color, mode, state);
}

void Button::SetTextColor(const std::optional<Color>& color, Mode mode, State state) {
    Store(textColors, color, mode, state);
    UpdateContents();
}

void Button::SetImage(const std::optional<Image>& image, Mode mode, State state) {
    Store(images, image, mode, state);
    UpdateContents();
}

void Button::SetText(const std::optional<std::string>& newText) {
    text = newText;
    UpdateContents();
}

void Button::SetTextPosition(ButtonTextPosition position) {
    textPosition = position;
    UpdateContents();
}

void Button::SetTextImageSpacing(float spacing) {
    textImageSpacing = spacing;
    UpdateContents();
}

void Button::SetCornerRadius(const CornerRadius& radius) {
    cornerRadius = radius;
    SetNeedsDisplay();
}

void Button::SetBorderWidth(float width) {
    borderWidth = width;
    SetNeedsDisplay();
}

void Button::SetActive(bool newActive) { Change(active, newActive); }

void Button::Change(bool& flag, bool value) {
    if (std::exchange(flag, value) != value)
        UpdateContents();
}

void Button::UpdateContents() {
    const auto& image = LookUp(images);
    label->SetText(text.value_or(""));
    label->SetTextColor(LookUp(textColors).value_or(Color{1, 1, 1, 1}));
    imageView->SetImage(image);
    GetFlex().SetAlignItems(FlexAlignment::Center);
    const auto* arrangement = text && image ? &arrangements[static_cast<std::size_t>(textPosition)] : nullptr;
    std::vector<std::shared_ptr<View>> contents;
    if (text) {
        // Sets each margin once, so that nothing is laid out again without need.
        for (const auto edge : {FlexEdge::Bottom, FlexEdge::Top, FlexEdge::Right, FlexEdge::Left})
            label->GetFlex().SetMargin(edge,
                                       arrangement && arrangement->textEdge == edge ? textImageSpacing : 0);
        contents.push_back(label);
    }
    if (image)
        contents.insert(arrangement && !arrangement->textFirst ? contents.begin() : contents.end(),
                        imageView);
    if (arrangement)
        GetFlex().SetFlexDirection(arrangement->direction);
    SetContents(contents);
    SetNeedsDisplay();
}

// Children that stand as they should are left alone, since the pointer changes the look all the time.
void Button::SetContents(const std::vector<std::shared_ptr<View>>& contents) {
    std::vector<std::shared_ptr<View>> present;
    for (const auto& child : GetChildren())
        if (child == label || child == imageView)
            present.push_back(child);
    if (present == contents)
        return;
    for (const auto& child : present)
        if (std::find(contents.begin(), contents.end(), child) == contents.end())
            child->RemoveFromParent();
    for (const auto& child : contents)
        AddChild(child);
}

void Button::Draw(DrawContext& context, const Rect& viewBounds) {
    context.DrawBox(viewBounds, cornerRadius, LookUp(backgroundColors), LookUp(borderColors), borderWidth);
}

void Button::BeginInteraction(InteractionSource source) {
    interaction = source;
    Change(pressed, true);
    if (const auto started = handlers.onInteractionStarted)
        started();
}

// The receivers may give the button other handlers, or take it out of its window.
void Button::EndInteraction(bool isAction) {
    const auto keepAlive = weak_from_this().lock();
    const auto calls = handlers;
    interaction = InteractionSource::None;
    if (isAction && calls.onPrimaryActionPerformed)
        calls.onPrimaryActionPerformed();
    if (calls.onInteractionEnded)
        calls.onInteractionEnded();
    interaction.reset();
    Change(pressed, false);
}

void Button::Click() {
    const auto keepAlive = shared_from_this();
    if (interaction)
        return;
    BeginInteraction(InteractionSource::Keyboard);
    if (interaction == InteractionSource::Keyboard)
        EndInteraction(true);
}

Platform::AccessibleControl Button::Describe() {
    auto control = UIControl::Describe();
    control.role = Platform::AccessibleRole::PushButton;
    if (text && !text->empty())
        control.name = *text;
    if (active)
        control.isSelected = true;
    control.press = [this] { Click(); };
    return control;
}

void Button::MouseDown(const Event&) {
    if (!interaction)
        BeginInteraction(InteractionSource::Mouse);
}

void Button::MouseUp(const Event& event) {
    if (interaction != InteractionSource::Mouse)
        return;
    const auto* mouse = event.Get<MouseEvent>();
    EndInteraction(mouse && Rect::At(GetOriginInWindow(), GetBounds().GetSize()).Contains(mouse->position));
}

bool Button::KeyDown(const Event& event) {
    if (!IsEnter(event))
        return false;
    if (!interaction) // else the key repeats
        BeginInteraction(InteractionSource::Keyboard);
    return true;
}

bool Button::KeyUp(const Event& event) {
    if (interaction != InteractionSource::Keyboard || !IsEnter(event))
        return false;
    EndInteraction(true);
    return true;
}

void Button::OnFocusLost() {
    EndKeyPress();
    View::OnFocusLost();
}

void Button::ViewWillMoveToWindow(const std::shared_ptr<Window>&) {
    EndKeyPress();
    Change(hovered, false);
}

// The key's release will go elsewhere.
void Button::EndKeyPress() {
    if (interaction == InteractionSource::Keyboard)
        EndInteraction(false);
}

} // namespace Kelvane::Primitive
