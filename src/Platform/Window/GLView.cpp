/*
 * Opens an X11 child window over a connection of its own and binds an OpenGL context to it through
 * EGL, which is loaded at run time. Open runs OpenDisplay, which fills Handles with connection,
 * screen and display, then OpenWindow, which adds window, surface and context and makes them
 * current. Only then can IsSoftware ask for the renderer's name, and only an accepted view is
 * mapped. Afterwards HandleEvents drains the connection on behalf of MakeCurrent, TakeExposure and
 * Swap, and keeps the two things they depend on: whether the window is alive and how many frames
 * are due.
 */
#include "Platform/Window/GLView.h"

#include "Platform/Base/BlockedSignals.h"

#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <GL/gl.h>
#include <dlfcn.h>
#include <link.h>
#include <unistd.h>
#include <xcb/xcb.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Platform {

namespace {

#ifndef EGL_PLATFORM_XCB_EXT
constexpr EGLenum EGL_PLATFORM_XCB_EXT = 0x31DC;
constexpr EGLint EGL_PLATFORM_XCB_SCREEN_EXT = 0x31DE;
#endif

// Loaded when first needed, and for good: drivers don't survive being unloaded.
struct EGLLibrary {
    // The static is built once, even when threads race for it, and a failure is remembered too:
    // later calls return null without trying again. The function pointers may be read only through
    // a non-null result, since after a failed load some or all of them are unset or null.
    static const EGLLibrary* Get() {
        static const EGLLibrary library;
        return library.complete ? &library : nullptr;
    }

    decltype(&::eglBindAPI) BindAPI;
    decltype(&::eglChooseConfig) ChooseConfig;
    decltype(&::eglCreateContext) CreateContext;
    decltype(&::eglCreatePlatformWindowSurface) CreatePlatformWindowSurface;
    decltype(&::eglDestroyContext) DestroyContext;
    decltype(&::eglDestroySurface) DestroySurface;
    decltype(&::eglGetConfigAttrib) GetConfigAttrib;
    decltype(&::eglGetCurrentContext) GetCurrentContext;
    decltype(&::eglGetCurrentDisplay) GetCurrentDisplay;
    decltype(&::eglGetCurrentSurface) GetCurrentSurface;
    decltype(&::eglGetPlatformDisplay) GetPlatformDisplay;
    decltype(&::eglGetProcAddress) GetProcAddress;
    decltype(&::eglInitialize) Initialize;
    decltype(&::eglMakeCurrent) MakeCurrent;
    decltype(&::eglQueryAPI) QueryAPI;
    decltype(&::eglReleaseThread) ReleaseThread;
    decltype(&::eglSwapBuffers) SwapBuffers;
    decltype(&::eglSwapInterval) SwapInterval;
    decltype(&::eglTerminate) Terminate;

private:
    // Looks up each function by name, so that the program starts on systems without EGL.
    // RTLD_LOCAL keeps the library's symbols from satisfying those of others in the process.
    EGLLibrary() {
        void* const library = dlopen("libEGL.so.1", RTLD_NOW | RTLD_LOCAL);
        if (!library)
            return;
        // Starts out true and is and-ed with each lookup, so one missing function makes the whole
        // library count as absent.
        complete = true;
        const auto load = [&](auto& function, const char* name) {
            function = reinterpret_cast<std::remove_reference_t<decltype(function)>>(dlsym(library, name));
            complete &= function != nullptr;
        };
        load(BindAPI, "eglBindAPI");
        load(ChooseConfig, "eglChooseConfig");
        load(CreateContext, "eglCreateContext");
        load(CreatePlatformWindowSurface, "eglCreatePlatformWindowSurface");
        load(DestroyContext, "eglDestroyContext");
        load(DestroySurface, "eglDestroySurface");
        load(GetConfigAttrib, "eglGetConfigAttrib");
        load(GetCurrentContext, "eglGetCurrentContext");
        load(GetCurrentDisplay, "eglGetCurrentDisplay");
        load(GetCurrentSurface, "eglGetCurrentSurface");
        load(GetPlatformDisplay, "eglGetPlatformDisplay");
        load(GetProcAddress, "eglGetProcAddress");
        load(Initialize, "eglInitialize");
        load(MakeCurrent, "eglMakeCurrent");
        load(QueryAPI, "eglQueryAPI");
        load(ReleaseThread, "eglReleaseThread");
        load(SwapBuffers, "eglSwapBuffers");
        load(SwapInterval, "eglSwapInterval");
        load(Terminate, "eglTerminate");
    }

    bool complete = false;
};

// Without a graphics card, loading the driver just to refuse it takes as long as the rest of an editor.
bool MayHaveGraphicsCard() {
    // F_OK asks only whether the device exists, not whether it may be opened. One that exists but
    // can't be used gets past this, and IsSoftware decides later by the renderer that was really
    // chosen.
    static constexpr const char* devices[] = {"/dev/dri", "/dev/nvidiactl", "/dev/dxg", "/dev/mali0"};
    return std::ranges::any_of(devices, [](const char* device) { return access(device, F_OK) == 0; });
}

// Drivers notice a new size only after a swap.
constexpr int FramesAfterChange = 2;

// X lists visuals under the depth they belong to, so the depth of a visual is found by going
// through all of them. 0 means that the screen doesn't have the visual.
int FindDepth(const xcb_screen_t& screen, xcb_visualid_t visual) {
    for (auto depth = xcb_screen_allowed_depths_iterator(&screen); depth.rem; xcb_depth_next(&depth))
        for (auto type = xcb_depth_visuals_iterator(depth.data); type.rem; xcb_visualtype_next(&type))
            if (type.data->visual_id == visual)
                return depth.data->depth;
    return 0;
}

// The library itself would unload the drivers with the last display.
void KeepDrivers() {
    std::vector<std::string> drivers;
    // Copies the names, and leaves the reopening until the walk over the loaded libraries has
    // ended. Returning 0 keeps the walk going.
    const auto add = [](dl_phdr_info* loaded, std::size_t, void* list) {
        if (const std::string_view name = loaded->dlpi_name; name.ends_with("_dri.so"))
            static_cast<std::vector<std::string>*>(list)->emplace_back(name);
        return 0;
    };
    dl_iterate_phdr(add, &drivers);
    // With RTLD_NOLOAD nothing new is loaded; the call only adds RTLD_NODELETE to a library that
    // is already there, which then stays until the process ends.
    for (const auto& driver : drivers)
        dlopen(driver.c_str(), RTLD_LAZY | RTLD_NOLOAD | RTLD_NODELETE);
}

} // namespace

// Owns what a view has opened, each member empty until its step succeeds. A view that fails
// halfway through Open is therefore cleaned up by the same destructor as a finished one.
struct GLView::Handles {
    explicit Handles(const EGLLibrary& library) : egl(library) {}

    // The order matters. EGL puts off destroying a surface or context that is still current, so
    // they are released first; the display goes before the connection it was made from.
    // ReleaseThread also resets the thread's bound API, which a surrounding Visit puts back.
    ~Handles() {
        if (display != EGL_NO_DISPLAY) {
            egl.MakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
            if (surface != EGL_NO_SURFACE)
                egl.DestroySurface(display, surface);
            if (context != EGL_NO_CONTEXT)
                egl.DestroyContext(display, context);
            egl.Terminate(display);
            egl.ReleaseThread();
        }
        // Even a failed xcb_connect returns an object that has to be given back, so this doesn't
        // ask whether the connection works.
        if (connection)
            xcb_disconnect(connection); // takes the window with it
    }

    Handles(const Handles&) = delete;
    Handles& operator=(const Handles&) = delete;

    // A reference is enough, as the library is a static that outlives the views made while the
    // program runs.
    const EGLLibrary& egl;
    xcb_connection_t* connection = nullptr;
    const xcb_screen_t* screen = nullptr;
    xcb_window_t window = 0;
    EGLDisplay display = EGL_NO_DISPLAY;
    EGLSurface surface = EGL_NO_SURFACE;
    EGLContext context = EGL_NO_CONTEXT;
};

// Remembers the five parts of EGL's state for this thread. The API comes first because the current
// context is kept per API, so the other answers hold for the one bound now.
GLView::Visit::Visit() {
    const EGLLibrary* egl = EGLLibrary::Get();
    if (!egl)
        return;
    api = egl->QueryAPI();
    display = egl->GetCurrentDisplay();
    context = egl->GetCurrentContext();
    drawSurface = egl->GetCurrentSurface(EGL_DRAW);
    readSurface = egl->GetCurrentSurface(EGL_READ);
}

GLView::Visit::~Visit() {
    const EGLLibrary* egl = EGLLibrary::Get();
    if (!egl)
        return;
    // Releases the view's context while the view's API is still bound; after BindAPI the call
    // could concern another context. A view destroyed during the visit has released it already,
    // and then there is no current display.
    if (const EGLDisplay visited = egl->GetCurrentDisplay(); visited != EGL_NO_DISPLAY)
        egl->MakeCurrent(visited, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    egl->BindAPI(api);
    // If the thread came without a context, it leaves without one.
    if (context != EGL_NO_CONTEXT)
        egl->MakeCurrent(display, drawSurface, readSurface, context);
}

// Each early return destroys the view and with it whatever Handles has gathered so far.
std::unique_ptr<GLView> GLView::Open(std::uintptr_t window, Size size, const Options& options) {
    if (!options.allowSoftware && !MayHaveGraphicsCard())
        return nullptr;
    // A new thread inherits the signal mask of the one that starts it, so this has to stand before
    // the display is opened.
    const BlockedSignals noSignals; // drivers start threads
    std::unique_ptr<GLView> view(new GLView);
    view->size = size;
    if (!view->OpenDisplay() || !view->OpenWindow(window, options))
        return nullptr;
    // Can't be asked sooner: the renderer's name is available only with a current context, which
    // OpenWindow leaves behind.
    if (!options.allowSoftware && view->IsSoftware())
        return nullptr;
    // Mapped last, so that a view that is refused never shows up on the screen. xcb only queues
    // the request; the flush sends it.
    xcb_map_window(view->handles->connection, view->handles->window);
    xcb_flush(view->handles->connection);
    return view;
}

// Stands here because unique_ptr needs the complete Handles to destroy it.
GLView::~GLView() = default;

void* GLView::FindFunction(const char* name) {
    const EGLLibrary* egl = EGLLibrary::Get();
    return egl ? reinterpret_cast<void*>(egl->GetProcAddress(name)) : nullptr;
}

// Connects to X, finds the screen and starts EGL on it. OpenWindow relies on all of this, and on
// the API bound at the end.
bool GLView::OpenDisplay() {
    const EGLLibrary* egl = EGLLibrary::Get();
    if (!egl)
        return false;
    // Made before anything is opened, so that a failure further down has an owner to clean up
    // after it.
    handles = std::make_unique<Handles>(*egl);
    int screenNumber = 0;
    // A null name means the display from the environment; screenNumber receives the screen named
    // in it.
    handles->connection = xcb_connect(nullptr, &screenNumber);
    if (xcb_connection_has_error(handles->connection))
        return false;
    auto screens = xcb_setup_roots_iterator(xcb_get_setup(handles->connection));
    // Goes to the default screen but never past the last: with two screens, number 1 takes one
    // step, and number 5 would stop after one as well.
    for (int i = 0; i < screenNumber && screens.rem > 1; ++i)
        xcb_screen_next(&screens);
    handles->screen = screens.data;

    const EGLAttrib screenAttribute[]{EGL_PLATFORM_XCB_SCREEN_EXT, screenNumber, EGL_NONE};
    handles->display = egl->GetPlatformDisplay(EGL_PLATFORM_XCB_EXT, handles->connection, screenAttribute);
    if (handles->display == EGL_NO_DISPLAY || !egl->Initialize(handles->display, nullptr, nullptr))
        return false;
    // Comes after Initialize, which loads the driver; before it there would be nothing to find.
    KeepDrivers();
    // A thread begins with OpenGL ES bound, and CreateContext makes a context for whichever API is
    // bound.
    return egl->BindAPI(EGL_OPENGL_API);
}

// Chooses a configuration in three steps: EGL filters by what is indispensable, then those with
// another colour depth than the parent's are dropped, then the nearest depth buffer wins. Window,
// surface and context are all made from that one configuration.
bool GLView::OpenWindow(std::uintptr_t parent, const Options& options) {
    const EGLLibrary& egl = handles->egl;
    const EGLDisplay display = handles->display;
    xcb_connection_t* const connection = handles->connection;

    // Sizes and samples are minimums here. The depth buffer is left out on purpose of the choice
    // below: as a minimum it would exclude configurations with fewer bits, although the nearest
    // may be one of them.
    const EGLint wanted[]{EGL_SURFACE_TYPE,
                          EGL_WINDOW_BIT,
                          EGL_RENDERABLE_TYPE,
                          EGL_OPENGL_BIT,
                          EGL_RED_SIZE,
                          8,
                          EGL_GREEN_SIZE,
                          8,
                          EGL_BLUE_SIZE,
                          8,
                          EGL_SAMPLES,
                          options.samples,
                          EGL_NONE};
    std::array<EGLConfig, 256> configs;
    EGLint count = 0;
    if (!egl.ChooseConfig(display, wanted, configs.data(), static_cast<EGLint>(configs.size()), &count))
        return false;
    const auto get = [&](EGLConfig config, EGLint attribute) {
        EGLint value = 0;
        egl.GetConfigAttrib(display, config, attribute, &value);
        return value;
    };
    // Takes the colour depth of the window below, whose colours the screen shows right. With an alpha channel
    // that it doesn't have, the desktop would shine through.
    xcb_get_geometry_reply_t* const below = xcb_get_geometry_reply(
        connection, xcb_get_geometry(connection, static_cast<xcb_drawable_t>(parent)), nullptr);
    const std::uint8_t depth = below ? below->depth : 0;
    std::free(below);
    const auto getDepth = [&](EGLConfig config) {
        return FindDepth(*handles->screen, static_cast<xcb_visualid_t>(get(config, EGL_NATIVE_VISUAL_ID)));
    };
    // Moves the fitting ones to the front in EGL's order. Beneath a window of depth 24, a
    // configuration whose visual has depth 32 goes. The range must not be empty, as the result of
    // min_element is dereferenced.
    const auto end = std::remove_if(configs.begin(), configs.begin() + count,
                                    [&](EGLConfig config) { return getDepth(config) != depth; });
    if (end == configs.begin())
        return false;
    // The first of equals wins: for a wish of 24 bits, 16 and 32 are both 8 away, so the one that
    // EGL listed earlier is taken.
    const EGLConfig config = *std::min_element(configs.begin(), end, [&](EGLConfig a, EGLConfig b) {
        const auto distance = [&](EGLConfig c) {
            return std::abs(get(c, EGL_DEPTH_SIZE) - options.depthBits);
        };
        return distance(a) < distance(b);
    });

    const auto visual = static_cast<xcb_visualid_t>(get(config, EGL_NATIVE_VISUAL_ID));
    // A window whose visual differs from its parent's needs a colour map for that visual and a
    // border pixel of its own; inheriting either makes the server refuse it.
    const xcb_colormap_t colorMap = xcb_generate_id(connection);
    xcb_create_colormap(connection, XCB_COLORMAP_ALLOC_NONE, colorMap, handles->screen->root, visual);
    handles->window = xcb_generate_id(connection);
    // The values must follow the order of the mask's bits: border pixel, events, colour map. The
    // events chosen are those HandleEvents reads; mouse and keys aren't among them, so X passes
    // these on to the parent.
    const std::uint32_t values[]{0, XCB_EVENT_MASK_EXPOSURE | XCB_EVENT_MASK_STRUCTURE_NOTIFY, colorMap};
    // Waits for the server's answer, so that a bad parent is noticed here and not after EGL has
    // been given the window. Sizes are at least 1 because X refuses 0.
    xcb_generic_error_t* const error = xcb_request_check(
        connection,
        xcb_create_window_checked(
            connection, depth, handles->window, static_cast<xcb_window_t>(parent),
            static_cast<std::int16_t>(options.position.x), static_cast<std::int16_t>(options.position.y),
            static_cast<std::uint16_t>(std::max(size.width, 1)),
            static_cast<std::uint16_t>(std::max(size.height, 1)), 0, XCB_WINDOW_CLASS_INPUT_OUTPUT, visual,
            XCB_CW_BORDER_PIXEL | XCB_CW_EVENT_MASK | XCB_CW_COLORMAP, values));
    if (error) {
        std::free(error);
        return false;
    }

    // The platform variant takes a pointer to the window's id, not the id itself. Both results are
    // stored before either is checked, so that one made without the other is still destroyed.
    handles->surface = egl.CreatePlatformWindowSurface(display, config, &handles->window, nullptr);
    handles->context = egl.CreateContext(display, config, EGL_NO_CONTEXT, nullptr);
    if (handles->surface == EGL_NO_SURFACE || handles->context == EGL_NO_CONTEXT ||
        !egl.MakeCurrent(display, handles->surface, handles->surface, handles->context))
        return false;
    // Applies to the surface that is current, so it has to follow MakeCurrent. 1 waits for one
    // refresh of the screen per swap, 0 for none.
    egl.SwapInterval(display, options.waitsForScreen ? 1 : 0);
    return true;
}

// Goes by the name that the driver gives its renderer and needs the view's context to be current.
// No name at all counts as software, so that Open refuses what it can't identify.
bool GLView::IsSoftware() const {
    const auto getString = reinterpret_cast<decltype(&::glGetString)>(FindFunction("glGetString"));
    const auto* name = getString ? reinterpret_cast<const char*>(getString(GL_RENDERER)) : nullptr;
    const std::string_view renderer = name ? name : "";
    return renderer.empty() || renderer.find("llvmpipe") != renderer.npos ||
           renderer.find("softpipe") != renderer.npos || renderer.find("swrast") != renderer.npos ||
           renderer.find("Software") != renderer.npos;
}

// Reads the events first, so that a window destroyed meanwhile isn't handed to EGL. The API is
// bound each time because it belongs to the thread, and other code there may have changed it.
bool GLView::MakeCurrent() {
    HandleEvents();
    const EGLLibrary& egl = handles->egl;
    return alive && egl.BindAPI(EGL_OPENGL_API) &&
           egl.MakeCurrent(handles->display, handles->surface, handles->surface, handles->context);
}

// Sends nothing for an unchanged size, which spares a round of redrawing. The new size isn't drawn
// at once: the server's ConfigureNotify makes HandleEvents ask for frames.
void GLView::SetSize(Size newSize) {
    if (newSize == size)
        return;
    size = newSize;
    // Only what is sent is raised to 1; the size that was asked for is kept for the comparison, so
    // 0 by 50 goes out as 1 by 50.
    const std::uint32_t values[]{static_cast<std::uint32_t>(std::max(size.width, 1)),
                                 static_cast<std::uint32_t>(std::max(size.height, 1))};
    xcb_configure_window(handles->connection, handles->window,
                         XCB_CONFIG_WINDOW_WIDTH | XCB_CONFIG_WINDOW_HEIGHT, values);
    xcb_flush(handles->connection);
}

void GLView::SetPosition(Point position) {
    // Negative places survive the cast: -5 becomes 0xFFFFFFFB, and X reads the lower 16 bits as a
    // signed number, -5 again.
    const std::uint32_t values[]{static_cast<std::uint32_t>(position.x),
                                 static_cast<std::uint32_t>(position.y)};
    xcb_configure_window(handles->connection, handles->window, XCB_CONFIG_WINDOW_X | XCB_CONFIG_WINDOW_Y,
                         values);
    xcb_flush(handles->connection);
}

// Mapping a window again brings an Expose event for what is visible of it, so its picture is
// redrawn through TakeExposure.
void GLView::Show(bool visible) {
    if (visible)
        xcb_map_window(handles->connection, handles->window);
    else
        xcb_unmap_window(handles->connection, handles->window);
    xcb_flush(handles->connection);
}

int GLView::GetFileDescriptor() const { return xcb_get_file_descriptor(handles->connection); }

bool GLView::TakeExposure() {
    HandleEvents();
    // Counts down but never below 0. A new view starts with 1; after a change the answers are
    // true, true, false, so the second frame is drawn once a swap has told the driver the size.
    return framesToDraw > 0 && framesToDraw-- > 0;
}

// Takes whatever has arrived without waiting for more. Several changes at once set the counter
// again and don't add up.
void GLView::HandleEvents() {
    while (xcb_generic_event_t* event = xcb_poll_for_event(handles->connection)) {
        // The top bit only marks events that another client sent, so it is masked off. Errors come
        // with type 0 and end up in the default case.
        switch (event->response_type & 0x7F) {
        case XCB_EXPOSE:
        case XCB_CONFIGURE_NOTIFY: framesToDraw = FramesAfterChange; break;
        case XCB_DESTROY_NOTIFY: alive = false; break;
        default: break;
        }
        std::free(event);
    }
    // Once false, alive stays false, whether the window went or the connection broke.
    alive &= !xcb_connection_has_error(handles->connection);
}

// A swap on a destroyed window would be an error in the driver, so the events are read right
// before it.
void GLView::Swap() {
    HandleEvents();
    if (alive)
        handles->egl.SwapBuffers(handles->display, handles->surface);
}

} // namespace Platform
