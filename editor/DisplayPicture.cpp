/*
 * Stretches an image bilinearly over a place of the view, in two passes of whole-number
 * arithmetic. enlarge() first widens each source row into a buffer, then blends two neighbouring
 * buffer rows for each line of the picture. Between holds the pair of neighbours and their weights
 * for both passes. fit() must have made the picture beforehand; drawEnlarged() runs the whole
 * sequence for an image used once.
 */
#include "editor/DisplayPicture.h"

#include <vector>

namespace kelmo
{
namespace
{
using Byte = juce::uint8;

struct Between                             // two neighbours
{
    // Needs a count of at least 2. Place 2.25 gives first 2 and share 64, so 100 and 200 blend to
    // 125. Beyond the last of 10, place 9.5 gives first 8 and share 256, which is pixel 9 alone.
    // share is worked out from first, so first must stay declared before it.
    Between(float place, int count)        // clamped to the first and the last
        : first(std::clamp((int) place, 0, count - 2)),
          share(juce::roundToInt(256.0f * std::clamp(place - (float) first, 0.0f, 1.0f)))
    {
    }
    Byte blend(Byte a, Byte b) const { return (Byte) ((a * (256 - share) + b * share + 128) >> 8); }

    int first;
    int share;                             // of the second, in 256ths
};

// In stretches of 16 bytes, which the compiler does in one go.
void blendRows(Byte* __restrict target, const Byte* __restrict above, const Byte* __restrict below, Between rows,
               int count)
{
    int i = 0;
    for (; i + 16 <= count; i += 16)
        for (int k = 0; k < 16; ++k)
            target[i + k] = rows.blend(above[i + k], below[i + k]);
    for (; i < count; ++i)
        target[i] = rows.blend(above[i], below[i]);
}
} // namespace

void DisplayPicture::enlarge(const juce::Image& source, juce::Rectangle<float> place)
{
    const juce::Image::BitmapData from(source, juce::Image::BitmapData::readOnly);
    const juce::Image::BitmapData to(image, juce::Image::BitmapData::writeOnly);
    const int pixelBytes = to.pixelStride, rowBytes = to.width * pixelBytes;
    // From the view's coordinates to the picture's own pixels.
    place = (place - area.getPosition().toFloat()) * scale;

    std::vector<Between> columns;
    for (int x = 0; x < to.width; ++x)
    {
        // The halves compare pixel centres. With 4 source pixels over 8, x = 0 lands at -0.25 and
        // is clamped to pixel 0, while x = 1 lands at 0.25 and takes a quarter of pixel 1.
        const float across = ((float) x + 0.5f - place.getX()) / place.getWidth();
        columns.emplace_back(across * (float) from.width - 0.5f, from.width);
    }
    std::vector<Byte> wide((std::size_t) (from.height * rowBytes));
    Byte* next = wide.data();
    for (int y = 0; y < from.height; ++y)
        for (const Between& column : columns)
        {
            const Byte* const left = from.getPixelPointer(column.first, y);
            for (int byte = 0; byte < pixelBytes; ++byte)
                *next++ = column.blend(left[byte], left[byte + from.pixelStride]);
        }
    for (int y = 0; y < to.height; ++y)
    {
        const float down = ((float) y + 0.5f - place.getY()) / place.getHeight();
        const Between rows(down * (float) from.height - 0.5f, from.height);
        // first is at most height - 2, so the row below it still lies in the buffer.
        const Byte* const above = &wide[(std::size_t) (rows.first * rowBytes)];
        blendRows(to.getLinePointer(y), above, above + rowBytes, rows, rowBytes);
    }
}

void drawEnlarged(juce::Graphics& g, const juce::Image& image, juce::Rectangle<float> place)
{
    // An empty place would have enlarge() divide by zero.
    if (place.isEmpty())
        return;
    DisplayPicture picture(image.getFormat());
    picture.fit(g, place.getSmallestIntegerContainer());
    picture.enlarge(image, place);
    // The picture covers whole units around the place; the path trims it to the exact edges.
    juce::Path shape;
    shape.addRectangle(place);
    picture.draw(g, shape);
}
} // namespace kelmo
