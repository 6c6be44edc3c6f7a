// Every pixel lies on a smooth surface through the heights of the nearest 4 by 4 cells.
#include "editor/WaveSurfaceShading.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace kelmo::waveView
{
namespace
{
using juce::Colour;

// A Catmull-Rom spline through four cells: their shares in the height and in its slope, for each pixel of a cell.
struct Spline
{
    std::array<float, 4> value;
    std::array<float, 4> slope;            // per cell
};

constexpr Spline splineAt(float t)         // t: from the second cell's centre to the third's
{
    return {
        { ((1.0f - 0.5f * t) * t - 0.5f) * t, (1.5f * t - 2.5f) * t * t + 1.0f, ((2.0f - 1.5f * t) * t + 0.5f) * t,
          (0.5f * t - 0.5f) * t * t },
        { (2.0f - 1.5f * t) * t - 0.5f, (4.5f * t - 5.0f) * t, (4.0f - 4.5f * t) * t + 0.5f, (1.5f * t - 1.0f) * t },
    };
}
constexpr Spline splines[] = { splineAt(0.0f), splineAt(0.2f), splineAt(0.4f), splineAt(0.6f), splineAt(0.8f) };
static_assert(std::size(splines) == pixelsPerCell);

// The pixel's four cells lie at cell - 1 to cell + 2; beyond the edge the last one repeats.
struct Place
{
    explicit Place(int pixel)
        : cell((pixel + pixelsPerCell / 2 + 1) / pixelsPerCell - 1),
          spline(splines[(pixel + pixelsPerCell / 2 + 1) % pixelsPerCell])
    {
    }

    template <typename Values> float blend(const std::array<float, 4>& shares, int count, const Values& valueOf) const
    {
        float sum = 0.0f;
        for (int k = 0; k < 4; ++k)
            sum += shares[(std::size_t) k] * valueOf(std::clamp(cell + k - 1, 0, count - 1));
        return sum;
    }

    int cell;
    const Spline& spline;
};

struct Wide                                // the heights of the cells' rows, at every pixel of the width
{
    std::array<std::array<float, width>, WaveLab::rows> value;
    std::array<std::array<float, width>, WaveLab::rows> slope;
};

void widen(Wide& wide, const WaveLab::Field& heights)
{
    for (int x = 0; x < width; ++x)
    {
        const Place place(x);
        for (std::size_t row = 0; row < WaveLab::rows; ++row)
        {
            const auto cell = [&](int column) { return heights[row * WaveLab::columns + (std::size_t) column]; };
            wide.value[row][(std::size_t) x] = place.blend(place.spline.value, WaveLab::columns, cell);
            wide.slope[row][(std::size_t) x] = place.blend(place.spline.slope, WaveLab::columns, cell);
        }
    }
}

const Colour deep { 0xff0b1d2d }, litWater { 0xff18394a }, highlight { 0xffe1fff2 }, shadow { 0xff080d20 };

Colour waterAt(int x, int y)               // still: a soft bright spot, a little left of the middle and above it
{
    const float across = ((float) x + 0.5f) / (float) width, down = ((float) y + 0.5f) / (float) height;
    return deep.interpolatedWith(litWater, std::max(0.0f, 0.66f - 0.9f * std::hypot(across - 0.43f, down - 0.38f)));
}

float contourAt(float z, float slope)      // 1 on a line, 0 away from it
{
    constexpr float spacing = 0.12f;
    const float off = std::abs(std::remainder(z / spacing, 1.0f));
    return std::max(0.0f, 1.0f - off / std::clamp(slope / 0.6f, 0.035f, 0.26f));
}

Colour shade(Colour still, float z, float slopeX, float slopeY, float contrast, bool contours)
{
    const float seen = std::abs(z) * contrast;
    const float amount = seen / (seen + 0.15f);
    const float slope = std::hypot(slopeX, slopeY);
    // Flat water has none of it, a slope towards the light has more.
    const float light = (1.31f * slopeY + slopeX + 0.82f) / std::sqrt(6.25f * slope * slope + 1.0f) - 0.82f;

    float shine = std::clamp(0.9f * light, 0.0f, 0.38f);
    if (contours && seen > 0.011f)
        shine += contourAt(z, slope) * 0.37f * amount;
    return still.interpolatedWith(z >= 0.0f ? crestColour : troughColour, amount * 0.86f)
        .interpolatedWith(shadow, std::clamp(-0.66f * light, 0.0f, 0.43f))
        .interpolatedWith(highlight, std::min(shine, 0.67f));
}
} // namespace

void shadeSurface(juce::Image& image, const WaveLab::Field& heights, float contrast, bool contours)
{
    Wide wide;
    widen(wide, heights);
    const juce::Image::BitmapData pixels(image, juce::Image::BitmapData::writeOnly);
    for (int y = 0; y < height; ++y)
    {
        const Place place(y);
        for (int x = 0; x < width; ++x)
        {
            const auto value = [&](int row) { return wide.value[(std::size_t) row][(std::size_t) x]; };
            const auto slope = [&](int row) { return wide.slope[(std::size_t) row][(std::size_t) x]; };
            const float z = place.blend(place.spline.value, WaveLab::rows, value);
            const float slopeX = place.blend(place.spline.value, WaveLab::rows, slope);
            const float slopeY = place.blend(place.spline.slope, WaveLab::rows, value);
            pixels.setPixelColour(x, y, shade(waterAt(x, y), z, slopeX, slopeY, contrast, contours));
        }
    }
}

juce::Path boundary(TankShape shape)
{
    juce::Path path;
    const auto addPolygon = [&path](int corners, float halfWidth)
    {
        for (int corner = 0; corner < corners; ++corner)
        {
            const float angle = juce::MathConstants<float>::twoPi * ((float) corner / (float) corners - 0.25f);
            const juce::Point<float> point(halfWidth * std::cos(angle), 3.02f * std::sin(angle));
            if (corner == 0)
                path.startNewSubPath(point);
            else
                path.lineTo(point);
        }
        path.closeSubPath();
    };
    switch (shape)
    {
        case TankShape::square:   path.addRectangle(-2.94f, -2.94f, 5.88f, 5.88f); break;
        case TankShape::circle:   path.addEllipse(-2.98f, -2.98f, 5.96f, 5.96f); break;
        case TankShape::ellipse:  path.addEllipse(-4.62f, -2.8f, 9.24f, 5.6f); break;
        case TankShape::pentagon: addPolygon(5, 3.02f); break;
        case TankShape::hexagon:  addPolygon(6, 3.2f); break;
    }
    return path;
}
} // namespace kelmo::waveView
