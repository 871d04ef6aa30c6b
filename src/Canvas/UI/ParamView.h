// Binds a control to one parameter, given directly or found by the control's "Controller Key Path".
#pragma once

#include "Controller/BoolParam.h"
#include "Controller/EnumParam.h"
#include "Controller/FloatParam.h"
#include "Controller/GrabbedParamHandle.h"
#include "VyxBase/Util/Signal.h"
#include "VyxBase/Util/Types.h"

#include <memory>
#include <optional>

namespace UI {

class Window;

namespace param_view_detail {

template <typename T>
struct ParamOf;

template <>
struct ParamOf<float> {
    using Type = Controller::FloatParam;
};

template <>
struct ParamOf<bool> {
    using Type = Controller::BoolParam;
};

template <>
struct ParamOf<unsigned> {
    using Type = Controller::EnumParam;
};

} // namespace param_view_detail

// A second base of controls, for float, bool and unsigned. A control that is bound to nothing has a parameter
// of its own. Parameters outlive the controls bound to them. [main thread]
template <typename T>
class ParamView : noncopyable {
public:
    using Param = typename param_view_detail::ParamOf<T>::Type;

    virtual ~ParamView();

    // A path that names no parameter of this kind changes nothing.
    virtual void SetControllerKeyPath(const String& keyPath);
    // Null stands for a new parameter of the control's own. Clears the key path.
    virtual void SetController(Param* parameter);

    // Never null.
    virtual Param* GetController() { return controller; }

    virtual const Param* GetController() const { return controller; }

    // For windows with several parameters: the property is then called "PrefixController Key Path".
    virtual void SetControllerPropertyPrefix(const String& newPrefix);

    // Called after every new binding. Like OnValueChanged, not from the constructor of the view.
    virtual void OnControllerChanged() {}

    // Called with the parameter's value, while the window is in a frame.
    virtual void OnValueChanged(T) {}

protected:
    // Whether the control is bound to nothing.
    bool HasDefaultController() const { return defaultController != nullptr; }

    // The window is the control itself.
    ParamView(Window& controlWindow, Param* parameter);
    // Without the property the control can't be bound by a layout.
    ParamView(Window& controlWindow, bool createProperty)
        requires std::same_as<T, unsigned>;

    // Brackets a gesture of the user, until ReleaseParam or the next binding.
    void GrabParam()
        requires std::same_as<T, float>;
    void ReleaseParam()
        requires std::same_as<T, float>;

private:
    void CreateControllerProperty();
    void BindController(Param* parameter);
    void FollowFrame();
    String GetPropertyName() const;

    Window& window;
    Param* controller = nullptr;
    std::unique_ptr<Param> defaultController;
    Connection valueConnection;
    Controller::SharedGrabbedParamHandle<T> grabHandle;
    Tracker lifetime;
    std::optional<String> propertyPrefix;
};

extern template class ParamView<float>;
extern template class ParamView<bool>;
extern template class ParamView<unsigned>;

} // namespace UI
