// The Wave Tank aslant: a field of beads that the waves lift.
#include "editor/ScopeDrawing.h"
#include "editor/Tank.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace kelmo
{
namespace
{
using juce::Point;

// Place is in pixels of the water picture, not of the component, so that sorting and painting need
// no further conversion.
struct Bead
{
    Point<float> place;
    float height;
    bool barrier;
};

// The framework takes some microseconds for a round spot, and there are three thousand in each picture.
void fillSpot(const juce::Image::BitmapData& pixels, Point<float> centre, float radius, Colour colour)
{
    const juce::PixelARGB ink = colour.getPixelARGB();
    const auto from = [](float edge) { return std::max((int) edge, 0); };
    // Both ends are exclusive and cut to the picture, so a bead at its margin writes nothing
    // outside.
    const int right = std::min((int) (centre.x + radius + 1.5f), pixels.width);
    const int bottom = std::min((int) (centre.y + radius + 1.5f), pixels.height);
    for (int y = from(centre.y - radius - 0.5f); y < bottom; ++y)
        for (int x = from(centre.x - radius - 0.5f); x < right; ++x)
        {
            // The edge fades over one pixel: with a radius of 3, a distance of 2.5 covers the
            // pixel fully, 3 covers half of it and 3.5 nothing. The cast below needs a picture in
            // RGB format.
            const float distance = centre.getDistanceFrom({ (float) x + 0.5f, (float) y + 0.5f });
            if (const float covered = std::min(radius + 0.5f - distance, 1.0f); covered > 0.0f)
                reinterpret_cast<juce::PixelRGB*>(pixels.getPixelPointer(x, y))
                    ->blend(ink, (juce::uint32) (256.0f * covered));
        }
}

void paintBead(const juce::Image::BitmapData& pixels, const Bead& bead, float contrast, float cell)
{
    const float seen = contrast * std::abs(bead.height);
    // Rises fast for small waves and stays below 1 for high ones: 0 gives 0, 0.16 gives 0.5 and
    // 0.64 gives 0.8.
    const float amount = seen / (seen + 0.16f);
    const Colour wave = bead.height >= 0.0f ? waveView::crestColour : waveView::troughColour;
    const Colour body = bead.barrier ? Colour(0xff9f8054)
                                     : Colour(0xff35556b).interpolatedWith(wave, 0.17f + 0.83f * amount);
    const float radius = (0.2f + 0.16f * amount + (bead.barrier ? 0.045f : 0.0f)) * cell;

    // Dark rim, body, then a glint to the upper left. The glint reaches about 0.48 + 0.3 = 0.78 of
    // the radius, so it stays on the body.
    fillSpot(pixels, bead.place, radius, body.darker(0.7f));
    fillSpot(pixels, bead.place, radius * 0.84f, body);
    fillSpot(pixels, bead.place.translated(-0.32f * radius, -0.36f * radius), radius * 0.3f,
             Colour(0xffe1fff2).withAlpha(0.19f + 0.62f * amount));
}
} // namespace

// Called by paintBackdrop, whose list of values must name what this drawing depends on. The fill
// covers the inner half of the dark stroke, which leaves 5 px of it outside the outline.
void Tank::paintDish(Graphics& g, const SurfaceView& now, const juce::Path& outline) const
{
    g.setColour(Colour(0xff070c16));
    g.strokePath(outline, juce::PathStrokeType(10.0f));
    g.setGradientFill(downThrough(outline, Colour(0xff183a4b), Colour(0xff0a1729)));
    g.fillPath(outline);
    g.setGradientFill(downThrough(outline, Colour(0xffc2eef4), Colour(0xff385970)));
    g.strokePath(outline, juce::PathStrokeType(2.4f));
    {
        const Graphics::ScopedSaveState inside(g);
        g.reduceClipRegion(outline);
        paintSlowRegion(g, now);
    }
    // The shadows lie on still water, without a height, so they do not move with the waves. One
    // path fills them together, and none darkens another.
    juce::Path shadows;
    for (int cell = 0; cell < WaveLab::gridSize; ++cell)
        if (const Vec centre = WaveLab::centreOf(cell); WaveLab::contains(tankShape, centre))
            shadows.addEllipse(Rectangle<float>(0.5f * now.cell(), 0.5f * now.cell())
                                   .withCentre(now.project(centre).translated(0.0f, 0.2f * now.cell())));
    g.setColour(Colour(0xff08131f).withAlpha(0.55f));
    g.fillPath(shadows);
}

void Tank::paintBeads(Graphics& g, const SurfaceView& now, const juce::Path& outline)
{
    const bool isNew = waterPicture.fit(g, getLocalBounds());
    // changesTo stands to the left of the ||, so it is called even when the picture is new.
    if (waterLook.changesTo(heights, contrast, relief, blocked, tilt, tankShape, experiment) || isNew)
    {
        // The backdrop has to come first: the beads are blended into the pixels that it leaves.
        waterPicture.paint([&](Graphics& still) { paintBackdrop(still, now, outline); });

        std::vector<Bead> beads;
        beads.reserve(WaveLab::gridSize);
        for (int cell = 0; cell < WaveLab::gridSize; ++cell)
            if (const Vec centre = WaveLab::centreOf(cell); WaveLab::contains(tankShape, centre))
            {
                const float height = heights[(std::size_t) cell];
                const auto place = now.project(centre, height) * waterPicture.scale;
                beads.push_back({ place, height, blocked[(std::size_t) cell] });
            }
        // The lower on the screen, the nearer: those cover the ones behind them.
        std::sort(beads.begin(), beads.end(), [](const Bead& a, const Bead& b) { return a.place.y < b.place.y; });
        // Opened only after the backdrop has been painted, and closed at the end of this block,
        // before the picture is drawn.
        const juce::Image::BitmapData pixels(waterPicture.image, juce::Image::BitmapData::readWrite);
        for (const Bead& bead : beads)
            paintBead(pixels, bead, contrast, now.cell() * waterPicture.scale);
    }
    waterPicture.draw(g);
}
} // namespace kelmo
