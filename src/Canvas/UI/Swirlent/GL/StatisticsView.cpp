/*
 * Records one sample per call for each curve, except for a measured rate that isn't given, and
 * plots them as points on a panel at the top left of the view.
 */
#include "Canvas/UI/Swirlent/GL/StatisticsView.h"

namespace Swirlent::GL {

namespace {

// The width is also the number of samples kept, one pixel for each.
constexpr float Margin = 10, Width = 400, Height = 200;

} // namespace

void StatisticsView::Add(Curve& curve, double sample) const {
    curve.samples.push_back(sample);
    if (curve.samples.size() > static_cast<std::size_t>(Width))
        curve.samples.pop_front();
}

void StatisticsView::Draw(UI::Size viewSize, double animationRate, std::optional<double> measuredRate,
                          std::size_t waitingFrames) {
    Add(animation, animationRate);
    if (measuredRate)
        Add(measured, *measuredRate);
    Add(waiting, static_cast<double>(waitingFrames));

    const float top = static_cast<float>(viewSize.m_yHeight) - Margin, bottom = top - Height,
                right = Margin + Width;
    gl.Color4f(0.1f, 0.2f, 0.4f, 0.99f);
    gl.Begin(GL_QUADS);
    gl.Vertex2f(Margin, bottom);
    gl.Vertex2f(Margin, top);
    gl.Vertex2f(right, top);
    gl.Vertex2f(right, bottom);
    gl.End();
    for (const Curve* curve : {&measured, &animation, &waiting}) {
        gl.Color4f(curve->colour[0] / 255, curve->colour[1] / 255, curve->colour[2] / 255, 1);
        gl.Begin(GL_POINTS);
        // Stepping before each point puts the newest at the right edge: 400 samples run from 11 to
        // 410.
        float x = right - static_cast<float>(curve->samples.size());
        // A rate of 60 on a scale from 45 over 30 lies halfway up, 100 pixels above the bottom.
        for (const double sample : curve->samples)
            gl.Vertex2f(++x, bottom + static_cast<float>((sample - curve->lowest) / curve->range) * Height);
        gl.End();
    }
}

} // namespace Swirlent::GL
