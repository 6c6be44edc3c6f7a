// The views of the Sound Waves page, told to people who play rather than calculate.
#include "editor/ExperimentGuide.h"

namespace kelmo::experimentGuide
{
namespace
{
// The three texts go by position: what happens, what one hears, what to try. The beats can be
// reckoned: 440 and 443 Hz together swell three times a second. "Five layers" and "A to E" have to
// agree with layerButtons in SoundControls.h.
constexpr Article oscilloscope = {
    "Every steady tone is a wave that repeats. Waves that sound together simply add up: nearby frequencies beat "
    "against each other, equal ones in opposite phase cancel, and whole multiples melt into a single richer tone.",
    "You hear the sum of up to five layers, each with its own waveform, frequency and strength. Two tones a few "
    "hertz apart swell and fade, and a chord is several layers at once.",
    "Switch on Listen or play a key. Choose a layer from A to E and move Frequency or Phase while you watch the "
    "sum. Overlay lays all waves on top of each other. With Play keys on, keys play notes instead of shifting the "
    "mix."
};
// The three metres also stand in the scale that SoundGuideView::paintHints() writes, and the mouse
// gestures are told there as well. Change them in both places.
constexpr Article waveguide = {
    "Sound runs along a tube of three metres, and each panel in its way throws part of it back. Some panels return "
    "the pressure as it came, others turn it upside down.",
    "The microphone hears the sound directly and then as echoes, which colour the tone: some frequencies grow and "
    "others vanish. A short pulse lets you hear the echoes one by one.",
    "Drag the source, the microphone and the panels, and press Send pulse to watch the sound travel. Double-click "
    "the tube to add a panel, right-click one to remove it. Reflections only mutes the direct sound."
};
// Effect, Wet mix, Dry monitor, Scope window and Send pulse are the labels from SoundControls.h; a
// control renamed there has to be renamed here.
constexpr Article effects = {
    "An effect at the end of the tube changes the shape of the wave or adds copies of it in time. The two traces "
    "show the sound before and after, so you can see what a distortion bends or a delay repeats.",
    "You hear what the microphone picks up, and on top of it the effect: echo and reverb, distortion, modulation, "
    "filters or a compressor. Wet mix blends the two.",
    "Choose an Effect and play keys. Switch on Dry monitor to compare with the plain sound. A short Scope window "
    "shows the shape of single waves, a long one the echoes. Send pulse plays one click through everything."
};
} // namespace

const Article* sound(bool waveguideLab, bool effectSlot)
{
    // The lab decides first: in the oscilloscope, effectSlot makes no difference. The articles are
    // constants of this file, so the pointer stays valid and the caller must not delete it.
    return !waveguideLab ? &oscilloscope : effectSlot ? &effects : &waveguide;
}
} // namespace kelmo::experimentGuide
