// The dish as a relief that one paints on, with its two probes.
#include "rooms/ReactionDiffusion.h"

#include "editor/DisplayPicture.h"
#include "editor/rooms/RoomPage.h"

#include <cmath>

namespace kelmo::reaction
{
namespace
{
using namespace hues;

// ---- Controls

constexpr const char* recipeButtons[] = { "reactionCoral", "reactionSpots", "reactionLabyrinth" };
// Buttons and recipes are paired by index, so a new recipe needs an id here; it also needs a row
// in controls and a place in the layout, which this does not check.
static_assert(std::size(recipeButtons) == std::size(recipes));

// Takes the id from one array and the label from the other at the same index, which must be below
// the number of recipes.
constexpr ControlRow recipeButton(std::size_t recipe)
{
    return button(recipeButtons[recipe], recipes[recipe].name)
        .help("Apply this feed and decay recipe to the current pattern. Reset to compare it from the chosen initial "
              "seed.");
}

// The recipe buttons carry no gesture, unlike those for seeding and clearing; bind() gives them
// their action.
constexpr ControlRow controls[] = {
    recipeButton(0),
    recipeButton(1),
    recipeButton(2),
    fader("reactionFeed", "Feed F")
        .help("Replenish reactant U toward its reservoir concentration. Feed also dilutes the product V."),
    fader("reactionKill", "Decay k").help("Remove product V as it converts into an inert product."),
    fader("reactionDu", "Diffusion U").help("Set how quickly the replenished reactant U spreads across the grid."),
    fader("reactionDv", "Diffusion V").help("Set how quickly the autocatalytic product V spreads across the grid."),
    fader("reactionBrush", "Brush (cells)")
        .help("Set the painting and washing radius in lattice cells. MIDI velocity also shapes the radius."),
    fader("reactionThreshold", "Threshold")
        .help("Set the concentration used to count connected islands and trigger the two probes."),
    fader("reactionRate", "Iterations per second")
        .help("Set the number of solver iterations per second before applying Global Time Scale."),
    choice("reactionInitial", "Initial pattern")
        .help("Pick the starting state used by Reset. Clear surface always returns to the unseeded state."),
    button("reactionSeed", "Seed centre").gesture(seed)
        .help("Apply product V at the centre. Left-drag to draw on the plate. Notes C4 and higher seed by pitch "
              "class."),
    button("reactionClear", "Clear surface").gesture(clearDish)
        .help("Return the whole surface to U = 1 and V = 0. Right-drag the plate or play below C4 to wash locally."),
    toggle("reactionWrap", "Wrap edges")
        .help("Connect opposite edges. Turn off to impose reflecting, zero-flux walls."),
};
// Not called rows, since that name is the number of lattice rows in this namespace, which View
// needs.
constexpr LayoutRow layout[] = {
    { .height = 23, .controls = { recipeButtons[0], recipeButtons[1], recipeButtons[2] }, .gap = 4 }, { 5 },
    { 36, { "reactionFeed", "reactionKill" } },
    { 36, { "reactionDu", "reactionDv" } },
    { 36, { "reactionBrush", "reactionThreshold" } },
    { 36, { "reactionRate" } },
    { 45, { "reactionInitial" } },                        { 7 },
    { 25, { "reactionSeed", "reactionClear" } },          { 5 },
    { 27, { "reactionWrap" } },                           { 6 },
    eventSwitches(Room::card.events),
};

// A recipe sets two parameters, which the buttons do by writing them directly. The pattern in the
// dish and the diffusion rates are left as they are.
void bind(Editor& editor)
{
    // The recipe is copied into the handler, which outlives the loop. The editor is held by
    // reference and must exist for as long as a button can be clicked.
    for (std::size_t i = 0; i < std::size(recipes); ++i)
        editor.button(recipeButtons[i]).onClick = [&editor, recipe = recipes[i]]
        {
            editor.processor.writeParameter("reactionFeed", recipe.feed);
            editor.processor.writeParameter("reactionKill", recipe.kill);
        };
}

// ---- The picture

const Colour mint { 0xffa4e7d5 }, amber { 0xfff3d4a1 };
// Colours, names and the ids in press() are all indexed by probe, with A first.
const Colour probeColours[] = { mint, amber };
constexpr const char* probeNames[] = { "A", "B" };
// V at or above this gets the last colour. The legend's "0.65+" is written out by hand and must
// change with it, and the value must stay above 0.42 for the inner colours to lie within the
// scale.
constexpr float fullScale = 0.65f;                 // of V in the colours

// Serves both the pixels and the legend's bar, so the two cannot drift apart. The inner stops are
// given as concentrations: V = 0.16 lies at 0.16 / 0.65 = 0.246 of the way and V = 0.42 at 0.646.
juce::ColourGradient colourScale(Point from, Point to)
{
    juce::ColourGradient scale(Colour(0xff091b20), from, Colour(0xfffaf0ca), to, false);
    scale.addColour(0.16 / fullScale, Colour(0xff286970));
    scale.addColour(0.42 / fullScale, Colour(0xffbb9a70));
    return scale;
}

// update() turns the concentrations into an image with one pixel per cell, and paint() enlarges it
// and draws the rest on top. Places run from −1 to 1 along both axes, with the centre of the dish
// at 0.
class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    void update(const Picture& before, const Picture& now) override;
    void paintStill(Graphics&) const override;
    void paint(Graphics&) const override;
    std::optional<Grip> press(const juce::MouseEvent&) override;
    String help() const override
    {
        return "Left-drag to seed reactant V. Right-drag to wash it away. Drag either probe by its ring to measure a "
               "new place.";
    }

private:
    Rectangle<float> dish() const;
    Rectangle<float> side() const;
    // The inverse of placeUnder() inside the dish; a change to one needs the same change in the
    // other.
    Point screen(Vec place) const { return dish().getRelativePoint(0.5f + 0.5f * place.x, 0.5f + 0.5f * place.y); }
    Vec placeUnder(Point mouse) const;
    Grip stroke(int gesture, Vec start);

    void drawDish(Graphics&) const;
    void drawProbe(Graphics&, std::size_t) const;
    void drawLegend(Graphics&) const;
    void drawSide(Graphics&) const;

    juce::Image image;                             // a pixel for each cell
};

// The column for the readings is taken off first, then the space for the headline and the bottom
// margin; the dish is fitted into what remains.
Rectangle<float> View::dish() const
{
    Rectangle<float> space = inset(area, 24.0f, 0.0f);
    space.removeFromRight(std::clamp(0.22f * space.getWidth(), 126.0f, 207.0f));
    space.removeFromTop(86.0f);
    space.removeFromBottom(53.0f);
    // Takes the lesser of the height that the width permits and the height available. The sides
    // thus keep the ratio of columns to rows, and the cells stay square.
    const float height = std::min(space.getWidth() * rows / columns, space.getHeight());
    return Rectangle<float>(height * columns / rows, height).withCentre(space.getCentre());
}

// Shares the top and height of the dish and fills the space to its right. The right end is
// computed from the area's width alone, which counts on the area starting at x = 0; a lack of
// space gives width 0.
Rectangle<float> View::side() const
{
    const float left = dish().getRight() + 20.0f;
    return dish().withX(left).withWidth(std::max(area.getWidth() - 24.0f - left, 0.0f));
}

// A share of 0.75 becomes 0.5. The clamp keeps a dragged probe on the edge when the mouse leaves
// the dish.
Vec View::placeUnder(Point mouse) const
{
    const Point share = shareOf(dish(), mouse);
    return { std::clamp(2.0f * share.x - 1.0f, -1.0f, 1.0f), std::clamp(2.0f * share.y - 1.0f, -1.0f, 1.0f) };
}

// The surface lies in a light from its upper left corner.
void View::update(const Picture&, const Picture& now)
{
    // Running from 0 to 1 along x, the gradient works as a lookup table from a share of fullScale
    // to a colour; it is built once.
    static const juce::ColourGradient scale = colourScale({ 0.0f, 0.0f }, { 1.0f, 0.0f });
    static const Colour lit { 0xffc8f9df }, shaded { 0xff100b23 };
    if (image.isNull())
        image = juce::Image(juce::Image::RGB, columns, rows, true);
    // This gives direct access to the pixels until the method ends. Their old content is not
    // needed, as the loops write every one.
    juce::Image::BitmapData pixels(image, juce::Image::BitmapData::writeOnly);
    // Cells lie row after row, so the index is row times columns plus column.
    const auto v = [&](int row, int column) { return now.v[(std::size_t) (row * columns + column)]; };
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column)
        {
            const Colour colour = scale.getColourAtPosition(std::min(v(row, column) / fullScale, 1.0f));
            // Compares the lower right neighbour with the upper left one: where V rises towards
            // the lower right, the surface faces the light. At the borders the cell itself stands
            // in for the missing neighbour, even when the edges wrap.
            const float slope = v(std::min(row + 1, rows - 1), std::min(column + 1, columns - 1))
                                - v(std::max(row - 1, 0), std::max(column - 1, 0));
            const Colour tint = slope >= 0.0f ? lit : shaded;
            // A slope of 0.2 mixes in 0.134 of the light and one of −0.2 mixes in 0.13 of the
            // shadow. The caps keep the colour of V recognisable on steep fronts.
            const float strength = slope >= 0.0f ? std::min(0.67f * slope, 0.37f) : std::min(-0.65f * slope, 0.38f);
            pixels.setPixelColour(column, row, colour.interpolatedWith(tint, strength));
        }
}

void View::paintStill(Graphics& g) const
{
    drawHeadline(g, area, dish().getCentre(),
                 { .title = "REACTION-DIFFUSION", .accent = mint,
                   .subject = "Gray–Scott kinetics   /   U + 2V → 3V   ·   V → P",
                   .hint = "Left-drag to seed  /  Right-drag to wash  /  Move probe A or B",
                   .inner = 0xff1b2c30, .outer = 0xff10151b });
    drawBox(g, dish().expanded(5.0f), 9.0f, mint.withAlpha(0.15f));
    // The legend follows from the layout alone and not from the picture, so it can belong to the
    // still part.
    drawLegend(g);
}

void View::drawLegend(Graphics& g) const
{
    // The title, bar and numbers take 21 + 10 + 17 = 48 px, which drawSide() skips; the two must
    // agree.
    Rectangle<float> column = side();
    caption(g, "PRODUCT V", column.removeFromTop(21.0f), mint, 11.0f, true);
    const Rectangle<float> bar = column.removeFromTop(10.0f);
    g.setGradientFill(colourScale(bar.getTopLeft(), bar.getTopRight()));
    g.fillRoundedRectangle(bar, 3.0f);
    const Rectangle<float> ends = column.removeFromTop(17.0f);
    caption(g, "0.00", ends, pale, 10.0f, false);
    caption(g, "0.65+", ends, pale, 10.0f, false, Justification::centredRight);
}

void View::paint(Graphics& g) const
{
    // The dish comes first because it covers its whole face and would hide the probes.
    drawDish(g);
    for (std::size_t probe = 0; probe < std::size(probeNames); ++probe)
        drawProbe(g, probe);
    drawSide(g);
}

void View::drawDish(Graphics& g) const
{
    const Rectangle<float> face = dish();
    // Restores the clip region on return; without it the probes and readings would be cut to the
    // dish.
    const Graphics::ScopedSaveState state(g);
    Path edge;
    edge.addRoundedRectangle(face, 5.0f);
    g.reduceClipRegion(edge);
    drawEnlarged(g, image, face);
    g.setColour(mint.withAlpha(0.095f));
    // An eighth is exact in binary, so the sum reaches 1 exactly and the loop stops after seven
    // lines. The fifths below are not exact and are listed instead.
    for (float share = 0.125f; share < 1.0f; share += 0.125f)
        verticalLine(g, face.getX() + share * face.getWidth(), face.getY(), face.getBottom());
    for (const float share : { 0.2f, 0.4f, 0.6f, 0.8f })
        horizontalLine(g, face.getY() + share * face.getHeight(), face.getX(), face.getRight());

    eachFlash({ Contact::reactionSeed, Contact::reactionFalling }, 476.0, [&](const Flash& flash, float age)
    {
        // Washing and falling flashes have one hue in common, so removal can be told from seeding.
        const bool takesAway = flash.contact == Contact::reactionWash || flash.contact == Contact::reactionFalling;
        g.setColour((takesAway ? lavender : amber).withAlpha(0.55f * (1.0f - age)));
        // screen() expects −1 to 1, so the flash's position is scaled down first: 2.15 across
        // becomes 0.5, three quarters of the way over the dish.
        ring(g, screen({ flash.position.x / 4.3f, flash.position.y / 2.7f }), 8.0f + 26.0f * age, 1.35f);
    });
    g.setColour(mint.withAlpha(0.4f));
    // The clip is still in force, so just the inner half of this stroke shows; the box around the
    // dish is in the still part.
    g.strokePath(edge, juce::PathStrokeType(1.0f));
}

void View::drawProbe(Graphics& g, std::size_t probe) const
{
    // The radius is 9 px, while press() accepts 12 px, which leaves a margin of 3 px for catching
    // the ring.
    const Rectangle<float> disc = Rectangle<float>(18.0f, 18.0f).withCentre(screen(picture.settings.probes[probe]));
    g.setColour(Colour(0xff112326).withAlpha(0.89f));
    g.fillEllipse(disc);
    g.setColour(probeColours[probe]);
    g.drawEllipse(disc, 1.15f);
    caption(g, probeNames[probe], disc.reduced(1.0f), probeColours[probe], 10.0f, true, Justification::centred);
}

void View::drawSide(Graphics& g) const
{
    Rectangle<float> column = side();
    column.removeFromTop(48.0f);                   // the legend
    const Readout readouts[] = {
        { "PROBE A", fixed(picture.probes[0], 3), mint },
        { "PROBE B", fixed(picture.probes[1], 3), amber },
        { "ISLANDS", String(picture.islands.count), amber },
        { "COVERAGE", fixed(100.0 * picture.islands.coverage / (double) cellCount, 1) + " %", ivory },
    };
    // The four readings share what is left after 65 px are set aside, which include the two lines
    // of text below. A column of 225 px gives rows of 40 px.
    const float row = std::clamp((column.getHeight() - 65.0f) / 4.0f, 32.0f, 51.0f);
    drawReadouts(g, column, row, readouts);
    // Steps past the readings; the 4 here and in the row height must follow their number.
    column.removeFromTop(4.0f * row);
    caption(g, "ITERATION " + String(picture.steps), column.removeFromTop(16.0f), pale, 10.0f, true);
    caption(g, picture.settings.wraps ? "WRAPPED EDGES" : "REFLECTING EDGES", column.removeFromTop(16.0f), pale, 10.0f,
            true);
}

// ---- The mouse

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    constexpr const char* ids[][2] = { { "reactionProbeAX", "reactionProbeAY" },
                                       { "reactionProbeBX", "reactionProbeBY" } };
    const Point mouse = event.position;
    // Probes are tested before the dish, or a left press on one would paint beneath it. A right
    // press passes through and washes. Where the two rings overlap, A is taken.
    for (std::size_t probe = 0; probe < std::size(ids); ++probe)
        if (event.mods.isLeftButtonDown() && mouse.getDistanceFrom(screen(picture.settings.probes[probe])) <= 12.0f)
            return Grip { .x = ids[probe][0], .y = ids[probe][1],
                          .valueAt = [this](Point place) { return placeUnder(place); } };
    if (dish().contains(mouse))
        return stroke(event.mods.isRightButtonDown() ? wash : seed, placeUnder(mouse));
    return {};
}

// A brush that is drawn quickly leaves no gaps.
Grip View::stroke(int gesture, Vec start)
{
    // Limits how many gestures a single mouse movement can post, however far the mouse has jumped.
    static constexpr int mostSteps = 48;
    // Posted at the press, so a click without movement leaves a mark too.
    post(gesture, start);
    // The grip keeps the last painted place in its own copy, which is why the lambda is mutable.
    return { .moved = [this, gesture, last = start](Point mouse) mutable
    {
        // The last place is kept while the mouse is outside, so the stroke resumes from there when
        // it comes back.
        if (!dish().contains(mouse))
            return;
        // The start is copied because the loop overwrites last while it still needs the original.
        const Vec from = last, way = placeUnder(mouse) - from;
        // Places span 2 across the dish, so half the difference times columns − 1 gives the
        // distance in cells.
        const float cells = std::hypot(0.5f * way.x * (columns - 1), 0.5f * way.y * (rows - 1));
        // Marks are 0.65 of the brush radius apart, but at least one cell, so that they overlap: a
        // brush of 4 gives 2.6 cells, and a move of 14 cells gives 5 steps. A shorter move than
        // one spacing gives 0 steps and leaves last alone, so slow movements add up until a mark
        // is due.
        const int steps = std::min((int) (cells / std::max(0.65f * picture.settings.brush, 1.0f)), mostSteps);
        for (int i = 1; i <= steps; ++i)
            post(gesture, last = from + way * ((float) i / (float) steps));
    }, .aims = true };
}
} // namespace

const RoomPage& Room::page()
{
    // The page has to pass bind on, as the recipe buttons get their action nowhere else in these
    // controls.
    static constexpr RoomPage page { .controls = controls, .rows = layout, .makeView = makeRoomView<View>,
                                     .bind = bind };
    return page;
}
} // namespace kelmo::reaction
