// A patch of sky with a star behind a lens, all its images, and the order in which their light arrives.
#include "rooms/GravitationalLens.h"

#include "editor/rooms/RoomPage.h"

#include <cmath>

namespace kelmo::gravlens
{
namespace
{
using namespace hues;

// ---- Controls

bool hasCore(const Editor& editor) { return editor.chosen("gravlensProfile") == (int) Profile::plummer; }

// The rows table below finds these controls by the same strings, so a name changed in one place
// must change in the other. The positions of star and lens have no control here: the Align button
// and the mouse write them.
constexpr ControlRow controls[] = {
    choice("gravlensProfile", "Mass profile")
        .help("Compare a compact point mass with an extended Plummer mass distribution. A compact Plummer sphere can form "
              "a third central image."),
    fader("gravlensMass", "Mass (M☉)")
        .help("Set the foreground lens mass in solar masses. The Einstein angle grows with the square root of this mass."),
    fader("gravlensCore", "Core radius").enabledWhen(hasCore)
        .help("Set the Plummer core size in point-mass Einstein radii. At one or greater, the model has no critical ring."),
    fader("gravlensDistance", "Source (kpc)").help("Set the distance to the background star in kiloparsecs."),
    fader("gravlensFraction", "Lens / source")
        .help("Place the foreground lens at this fraction of the source distance along the line of sight."),
    fader("gravlensSize", "Star size (mas)")
        .help("Set the apparent Gaussian radius of the background star. The star's extended brightness is mapped across "
              "the sky."),
    fader("gravlensField", "Field radius (mas)")
        .help("Zoom the angular field. The source and lens keep their actual angular positions."),
    fader("gravlensEcho", "Echo stretch")
        .help("Set the audible seconds per dimensionless Fermat unit. The preview adds a lead-in and caps echoes at six "
              "seconds."),
    button("gravlensFlash", "Flash star").gesture(mainGesture)
        .help("Sonify the images in arrival-time order. MIDI triggers the same flash with pitch and velocity control."),
    button("gravlensAlign", "Align star")
        .help("Align the star with the deflector. A compact lens produces an Einstein ring."),
    toggle("gravlensGuides", "Sky guides").help("Show the angular grid, critical curve and point-image labels."),
};
constexpr LayoutRow rows[] = {
    { 45, { "gravlensProfile" } },                        { 7 },
    { 36, { "gravlensMass", "gravlensCore" } },
    { 36, { "gravlensDistance", "gravlensFraction" } },
    { 36, { "gravlensSize", "gravlensField" } },
    { 36, { "gravlensEcho" } },                           { 3 },
    { 27, { "gravlensFlash", "gravlensAlign" } },         { 6 },
    { 27, { "gravlensGuides" } },                         { 6 },
    eventSwitches(Room::card.events),
};

// Gives the Align button its action. The star goes to the lens and the lens stays put, so whatever
// offset the player gave the lens survives.
void bind(Editor& editor)
{
    // The handler outlives this call, so it captures the processor and no local. It reads the
    // stored lens position at the moment of the click, not when it is bound.
    editor.button("gravlensAlign").onClick = [&processor = editor.processor]
    {
        processor.writeParameter("gravlensSourceX", processor.storedValue("gravlensLensX"));
        processor.writeParameter("gravlensSourceY", processor.storedValue("gravlensLensY"));
    };
}

// ---- The picture

const Colour kindColours[] = { Colour(0xff7be8f4), Colour(0xffbc96fa), Colour(0xffecaa85) };
// Must stay below kindColours, because constants of one file are initialized from top to bottom.
const Colour accent = kindColours[0];
// An image's kind indexes both this array and kindColours, so the two must keep the same order and
// length.
constexpr const char* kindNames[] = { "Minimum", "Saddle", "Central maximum" };

// Splits its drawing in two. paintStill() draws what follows from the settings, and paint() adds
// the flash count, the pending echoes and the expanding rings.
class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    void update(const Picture& before, const Picture& now) override
    {
        // New flashes and a changed number of waiting echoes do not raise the counter, since
        // paint() shows both. Anything else that paintStill() comes to depend on must be compared
        // here, or the old drawing stays.
        if (entered || now.settings != before.settings)
            ++drawing;
    }
    float stillDependsOn() const override { return (float) drawing; }
    void paintStill(Graphics&) const override;
    void paint(Graphics&) const override;
    std::optional<Grip> press(const juce::MouseEvent&) override;
    String help() const override
    {
        return "Left-drag the star. Right-drag to reposition the deflector. Flash the star or play MIDI to hear the images "
               "in arrival order.";
    }

private:
    Rectangle<float> sky() const;
    // The width of the sky spans twice the field radius. With 480 px and a field of 4 mas this
    // gives 240 / 4 = 60 px per mas.
    float scale() const { return sky().getWidth() / 2.0f / picture.settings.field; }       // px per mas
    // The centre of the sky is angle zero, and y grows downwards as on the screen. The grip in
    // press() inverts this mapping and lensedStar() lays out its pixels by the same one, so a
    // change here concerns all three.
    Point screen(Vec place) const
    {
        return sky().getCentre().translated(scale() * place.x, scale() * place.y);
    }

    Rectangle<float> column() const;           // beside the sky
    Rectangle<float> arrivalList() const
    {
        // Leaves room for the readouts above the list: three rows of 40 px and a gap of 6 px make
        // 126, and a fourth row makes 166. The 40 is the row height that drawFigures() passes on.
        return column().withTrimmedTop(hasRing() ? 166.0f : 126.0f);
    }
    bool hasRing() const                       // of its own: that of a point is the Einstein scale
    {
        return picture.settings.profile == Profile::plummer && picture.solution.ring > 0.0;
    }

    void drawStars(Graphics&) const;
    void drawSkyLines(Graphics&) const;
    void drawCurves(Graphics&) const;
    void drawImages(Graphics&) const;
    void drawHandles(Graphics&) const;
    void drawNames(Graphics&) const;
    void drawFigures(Graphics&) const;
    void drawArrivals(Graphics&) const;

    int drawing = 0;                           // counts what stands still, but for the player
};

Rectangle<float> View::sky() const
{
    Rectangle<float> work = inset(area, 24.0f, 24.0f);
    work.removeFromTop(43.0f);
    work.removeFromBottom(27.0f);
    // Reserves the strip for the column before the square is fitted. An area of 900 by 600 leaves
    // 852 px of width, of which 29% would be 247, so the strip is held at 236. The remaining 616
    // by 482 px gives a square of 482.
    work.removeFromRight(std::clamp(0.29f * work.getWidth(), 145.0f, 236.0f));
    const float side = std::min(work.getWidth(), work.getHeight());
    return work.withSizeKeepingCentre(side, side);
}

Rectangle<float> View::column() const
{
    // Starts at the square itself and not at the reserved strip, so the column also gains the
    // width that the square left over on its right. The right edge is never let fall left of the
    // left one, which keeps the width from going negative.
    const float left = sky().getRight() + 24.0f, right = std::max(area.getWidth() - 24.0f, left);
    return { left, sky().getY(), right - left, std::max(area.getHeight() - 48.0f, 0.0f) };
}

// ---- The star through the lens

juce::Image lensedStar(const Settings& settings, double einstein)
{
    // The resolution is fixed and drawImage() stretches the result to the sky, so the cost of
    // 57600 lens evaluations does not grow with the window.
    constexpr int size = 240;
    // At this limit the brightness is exp(-0.42 * 18), about 0.0005, which is far below one step
    // of an 8-bit alpha. Leaving such pixels out changes nothing that one could see.
    constexpr float faintest = 18.0f;          // squared distance from the star's middle, in its widths
    // The image must start out cleared, because the loop skips faint pixels without writing to
    // them.
    juce::Image image(juce::Image::ARGB, size, size, true);
    juce::Image::BitmapData pixels(image, juce::Image::BitmapData::writeOnly);
    const float pixel = 2.0f * settings.field / size;
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x)
        {
            // Takes the middle of the pixel. With a field of 4 mas a pixel is 8 / 240 = 0.033 mas
            // wide, so the first one lies at -3.983 and the last at 3.983, symmetric about the
            // centre.
            const Vec place { ((float) x + 0.5f) * pixel - settings.field, ((float) y + 0.5f) * pixel - settings.field };
            // Works backwards: for a place in the sky it asks where behind the lens the light came
            // from, and how far that is from the star. Arcs, rings and multiple images appear by
            // themselves, without the list of solved images.
            const Vec offset = sourceBehind(place, settings, einstein) - settings.source;
            const float distance = dot(offset, offset) / (settings.size * settings.size);
            if (distance > faintest)
                continue;
            const float brightness = std::exp(-0.42f * distance);
            const Colour colour = kindColours[(std::size_t) imageKindAt(place, settings, einstein)];
            // Brightness serves twice, as opacity and as the share of ivory. The middle of the
            // star is opaque and 87% ivory, and towards the rim the colour of the image kind takes
            // over while it fades.
            pixels.setPixelColour(x, y, colour.interpolatedWith(ivory, 0.87f * brightness).withAlpha(brightness));
        }
    return image;
}

// ---- What stands still until the player changes it

void View::paintStill(Graphics& g) const
{
    drawHeadline(g, area, sky().getCentre(),
                 { .title = "GRAVITATIONAL LENS", .accent = accent,
                   .subject = "Thin lens  /  Galactic distances  /  Fermat arrival times",
                   .hint = "Left-drag the star  /  Right-drag the lens  /  Flash to hear the images",
                   .inner = 0xff252543, .outer = 0xff10131e });
    {
        // The rounded clip lasts until this block ends. The outline is drawn after it, as the clip
        // would cut off the outer half of its stroke.
        const Graphics::ScopedSaveState clip(g);
        Path face;
        face.addRoundedRectangle(sky(), 10.0f);
        g.reduceClipRegion(face);
        const bool guides = picture.settings.guides;
        drawStars(g);
        if (guides)
        {
            drawSkyLines(g);
            drawCurves(g);
        }
        // drawImage() uses the opacity of the context, and the drawing before this leaves a
        // translucent colour behind. Without this line the star would come out faint.
        g.setOpacity(1.0f);
        g.drawImage(lensedStar(picture.settings, picture.solution.einstein), sky());
        if (guides)
        {
            drawImages(g);
            drawNames(g);
        }
        // Last, so that neither the star's light nor the labels cover the handles, and outside the
        // guides switch, so that one still sees what the mouse moves.
        drawHandles(g);
    }
    g.setColour(accent.withAlpha(0.27f));
    g.drawRoundedRectangle(sky(), 10.0f, 1.0f);
    drawFigures(g);
    drawArrivals(g);
}

void View::drawStars(Graphics& g) const
{
    const Rectangle<float> face = sky();
    g.setGradientFill({ Colour(0xff172337), face.getCentre(), Colour(0xff080a13), face.getPosition(), true });
    g.fillRect(face);
    juce::uint32 random = 0x782afd19;          // always the same stars
    const auto share = [&random]
    {
        random ^= random << 13;
        random ^= random >> 17;
        random ^= random << 5;
        // Keeps the upper 24 bits, which a float holds exactly, and divides by 2^24. The result
        // lies from 0 up to but not including 1.
        return (float) (random >> 8) / 16777216.0f;
    };
    for (int star = 0; star < 68; ++star)
    {
        // The declarations draw from the generator from left to right. As arguments of one call
        // their order would be unspecified, and the pattern could differ between compilers.
        const float x = share(), y = share(), brightness = share();
        g.setColour(pale.withAlpha(0.13f + 0.36f * brightness));
        const float size = 2.0f * (0.34f + 0.56f * brightness);
        disc(g, face.getRelativePoint(x, y), 0.5f * size);
    }
}

void View::drawSkyLines(Graphics& g) const
{
    const Rectangle<float> face = sky();
    // Seven lines divide the sky into eighths, a quarter of the field radius apart: 1 mas for a
    // field of 4. The fourth passes through angle zero and is drawn stronger.
    for (int line = 1; line < 8; ++line)
    {
        const Point cross = face.getRelativePoint((float) line / 8.0f, (float) line / 8.0f);
        g.setColour(pale.withAlpha(line == 4 ? 0.18f : 0.065f));
        verticalLine(g, cross.x, face.getY(), face.getBottom());
        horizontalLine(g, cross.y, face.getX(), face.getRight());
    }
}

void View::drawCurves(Graphics& g) const
{
    const Point lens = screen(picture.settings.lens);
    g.setColour(accent.withAlpha(0.33f));
    if (picture.solution.ring > 0.0)
        ring(g, lens, scale() * (float) picture.solution.ring, 1.0f);
    // A caustic belongs to the plane of the source, so it is the star's handle, not its images,
    // that one compares with this circle. At zero there is none to draw.
    const float caustic = scale() * (float) picture.solution.caustic;
    if (caustic <= 0.0f)
        return;
    Path circle, dashed;
    circle.addEllipse(Rectangle<float>(2.0f * caustic, 2.0f * caustic).withCentre(lens));
    constexpr float dashes[] = { 4.0f, 3.0f };
    juce::PathStrokeType(1.0f).createDashedStroke(dashed, circle, dashes, 2);
    g.setColour(kindColours[1].withAlpha(0.29f));
    g.fillPath(dashed);
}

void View::drawImages(Graphics& g) const
{
    // The remaining images keep their numbers from the arrival list: when aligned, the first label
    // in the sky is 2.
    for (int i = picture.solution.aligned ? 1 : 0; i < picture.solution.count; ++i)        // a ring is in no one place
    {
        const Image& image = picture.solution.images[(std::size_t) i];
        const Colour colour = kindColours[(std::size_t) image.kind];
        const Point at = screen(image.position);
        g.setColour(colour.withAlpha(0.78f));
        ring(g, at, 5.5f, 0.9f);
        caption(g, String(i + 1), { at.x + 2.0f, at.y, 20.0f, 20.0f }, colour, 10.5f, true);
    }
}

void View::drawHandles(Graphics& g) const
{
    const Point lens = screen(picture.settings.lens), star = screen(picture.settings.source);
    g.setColour(teal.withAlpha(0.87f));
    ring(g, lens, 7.0f, 1.0f);
    g.drawLine({ lens.translated(-11.0f, 0.0f), lens.translated(11.0f, 0.0f) }, 1.0f);
    g.drawLine({ lens.translated(0.0f, -11.0f), lens.translated(0.0f, 11.0f) }, 1.0f);
    g.setColour(gold.withAlpha(0.93f));
    ring(g, star, 5.0f, 1.4f);
}

void View::drawNames(Graphics& g) const
{
    const Point lens = screen(picture.settings.lens), star = screen(picture.settings.source);
    label(g, "SOURCE", star.translated(0.0f, -17.0f), gold, 9.8f);
    label(g, "LENS", lens.translated(0.0f, 23.0f), teal, 9.8f);
    caption(g, "FIELD  " + fixed(2.0 * picture.settings.field, 2) + " mas",
            inset(sky(), 10.0f, 10.0f).removeFromBottom(19.0f), pale, 10.1f, true);
}

void View::drawFigures(Graphics& g) const
{
    // The binding has to name the members of Picture in their order, including the two not used
    // here. A new member must be added to it.
    const auto& [settings, solution, waiting, flashCount] = picture;
    const auto angle = [](double mas) { return fixed(mas, 3) + " mas"; };
    const Readout readouts[] = {
        { "EINSTEIN SCALE", angle(solution.einstein), accent },
        { "SOURCE SEPARATION", angle(length(settings.source - settings.lens)), gold },
        { "ARRIVAL SPREAD", fixed(solution.spread, 2) + utf8(" µs"), ivory },
        { "CRITICAL RADIUS", angle(solution.ring), teal },
    };
    // The critical radius has to stay the last entry, because it is dropped by shortening the
    // span.
    drawReadouts(g, column(), 40.0f, std::span(readouts).first(hasRing() ? 4 : 3), 15.0f);
}

void View::drawArrivals(Graphics& g) const
{
    const Solution& solution = picture.solution;
    Rectangle<float> list = arrivalList();
    caption(g, "IMAGE ARRIVAL ORDER", list.removeFromTop(20.0f), pale, 10.4f, true);
    // Relies on the images being sorted by delay, the first being the earliest. The clamp below
    // keeps the index at 0 when there are none.
    const double first = solution.images[0].delay;
    const double span = solution.images[(std::size_t) std::max(solution.count - 1, 0)].delay - first;
    // Delays are dimensionless while the spread is in microseconds. With delays of 1.0, 1.5 and
    // 3.0 and a spread of 40, one unit is 20 µs and the waits read 0, 10 and 40. A single image
    // has no span, so the factor becomes 0 instead of a division by zero.
    const double microseconds = span > 0.0 ? solution.spread / span : 0.0;     // for each unit of delay
    for (int i = 0; i < solution.count; ++i)
    {
        const Image& image = solution.images[(std::size_t) i];
        const auto kind = (std::size_t) image.kind;
        Rectangle<float> block = list.removeFromTop(41.0f);
        caption(g, String(i + 1) + "  " + (i == 0 && solution.aligned ? "Einstein ring" : kindNames[kind]),
                block.removeFromTop(18.0f), kindColours[kind], 12.0f, true);
        const String magnification = std::isinf(image.magnification) ? utf8("∞") : fixed(image.magnification, 3);
        const String wait = fixed((image.delay - first) * microseconds, 2);
        caption(g, utf8("μ ") + magnification + "   /   +" + wait + utf8(" µs"), block, pale, 10.7f, false);
    }
}

// ---- What moves

void View::paint(Graphics& g) const
{
    const Rectangle<float> foot = arrivalList().withTrimmedTop(20.0f + 41.0f * (float) picture.solution.count);
    caption(g, "FLASHES  " + String((juce::int64) picture.flashes) + "    PENDING  " + String(picture.waiting),
            foot.withHeight(std::min(foot.getHeight(), 23.0f)), pale, 10.3f, true);

    // Comes after the caption, which lies beside the sky and would be clipped away.
    g.reduceClipRegion(sky().toNearestInt());
    eachFlash(Room::card.events, 588.0, [&](const Flash& flash, float age)
    {
        // Takes the contacts of the three kinds to follow one another from gravlensMinimum in the
        // order of kindColours. Other contacts fall outside the range and turn gold.
        const int kind = (int) flash.contact - (int) Contact::gravlensMinimum;
        const bool isImage = kind >= 0 && kind < (int) std::size(kindColours);
        // A flash of the Einstein ring spreads from the ring itself, others from a circle of 6 px.
        // Both grow by 25 px while they fade out.
        const float start = flash.contact == Contact::gravlensRing ? scale() * (float) picture.solution.ring : 6.0f;
        g.setColour((isImage ? kindColours[kind] : gold).withAlpha(0.72f * (1.0f - age)));
        ring(g, sky().getRelativePoint(0.5f + flash.position.x / 8.4f, 0.5f + flash.position.y / 5.4f), start + 25.0f * age,
             1.5f);
    });
}

// ---- The mouse

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    const bool right = event.mods.isRightButtonDown();
    if (!sky().contains(event.position))
        return {};
    if (!right && isDoubleClick(event))
    {
        post(mainGesture);
        return {};
    }
    return Grip { .x = right ? "gravlensLensX" : "gravlensSourceX",
                  .y = right ? "gravlensLensY" : "gravlensSourceY",
                  .valueAt = [this](Point now)
                  {
                      // Inverts screen(): at 60 px per mas, a point 90 px right of the centre
                      // becomes 1.5 mas. The lower bound on the scale avoids a division by zero
                      // when the sky has no width.
                      const Point way = (now - sky().getCentre()) / std::max(scale(), 1.0e-3f);
                      // Holds the star and the lens a little inside the frame, at most 3.88 mas
                      // from the centre along either axis for a field of 4.
                      const float edge = 0.97f * picture.settings.field;
                      return Vec { std::clamp(way.x, -edge, edge), std::clamp(way.y, -edge, edge) };
                  },
                  .jumps = true };
}
} // namespace

const RoomPage& Room::page()
{
    // The page is static because callers receive a reference to it.
    static constexpr RoomPage page { .controls = controls, .rows = rows, .makeView = makeRoomView<View>, .bind = bind };
    return page;
}
} // namespace kelmo::gravlens
