/*
 * Describes pictures as a list of names, sizes and drawing functions. MakeArtwork builds the list,
 * and the drawing itself is left to those functions, which get a Drawing to work on. Where
 * gradients, clips, groups or text are needed, they use the cairo context of the Drawing directly,
 * and the blend pad is computed pixel by pixel. The icons passed in have to outlive the list,
 * because two of the drawing functions keep a reference to one of them.
 */
#include "Artwork.h"

#include <cairo-ft.h>
#include <ft2build.h>

#include FT_FREETYPE_H

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <numbers>
#include <stdexcept>
#include <vector>

namespace Pictures {

namespace {

// In the order of padCorners: blue above, purple at the lower left, salmon at the lower right.
constexpr Color sectionColors[] = {Blue, Purple, Salmon};

// ---- Gauges: a ring with a gap below, which grows clockwise from the lower left.

constexpr int gaugeSize = 43, gaugeFrames = 129, gaugeColumns = 13, gaugeRows = 10;

// The order is that of the brightening table in DrawGauge, which uses the state as an index.
enum class GaugeState { Rest, Hover, Active };

// Angles run clockwise from the right, since y grows downwards: the ring goes from 135 at the
// lower left over 270 at the top to 405, which is 45 at the lower right. A value of .5 ends at 135
// + 270 * .5 = 270.
void DrawGauge(Drawing& drawing, double x, double y, double value, const Color& color, GaugeState state) {
    constexpr double radius = 19.75, width = 2.5, start = 135, sweep = 270;
    const double brightening[] = {0, .22, .45};
    x += gaugeSize / 2.;
    y += gaugeSize / 2. + 1; // where the figures of the value have their middle
    if (state == GaugeState::Active) {
        drawing.AddCircle(x, y, radius);
        drawing.Fill(color.WithAlpha(.16));
    }
    drawing.AddArc(x, y, radius, start, start + sweep);
    drawing.Stroke(state == GaugeState::Rest ? DarkGrey : Slate, width);
    // At least a tenth of a degree, so that the arc isn't empty at 0.
    drawing.AddArc(x, y, radius, start, start + std::max(sweep * value, .1));
    drawing.Stroke(Mix(color, White, brightening[static_cast<int>(state)]), width);
}

Picture MakeGaugeSheet(std::string name, const Color& color, GaugeState state) {
    return {std::move(name), gaugeColumns * gaugeSize, gaugeRows * gaugeSize,
            [color, state](Drawing& drawing) {
                // Frames fill the sheet row by row. The last one, 128, lands in column 128 % 13 =
                // 11 and row 128 / 13 = 9 and shows 128 / 128. Of the 130 cells, the final one
                // stays empty.
                for (int frame = 0; frame < gaugeFrames; ++frame)
                    DrawGauge(drawing, frame % gaugeColumns * gaugeSize, frame / gaugeColumns * gaugeSize,
                              frame / (gaugeFrames - 1.), color, state);
            }};
}

// ---- Tracks, their fills and handles.

Picture MakeTrack(std::string name, int width, const Color& color) {
    return {std::move(name), width, 6,
            [width, color](Drawing& drawing) { drawing.DrawBox(0, 1, width, 4, &color, 2); }};
}

// With a mark where the gain is 0 dB.
void DrawGainTrack(Drawing& drawing) {
    constexpr double width = 120, unity = 60 / 70.;
    drawing.DrawBox(0, 1, width, 4, &DarkGrey, 2);
    drawing.DrawBox(std::round(width * unity), 0, 1, 6, &Slate);
}

void DrawStyleTrack(Drawing& drawing) {
    cairo_pattern_t* const gradient = cairo_pattern_create_linear(0, 0, 300, 0);
    cairo_pattern_add_color_stop_rgb(gradient, 0, DarkGrey.red, DarkGrey.green, DarkGrey.blue);
    cairo_pattern_add_color_stop_rgb(gradient, 1, Silver.red, Silver.green, Silver.blue);
    drawing.AddBox(0, 1, 300, 4, 2);
    cairo_set_source(drawing.GetContext(), gradient);
    cairo_fill(drawing.GetContext());
    // Gives up only this function's reference; the context keeps its own while the gradient is its
    // source.
    cairo_pattern_destroy(gradient);
}

Picture MakeHandle(std::string name, int diameter) {
    return {std::move(name), diameter, diameter, [diameter](Drawing& drawing) {
                drawing.DrawBox(0, 0, diameter, diameter, &NearBlack, diameter / 2., &Light, 1.5);
            }};
}

// ---- Marks of the product and its maker.

void DrawBadge(Drawing& drawing) {
    // The blend pad's own triangle, each side an arc around a point near the corner across from it.
    constexpr double centre[3][2] = {{35.2, 32}, {14.8, 32}, {25, 14.2}}, radius = 19.5;
    // For the first side, from (25, 14.2) to (35.2, 32), half is 10.3 and height 16.6, which puts
    // the centre of the arc at about (15.7, 31.3), beside the corner opposite. The corners are
    // visited clockwise, the direction in which cairo_arc draws, so each arc starts where the last
    // one ended. The radius must not fall below half, or the root has no real value.
    const auto addTriangle = [&] {
        for (int i = 0; i < 3; ++i) {
            const auto& from = centre[(i + 2) % 3];
            const auto& to = centre[i];
            // The arc from one corner to the next bulges outwards.
            const double dx = to[0] - from[0], dy = to[1] - from[1], half = std::hypot(dx, dy) / 2,
                         height = std::sqrt(radius * radius - half * half),
                         x = (from[0] + to[0]) / 2 - dy / (2 * half) * height,
                         y = (from[1] + to[1]) / 2 + dx / (2 * half) * height;
            cairo_arc(drawing.GetContext(), x, y, radius, std::atan2(from[1] - y, from[0] - x),
                      std::atan2(to[1] - y, to[0] - x));
        }
        cairo_close_path(drawing.GetContext());
    };
    drawing.DrawBox(0, 0, 50, 50, &NearBlack);

    cairo_t* const context = drawing.GetContext();
    cairo_pattern_t* const below = cairo_pattern_create_linear(14.8, 32, 35.2, 32);
    cairo_pattern_add_color_stop_rgb(below, 0, Purple.red, Purple.green, Purple.blue);
    cairo_pattern_add_color_stop_rgb(below, 1, Salmon.red, Salmon.green, Salmon.blue);
    // Blue is solid for the first quarter and gone at 14.2 + .85 * 20.4 = 31.5, just above the
    // lower corners, where purple and salmon remain.
    cairo_pattern_t* const above = cairo_pattern_create_linear(25, 14.2, 25, 34.6);
    for (const auto& [offset, alpha] : {std::pair(0., 1.), {.25, 1.}, {.85, 0.}})
        cairo_pattern_add_color_stop_rgba(above, offset, Blue.red, Blue.green, Blue.blue, alpha);
    // The order matters: the blue that fades lies over the solid gradient. The path is made again
    // because cairo_stroke uses it up.
    for (cairo_pattern_t* const gradient : {below, above}) {
        addTriangle();
        cairo_set_line_width(context, 3);
        cairo_set_source(context, gradient);
        cairo_stroke(context);
        cairo_pattern_destroy(gradient);
    }
    drawing.AddCircle(25, 26, 2.5);
    drawing.Fill(Light);
}

void DrawMaker(Drawing& drawing) {
    drawing.AddCircle(22.75, 24.5, 10);
    drawing.AddPath("M26.75 28.5L33 34.75");
    drawing.Stroke(Silver);
}

void DrawTitle(Drawing& drawing, const std::string& font) {
    static const FT_Library library = [] {
        FT_Library created = nullptr;
        FT_Init_FreeType(&created);
        return created;
    }();
    FT_Face face = nullptr;
    if (FT_New_Face(library, font.c_str(), 0, &face))
        throw std::runtime_error(font + " is no font");
    cairo_t* const context = drawing.GetContext();
    cairo_font_face_t* const fontFace = cairo_ft_font_face_create_for_ft_face(face, FT_LOAD_NO_HINTING);
    cairo_set_font_face(context, fontFace);
    cairo_set_font_size(context, 20);
    // Centred by the font's ascent and descent, as the editor does it.
    const double ascent = 20. * face->ascender / face->units_per_EM,
                 descent = -20. * face->descender / face->units_per_EM;
    // FreeType's descender is negative, hence the minus sign. With an ascent of 20 and a descent
    // of 5 the baseline is at 32.5, so the text spans 12.5 to 37.5 around the middle of the 50
    // units.
    cairo_move_to(context, 0, 25 + (ascent - descent) / 2);
    cairo_text_path(context, "Halvern");
    drawing.Fill(Light);
    cairo_set_font_face(context, nullptr);
    cairo_font_face_destroy(fontFace);
    // The face lives as long as cairo may use it: until the program ends.
}

// ---- The blend pad: each place has the colours of the corners that are near.

constexpr double padCorners[][2] = {{.5, .075}, {.1319392, .7125}, {.8680608, .7125}}, padRadius = .7361216;

// Fills the whole square brightly for the node, or the triangle with a soft edge and faint arcs of equal
// level.
void DrawBlendPad(Drawing& drawing, int size, bool isForNode) {
    const int pixels = drawing.GetScale().ToPixels(size);
    cairo_surface_t* const image = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, pixels, pixels);
    cairo_surface_flush(image);
    std::uint8_t* const data = cairo_image_surface_get_data(image);
    const int stride = cairo_image_surface_get_stride(image);
    // A fixed start makes the noise, and so the picture, the same in each run.
    std::uint32_t seed = 7;
    // Half a step of noise keeps the soft gradients from showing bands.
    const auto noise = [&seed] {
        // The product needs 64 bits. The modulus is prime and the seed isn't 0, so it never
        // becomes 0 and gets stuck. The first value is 7 * 16807 = 117649, which yields nearly
        // -.5.
        seed = static_cast<std::uint32_t>(std::uint64_t(seed) * 16807 % 2147483647);
        return seed / 2147483647. - .5;
    };
    const auto toByte = [](double value) { return std::clamp(std::lround(value), 0l, 255l); };
    // Colours are mixed as amounts of light, so the gamma of 2.2 is removed here and applied again
    // at the end.
    const auto toLinear = [&toByte](float value) { return std::pow(toByte(value * 255) / 255., 2.2); };
    for (int row = 0; row < pixels; ++row) {
        for (int column = 0; column < pixels; ++column) {
            const double x = (column + .5) / pixels, y = (row + .5) / pixels;
            double weights = 0, farthest = 0, nearest = 1, line = 0, color[3]{};
            for (int corner = 0; corner < 3; ++corner) {
                // The weight falls from 1 at a corner to nearly 0 at .766, a little more than the
                // side of the triangle. The small addend keeps each weight above 0, and so the sum
                // that the colours are divided by.
                const double distance = std::hypot(x - padCorners[corner][0], y - padCorners[corner][1]),
                             weight = std::pow(std::max(0., 1 - distance / (padRadius * 1.04)), 1.7) + 1e-5;
                const Color& base = sectionColors[corner];
                const double linear[] = {toLinear(base.red), toLinear(base.green), toLinear(base.blue)};
                weights += weight;
                farthest = std::max(farthest, distance);
                nearest = std::min(nearest, distance);
                for (int i = 0; i < 3; ++i)
                    color[i] += weight * linear[i];
                // Each arc is a thin line that fades out 1 / 277 from its level, 2.9 units on a
                // pad of 800.
                for (const double level : {.35, .4796, .5412, .5917})
                    line += std::max(0., 1 - std::abs(distance - level) * 277) * .5;
            }
            // padRadius is also the distance between two corners, so the points whose farthest
            // corner is no more than that away form a triangle with round sides. The edge is soft:
            // it is half at .012 inside that limit and about .24 on it.
            const double edge = isForNode ? 1 : 1 / (1 + std::exp((farthest - padRadius + .012) / .0105)),
                         depth =
                             isForNode ? 1.12 : .2 + .62 * std::pow(std::max(0., 1 - nearest / .425), 1.25),
                         grey = (color[0] + color[1] + color[2]) / 3 / weights;
            const auto alpha = toByte(255 * edge + (isForNode ? 0 : noise()));
            std::uint32_t pixel = static_cast<std::uint32_t>(alpha) << 24;
            for (int i = 0; i < 3; ++i) {
                const double plain = color[i] / weights,
                             strong = isForNode ? grey + (plain - grey) * 1.35 : plain,
                             lit = std::clamp(strong * depth + (isForNode ? .03 : line * .012), 0., 1.);
                const double value = std::clamp(std::pow(lit, 1 / 2.2) * 255 + noise(), 0., 255.);
                // cairo's ARGB32 holds colours already multiplied by alpha: 200 at an alpha of 128
                // is stored as 100. Red goes to bit 16, green to 8 and blue to 0.
                pixel |= static_cast<std::uint32_t>(toByte(value * static_cast<double>(alpha) / 255))
                         << (16 - 8 * i);
            }
            std::memcpy(data + row * stride + 4 * column, &pixel, 4);
        }
    }
    cairo_surface_mark_dirty(image);
    cairo_t* const context = drawing.GetContext();
    cairo_save(context);
    cairo_scale(context, double(size) / pixels, double(size) / pixels);
    cairo_set_source_surface(context, image, 0, 0);
    cairo_paint(context);
    cairo_restore(context);
    cairo_surface_destroy(image);
}

// ---- Backgrounds of panes and dialogs.

void DrawOptionsGround(Drawing& drawing) {
    drawing.DrawBox(0, 0, 400, 364, &Panel, 5);
    cairo_t* const context = drawing.GetContext();
    cairo_save(context);
    // The clip cuts the square corners of the two bars to the rounded frame; it ends before the
    // outline is drawn.
    drawing.AddBox(1, 1, 398, 362, 4);
    cairo_clip(context);
    drawing.DrawBox(1, 1, 398, 49, &DarkGrey);
    drawing.DrawBox(1, 314, 398, 49, &DarkGrey);
    cairo_restore(context);
    drawing.DrawBox(0, 0, 400, 364, nullptr, 5, &Slate);
}

void DrawConsentGround(Drawing& drawing) {
    constexpr double width = 400, height = 387, artwork = 125;
    constexpr int lines = 27;
    cairo_t* const context = drawing.GetContext();
    cairo_save(context);
    drawing.AddBox(0, 0, width, height, 12);
    cairo_clip(context);
    drawing.DrawBox(0, 0, width, height, &Panel);
    drawing.DrawBox(0, 0, width, artwork, &Field);
    // A sound that rings out, each line a little later and softer than the one before.
    for (int i = 0; i < lines; ++i) {
        const double age = i / (lines - 1.);
        // Two blends in a row: i = 13 gives an age of .5 and pure purple, where both halves meet.
        const Color color = age < .5 ? Mix(Blue, Purple, age * 2) : Mix(Purple, Salmon, age * 2 - 1);
        for (double x = 0; x <= width; x += 2) {
            const double t = x / width, level = 46 * std::exp(-2.6 * t) * (1 - age * .72);
            // The first call starts the path, since cairo_line_to without a current point only
            // moves there. At the left, level is 46 for the first curve and 46 * .28 = 12.9 for
            // the last.
            cairo_line_to(context, x, 63 + level * std::sin(t * 15 - age * 2.1));
        }
        drawing.Stroke(color.WithAlpha(.95 - .5 * age), 1);
    }
    cairo_restore(context);
    drawing.DrawBox(0, 0, width, height, nullptr, 12, &DarkGrey);
}

// The pane's frame with a pointer in the upper left corner, which is not stretched.
void AddPopOverPath(Drawing& drawing) {
    // The straight sides lie on halves, so that an outline of width 1 covers whole units.
    drawing.AddPath("M14.5 17.5L19 17.5L23 13L27 17.5L65.5 17.5C67.71 17.5 69.5 19.29 69.5 21.5L69.5 67.5"
                    "C69.5 69.71 67.71 71.5 65.5 71.5L14.5 71.5C12.29 71.5 10.5 69.71 10.5 67.5L10.5 21.5"
                    "C10.5 19.29 12.29 17.5 14.5 17.5Z");
}

void DrawPopOver(Drawing& drawing) {
    // Outlines of falling width, each in the strength that a blurred edge has at that distance.
    constexpr double reach = 7, step = .25, deviation = 2.5, strength = .667;
    cairo_t* const context = drawing.GetContext();
    // The shadow is made in a group, because the source operator replaces what is there; directly
    // on the picture it would erase instead of blend.
    cairo_push_group(context);
    cairo_translate(context, 0, 2);
    cairo_set_operator(context, CAIRO_OPERATOR_SOURCE);
    // From wide and faint to narrow and strong, each outline replacing the middle of the last. A
    // stroke reaches half its width to each side, hence 2 * distance. Alpha grows from about .002
    // at 7 to .31 at .25.
    for (double distance = reach; distance > 0; distance -= step) {
        AddPopOverPath(drawing);
        drawing.Stroke(
            Color().WithAlpha(strength * std::erfc(distance / deviation / std::numbers::sqrt2) / 2),
            2 * distance);
    }
    // This also ends the shift and the operator set since the push.
    cairo_pop_group_to_source(context);
    cairo_paint(context);
    AddPopOverPath(drawing);
    drawing.Fill(NearBlack);
    AddPopOverPath(drawing);
    drawing.Stroke(Slate, 1);
}

// ---- Small pictures made of several shapes.

void DrawCheckbox(Drawing& drawing, bool isChecked) {
    drawing.DrawBox(0, 0, 14, 14, isChecked ? &Slate : nullptr, 3, &Slate, 1.5);
    if (isChecked) {
        drawing.AddPath("M4 7.2L6.2 9.4L10.2 4.9");
        drawing.Stroke(Light);
    }
}

void DrawStep(Drawing& drawing, int step) {
    for (int i = 0; i < 3; ++i) {
        drawing.AddCircle(2.5 + 7.5 * i, 10, 2.5);
        drawing.Fill(i + 1 == step ? Light : Slate);
    }
}

const Icon& FindIcon(const std::vector<Icon>& icons, const std::string& name) {
    const auto icon = std::ranges::find(icons, name, &Icon::name);
    if (icon == icons.end())
        throw std::runtime_error("The icon " + name + " is missing");
    return *icon;
}

void DrawSettingsDot(Drawing& drawing, const Icon& gear, const Color& dot) {
    gear.Draw(drawing, Light);
    drawing.AddCircle(11.5, 2.5, 3.5);
    cairo_set_operator(drawing.GetContext(), CAIRO_OPERATOR_CLEAR); // a gap on any background
    // The colour doesn't matter while the operator clears. A hole of radius 3.5 under a dot of 2.5
    // leaves a ring 1 wide.
    drawing.Fill(NearBlack);
    cairo_set_operator(drawing.GetContext(), CAIRO_OPERATOR_OVER);
    drawing.AddCircle(11.5, 2.5, 2.5);
    drawing.Fill(dot);
}

} // namespace

std::vector<Picture> MakeArtwork(const std::vector<Icon>& icons, const std::string& font) {
    const Icon& gear = FindIcon(icons, "gear");
    const auto drawTitle = [font](Drawing& drawing) { DrawTitle(drawing, font); };
    std::vector<Picture> pictures{
        MakeGaugeSheet("knobs/knob", Silver, GaugeState::Rest),
        {"header/badge", 50, 50, DrawBadge},
        {"qlm-badge", 50, 50, DrawBadge},
        {"header/halvern-title", 84, 50, drawTitle},
        {"qlm-title", 84, 50, drawTitle},
        {"Qlm-logo", 34, 50, DrawMaker},

        {"io/io-track", 120, 6, DrawGainTrack},
        MakeTrack("io/wetdry-track", 120, DarkGrey),
        MakeTrack("io/wetdry-fill", 120, Silver),
        MakeTrack("advanced_panel/track", 66, DarkGrey),
        MakeTrack("advanced_panel/fill-purple", 66, Purple),
        MakeTrack("advanced_panel/fill-salmon", 66, Salmon),
        MakeTrack("eqs/slider/amount-track", 12, DarkGrey),
        MakeTrack("eqs/slider/amount-fill", 12, Silver),
        MakeTrack("assistant/sliders/size-slider-track", 210, DarkGrey),
        MakeTrack("assistant/sliders/size-slider-fill", 210, Silver),
        {"assistant/sliders/style-slider-track", 300, 6, DrawStyleTrack},
        MakeHandle("common/slider-handle", 16),
        MakeHandle("assistant/sliders/style-slider-handle", 20),

        {"options/checkbox", 14, 14, [](Drawing& drawing) { DrawCheckbox(drawing, false); }},
        {"options/checkbox-active", 14, 14, [](Drawing& drawing) { DrawCheckbox(drawing, true); }},
        {"options/settings-dot", 14, 14,
         [&gear](Drawing& drawing) { DrawSettingsDot(drawing, gear, Salmon); }},
        {"options/settings-dot-active", 14, 14,
         [&gear](Drawing& drawing) { DrawSettingsDot(drawing, gear, Light); }},
        {"xy blend pad/node-mask", 26, 26,
         [](Drawing& drawing) { drawing.DrawBox(0, 0, 26, 26, &White, 13); }},

        {"xy blend pad/xy-background", 800, 800, [](Drawing& drawing) { DrawBlendPad(drawing, 800, false); },
         true},
        {"xy blend pad/node-blend-bg", 300, 300, [](Drawing& drawing) { DrawBlendPad(drawing, 300, true); }},
        {"options/bg", 400, 364, DrawOptionsGround},
        {"dialogs/analytics-opt-in-bg", 400, 387, DrawConsentGround},
        {"presets/presets_pop-over", 80, 80, DrawPopOver},
    };
    const std::pair<const char*, Color> gauges[] = {
        {"neutral", Silver}, {"blue", Blue}, {"purple", Purple}, {"salmon", Salmon}};
    const std::pair<const char*, GaugeState> states[] = {{"gauge", GaugeState::Rest},
                                                         {"gauge-hover", GaugeState::Hover},
                                                         {"gauge-active", GaugeState::Active}};
    // Makes 4 * 3 = 12 sheets, with names such as gauges/blue/gauge-hover[43,43,129]. The numbers
    // repeat gaugeSize, twice, and gaugeFrames, so they have to change together.
    for (const auto& [colorName, color] : gauges)
        for (const auto& [stateName, state] : states)
            pictures.push_back(MakeGaugeSheet(
                "gauges/" + std::string(colorName) + "/" + stateName + "[43,43,129]", color, state));
    for (const int step : {1, 2, 3})
        pictures.push_back({"assistant/step" + std::to_string(step), 20, 20,
                            [step](Drawing& drawing) { DrawStep(drawing, step); }});
    return pictures;
}

} // namespace Pictures
