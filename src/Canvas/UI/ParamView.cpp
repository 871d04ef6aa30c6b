/*
 * Ties a window to a parameter. BindController is the one place here that sets controller;
 * SetController and the key path property both lead to it. After construction controller isn't
 * null, because a default made here stands in when no parameter is given. Values reach
 * OnValueChanged only while the window has a frame, and FollowFrame delivers the current one when
 * a frame is entered.
 */
#include "Canvas/UI/ParamView.h"

#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Window.h"
#include "Controller/BoolParamMemory.h"
#include "Controller/EnumParamMemory.h"
#include "Controller/FloatParamMemory.h"

namespace UI {

namespace {

// The argument only selects the overload by its type.
std::unique_ptr<Controller::FloatParam> MakeDefault(float) {
    return std::make_unique<Controller::FloatParamMemory>("", 0.0f, value_range<float>{0, 1});
}

std::unique_ptr<Controller::BoolParam> MakeDefault(bool) {
    return std::make_unique<Controller::BoolParamMemory>(false);
}

std::unique_ptr<Controller::EnumParam> MakeDefault(unsigned) {
    return std::make_unique<Controller::EnumParamMemory>(0u, value_range<unsigned>{0, 0});
}

} // namespace

template <typename T>
ParamView<T>::ParamView(Window& controlWindow, Param* parameter) : window(controlWindow) {
    CreateControllerProperty();
    BindController(parameter);
    FollowFrame();
}

template <typename T>
ParamView<T>::ParamView(Window& controlWindow, bool createProperty)
    requires std::same_as<T, unsigned>
    : window(controlWindow) {
    // Without it, SetControllerPropertyPrefix can add the property later under its prefixed name.
    if (createProperty)
        CreateControllerProperty();
    BindController(nullptr);
    FollowFrame();
}

template <typename T>
ParamView<T>::~ParamView() = default;

template <typename T>
String ParamView<T>::GetPropertyName() const {
    return propertyPrefix.value_or(String()) + "Controller Key Path";
}

template <typename T>
void ParamView<T>::CreateControllerProperty() {
    const String name = GetPropertyName();
    const auto* existing = window.GetProperties().find(name);
    // A second call with the same name must not connect the slot again.
    if (existing && existing->template Get<String>())
        return;
    window.AddProperty<String>(name, "KeyPath", String());
    window.SetPropertyRequiredValueType<Param*>(name);
    window.GetPropertyChangedSignal(name).Connect(
        lifetime, [this] { SetControllerKeyPath(window.GetProperty<String>(GetPropertyName())); });
    // The window may keep this function after the view is gone, so the token is checked before a
    // member is read.
    window.controllersAtPoint = [this, alive = lifetime.GetToken()](Point) {
        return alive.expired() ? std::vector<Object*>() : std::vector<Object*>{controller};
    };
}

template <typename T>
void ParamView<T>::SetControllerKeyPath(const String& keyPath) {
    // SetController empties the property after binding, and this return keeps the new parameter in
    // place.
    if (keyPath.IsEmpty() || !window.GetFrame())
        return;
    const auto value = window.GetFrame()->ValueForKeyPath(keyPath.GetView());
    if (auto* parameter = Controller::GetKVCObject<Param>(value))
        BindController(parameter);
}

template <typename T>
void ParamView<T>::SetController(Param* parameter) {
    // OnControllerChanged, called while binding, may destroy the view.
    const auto alive = lifetime.GetToken();
    BindController(parameter);
    if (!alive.expired())
        window.SetProperty<String>(GetPropertyName(), String());
}

template <typename T>
void ParamView<T>::SetControllerPropertyPrefix(const String& newPrefix) {
    propertyPrefix = newPrefix;
    CreateControllerProperty();
}

template <typename T>
void ParamView<T>::BindController(Param* parameter) {
    // The connection and the grab belong to the old controller, which may be the default that is
    // replaced below.
    valueConnection.Disconnect();
    grabHandle.reset();
    // Null makes a fresh default, and another parameter drops the old one. Binding the default
    // itself must keep it, or controller would point to a deleted object.
    if (!parameter || parameter != defaultController.get())
        defaultController = parameter ? nullptr : MakeDefault(T());
    controller = parameter ? parameter : defaultController.get();
    valueConnection = controller->GetValueSignal().Connect(lifetime, [this](const T& value) {
        if (window.GetFrame())
            OnValueChanged(value);
    });
    const auto alive = lifetime.GetToken();
    OnControllerChanged();
    if (!alive.expired() && window.GetFrame())
        OnValueChanged(controller->GetValue());
}

template <typename T>
void ParamView<T>::FollowFrame() {
    window.GetFrameChangedSignal().Connect(lifetime, [this] {
        if (window.GetFrame())
            OnValueChanged(controller->GetValue());
    });
}

template <typename T>
void ParamView<T>::GrabParam()
    requires std::same_as<T, float>
{
    grabHandle.reset(); // an earlier gesture ends first
    grabHandle = Controller::MakeSharedGrabbedParamHandle<float>(*controller);
}

template <typename T>
void ParamView<T>::ReleaseParam()
    requires std::same_as<T, float>
{
    grabHandle.reset();
}

// The members are defined here, so other files can use just these three types.
template class ParamView<float>;
template class ParamView<bool>;
template class ParamView<unsigned>;

} // namespace UI
