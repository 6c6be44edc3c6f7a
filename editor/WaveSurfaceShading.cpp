// Every pixel lies on a smooth surface through the heights of the nearest 4 by 4 cells.
#include "editor/WaveSurfaceShading.h"

#include "common/Turn.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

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

// A value for each pixel of the width, and two more: stretches of four are worked out in one go.
using Row = std::array<float, width + 2>;
using Rows = std::array<Row, WaveLab::rows>;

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
    Row blend(const std::array<float, 4>& shares, const Rows& rows) const
    {
        const auto row = [&](int k) -> const Row&
        {
            return rows[(std::size_t) std::clamp(cell + k - 1, 0, WaveLab::rows - 1)];
        };
        const Row &a = row(0), &b = row(1), &c = row(2), &d = row(3);
        Row sum;
        for (std::size_t x = 0; x < sum.size(); ++x)
            sum[x] = shares[0] * a[x] + shares[1] * b[x] + shares[2] * c[x] + shares[3] * d[x];
        return sum;
    }

    int cell;
    const Spline& spline;
};

struct Wide                                // the heights of the cells' rows, at every pixel of the width
{
    Rows value {};
    Rows slope {};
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

// Up to 255 each. All water is mixed anew for every frame, which the framework's colours would take too long for.
struct Tone
{
    Tone(Colour colour) : red(colour.getRed()), green(colour.getGreen()), blue(colour.getBlue()) {}

    void mixWith(const Tone& other, float share)
    {
        red += share * (other.red - red);
        green += share * (other.green - green);
        blue += share * (other.blue - blue);
    }

    float red, green, blue;
};
const Tone crest(crestColour), trough(troughColour);
const Tone highlight(Colour(0xffe1fff2)), shadow(Colour(0xff080d20));

// Still water, by pixel: a soft bright spot, a little left of the middle and above it.
const std::vector<Tone>& stillWater()
{
    static const std::vector<Tone> pixels = []
    {
        const Tone deep(Colour(0xff0b1d2d)), lit(Colour(0xff18394a));
        std::vector<Tone> water((std::size_t) (width * height), deep);
        for (int i = 0; i < width * height; ++i)
        {
            const float across = ((float) (i % width) + 0.5f) / (float) width;
            const float down = ((float) (i / width) + 0.5f) / (float) height;
            const float distance = std::hypot(across - 0.43f, down - 0.38f);
            water[(std::size_t) i].mixWith(lit, std::max(0.0f, 0.66f - 0.9f * distance));
        }
        return water;
    }();
    return pixels;
}

float contourAt(float z, float slope)      // 1 on a line, 0 away from it
{
    constexpr float spacing = 0.12f;
    const float lines = std::abs(z) / spacing;
    const float off = std::abs(lines - (float) (int) (lines + 0.5f));
    return std::max(0.0f, 1.0f - off / std::clamp(slope / 0.6f, 0.035f, 0.26f));
}

Tone shade(Tone water, float z, float slopeX, float slopeY, float contrast, bool contours)
{
    const float seen = std::abs(z) * contrast;
    const float amount = seen / (seen + 0.15f);
    const float slopeSquared = slopeX * slopeX + slopeY * slopeY;
    // Flat water has none of it, a slope towards the light has more.
    const float light = (1.31f * slopeY + slopeX + 0.82f) / std::sqrt(6.25f * slopeSquared + 1.0f) - 0.82f;

    float shine = std::clamp(0.9f * light, 0.0f, 0.38f);
    if (contours && seen > 0.011f)
        shine += contourAt(z, std::sqrt(slopeSquared)) * 0.37f * amount;
    water.mixWith(z >= 0.0f ? crest : trough, amount * 0.86f);
    water.mixWith(shadow, std::clamp(-0.66f * light, 0.0f, 0.43f));
    water.mixWith(highlight, std::min(shine, 0.67f));
    return water;
}
} // namespace

void shadeSurface(juce::Image& image, const WaveLab::Field& heights, float contrast, bool contours)
{
    Wide wide;
    widen(wide, heights);
    const Tone* still = stillWater().data();
    const juce::Image::BitmapData pixels(image, juce::Image::BitmapData::writeOnly);
    for (int y = 0; y < height; ++y)
    {
        const Place place(y);
        const Row z = place.blend(place.spline.value, wide.value);
        const Row slopeX = place.blend(place.spline.value, wide.slope);
        const Row slopeY = place.blend(place.spline.slope, wide.value);
        for (std::size_t x = 0; x < width; ++x)
        {
            const Tone water = shade(*still++, z[x], slopeX[x], slopeY[x], contrast, contours);
            const auto level = [](float tone) { return (juce::uint8) (tone + 0.5f); };
            reinterpret_cast<juce::PixelRGB*>(pixels.getPixelPointer((int) x, y))
                ->setARGB(255, level(water.red), level(water.green), level(water.blue));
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
            const float angle = (float) fullTurn * ((float) corner / (float) corners - 0.25f);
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
