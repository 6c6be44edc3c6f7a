// Sound Waves in the window: five layers and their sum, or one source in a tube with an effect behind it.
#include "editor/Editor.h"
#include "editor/EffectScope.h"
#include "editor/SoundControls.h"
#include "editor/SoundGuideView.h"
#include "editor/SoundScope.h"

#include <algorithm>
#include <cmath>

namespace kelmo
{
namespace
{
using namespace soundControls;
using Area = juce::Rectangle<int>;

constexpr int lowestRoot = 48;             // MIDI note of the first chord root

juce::String effectParameter(int effect, int index)
{
    return "guideFx" + juce::String(guideEffects::effects[effect].key) + juce::String(index);
}

// The layout and the refresh share showsGuide: layoutView() sets it, the other methods read it,
// and refreshView() asks for a new layout as soon as guideIsOn() disagrees with it. Each tick then
// feeds either the scope or the tube, and the effect scope as well while effects show.
class SoundPage : public Page
{
public:
    explicit SoundPage(Editor&);

    void layoutView() override;
    void layout(Area buttons) override;
    void paint(juce::Graphics&) override;
    void refresh() override;
    void refreshView() override;
    void resetView() override;
    Guide guide() const override
    {
        const char* const title = !showsGuide ? "Sound Waves" : showsEffects() ? "Waveguide effects" : "Waveguide";
        return { title, experimentGuide::sound(showsGuide, showsEffects()) };
    }

private:
    void bindViews();
    void bindPresets();
    void addEffectFaders();

    // A replay follows the recorded settings, so the user's own parameter neither decides the view
    // nor changes during it.
    bool guideIsOn() const
    {
        return editor.isReplaying() ? editor.snapshot().soundSettings.guide
                                    : editor.processor.storedValue("soundGuide") >= 0.5f;
    }
    // The effects button may stay on while the oscilloscope shows, so it counts only together with
    // showsGuide.
    bool showsEffects() const { return showsGuide && editor.isOn("soundEffects"); }
    void layoutButtons(Area);
    void layoutOscilloscope(Area);
    void layoutGuide(Area);
    void layoutEffect(Area);
    void editLayer(std::size_t layer);

    soundWaves::Settings currentSettings() const;
    double secondsSinceLastTick();
    void showChord(const soundWaves::Settings&);

    SoundScope scope;
    SoundGuideView tube;
    EffectScope effectScope;
    bool showsGuide = false;
    // This choice survives a visit to the tube, so the oscilloscope comes back with the same
    // layer.
    std::size_t chosenLayer = 0;
    std::size_t editedLayer = 0;           // the tube sounds with the first, whichever is chosen
    double lastTick = 0.0;                 // milliseconds, 0 before the first
    // layout() reserves this strip and paint() writes the heading into it.
    Area caption;
    // A fader keeps a pointer to its unit.
    std::array<std::array<std::string, 4>, std::size(guideEffects::effects)> effectUnits;
};

SoundPage::SoundPage(Editor& window)
    : Page(window), scope(window.processor), tube(window.processor), effectScope(window.processor)
{
    // The views are added hidden. layoutView() makes the one that is needed visible.
    for (juce::Component* view : std::initializer_list<juce::Component*> { &scope, &tube, &effectScope })
        editor.addChildComponent(view);
    editor.add(controls);
    addEffectFaders();
    bindViews();
    bindPresets();
}

void SoundPage::addEffectFaders()
{
    // Effect 0 has no faders; layoutEffect() also stops there.
    for (int effect = 1; effect < (int) std::size(guideEffects::effects); ++effect)
        for (int i = 0; i < 4; ++i)
        {
            const auto& parameter = guideEffects::effects[effect].parameters[(std::size_t) i];
            // The fader gets c_str() of this string, so the string must be complete before the
            // fader is made and must not be changed afterwards.
            std::string& unit = effectUnits[(std::size_t) effect][(std::size_t) i];
            unit = std::string(" ") + parameter.unit;
            editor.add(fader(effectParameter(effect, i).toRawUTF8(), parameter.name,
                             { parameter.step < 1.0f ? 2 : Format::plain, unit.c_str() }));
        }
}

void SoundPage::bindViews()
{
    // The parameter is written first because the new layout reads it back through guideIsOn().
    // Both buttons keep their own copy of this lambda, since it is gone when bindViews() returns.
    const auto chooseView = [this](float guide)
    {
        editor.processor.writeParameter("soundGuide", guide);
        editor.relayout();
    };
    editor.button("oscilloscope").onClick = [chooseView] { chooseView(0.0f); };
    editor.button("waveguide").onClick = [chooseView] { chooseView(1.0f); };
    editor.button("soundEffects").onClick = [this] { editor.relayout(); };
    editor.button("soundOverlay").onClick = [this] { scope.setOverlay(editor.isOn("soundOverlay")); };
    editor.button("sendPulse").onClick = [this]
    {
        effectScope.unfreeze();
        editor.processor.post({ .kind = ActionKind::startPulse });
    };
    for (std::size_t layer = 0; layer < soundWaves::layerCount; ++layer)
    {
        Button& button = editor.button(layerButtons[layer]);
        const juce::String name = "layer " + button.getButtonText();
        button.setName("Edit " + name);
        button.setTitle(button.getName());
        button.setTooltip("Edit " + name + " and keep the other layers in the mix.");
        // The layer is captured by value, as the loop variable does not outlive the loop.
        button.onClick = [this, layer]
        {
            chosenLayer = layer;
            editor.relayout();
        };
    }
}

// ---- Ready-made sounds

void SoundPage::bindPresets()
{
    Choice& demos = editor.choice("soundDemo");
    Choice& types = editor.choice("chordType");
    demos.box.setTextWhenNothingSelected("Load demonstration");
    types.box.setTextWhenNothingSelected("Choose chord");
    demos.show(-1);
    types.show(-1);

    demos.onChange = [this, &demos, &types]
    {
        if (demos.chosen() >= 0)
        {
            editor.processor.loadSoundDemo(demos.chosen());
            // The chord type is cleared because the demonstration replaces the layers. If they
            // happen to form a known chord, showChord() names it at a later refresh.
            types.show(-1);
        }
        demos.show(-1);                    // so that the same one can be loaded again
    };
    // A new root reloads the chord of the chosen type, and without a type it does nothing. The
    // root is an index counted from lowestRoot: 7 stands for note 55.
    const auto loadChord = [this, &types]
    {
        if (types.chosen() >= 0)
            editor.processor.loadSoundChord(types.chosen(), editor.chosen("chordRoot") + lowestRoot);
    };
    types.onChange = loadChord;
    editor.choice("chordRoot").onChange = loadChord;
}

// The choosers name the chord that the layers form, whoever set them.
void SoundPage::showChord(const soundWaves::Settings& settings)
{
    const auto& layers = settings.layers;
    // The first layer has to carry the root. At 130.8 Hz it rounds to note 48, the lowest that the
    // chooser offers; 59 is the highest. Outside that octave, or with the layer off, the choosers
    // keep what they show.
    const int root = juce::roundToInt(soundWaves::noteOf(layers[0].frequency));
    if (!layers[0].on || root < lowestRoot || root >= lowestRoot + 12)
        return;
    const auto forms = [&](const soundWaves::Chord& chord)
    {
        for (std::size_t i = 0; i < layers.size(); ++i)
        {
            // A negative interval means that the chord leaves this layer silent, so the layer has
            // to be off and its frequency is not compared. For root 48 and interval 12 the note is
            // 261.63 Hz; a layer at 261.6 Hz is 0.03 Hz off and passes. The limit lies just above
            // half a step, the largest error that rounding to 0.1 Hz can make.
            const int interval = chord.intervals[i];
            const double frequency = juce::MidiMessage::getMidiNoteInHertz(root + interval);
            // The layers' frequencies move in steps of 0.1 Hz.
            if (layers[i].on != (interval >= 0) || (layers[i].on && std::abs(frequency - layers[i].frequency) > 0.052))
                return false;
        }
        return true;
    };
    // If several chords fit, the first in the table is named. If none fits, the choosers stay as
    // they are.
    const auto found = std::find_if(std::begin(soundWaves::chords), std::end(soundWaves::chords), forms);
    if (found == std::end(soundWaves::chords))
        return;
    editor.choice("chordRoot").show(root - lowestRoot);
    editor.choice("chordType").show((int) (found - std::begin(soundWaves::chords)));
}

// ---- Layout

void SoundPage::layoutView()
{
    // This has to come first, because showsEffects() below depends on it.
    showsGuide = guideIsOn();
    juce::Component* const views[] = { &scope, &tube, &effectScope };
    juce::Component& view = *views[showsEffects() ? 2 : showsGuide ? 1 : 0];
    view.setBounds(editor.viewArea);
    view.setVisible(true);
    editor.restWhileReplaying(tube);       // which lets go of its source
    // During a replay the scope's switches show the recording and no longer act on the parameters.
    scope.showRecording(editor.isReplaying());
}

void SoundPage::layout(Area buttons)
{
    layoutButtons(buttons);

    Area column = editor.controlColumn.reduced(14, 13);
    editor.place(viewRows, column);
    editor.button("oscilloscope").show(!showsGuide);
    editor.button("waveguide").show(showsGuide);
    caption = column.removeFromTop(17);
    // In the tube the controls go back to the first layer without touching chosenLayer.
    editLayer(showsGuide ? 0 : chosenLayer);
    if (showsGuide)
        layoutGuide(column);
    else
        layoutOscilloscope(column);
}

void SoundPage::layoutButtons(Area row)
{
    constexpr LayoutRow sound[] = { { 28, { { "audio", 76 }, { "soundListen", 95 }, { "run", 80 } }, nullptr, 8 } };
    // The width is that of the three buttons and the two gaps in the row above, 267 in all, and
    // has to change along with them.
    Area right = row.removeFromRight(76 + 8 + 95 + 8 + 80);
    editor.place(sound, right);
    // Each view has its own pitch lock button, placed at the same spot.
    editor.button(showsGuide ? "guidePitchLock" : "soundPitchLock").place(row.removeFromLeft(143).withHeight(28));
}

void SoundPage::layoutOscilloscope(Area column)
{
    // The foot is cut off before the rows are placed, so it stays at the bottom whatever height
    // they take.
    Area foot = column.removeFromBottom(38 + 5 + 28);
    editor.place(oscilloscopeFoot, foot);
    editor.place(oscilloscopeRows, column);
    editor.place(layerRows, column);
    for (std::size_t layer = 0; layer < soundWaves::layerCount; ++layer)
        editor.button(layerButtons[layer]).show(layer == chosenLayer);
}

void SoundPage::layoutGuide(Area column)
{
    editor.place(guideRows, column);
    if (showsEffects())
        return layoutEffect(column);
    editor.place(layerRows, column);
    editor.place(obstacleRows, column);
}

void SoundPage::layoutEffect(Area column)
{
    Area foot = column.removeFromBottom(29);
    editor.place(effectFoot, foot);
    editor.place(effectRows, column);
    // Without an effect there is nothing to mix or adjust, and index 0 has no faders to look up.
    const int effect = editor.chosen("guideFxType");
    if (effect <= 0)
        return;
    editor.place(mixRows, column);
    for (int i = 0; i < 4; ++i)
    {
        // Each fader takes 38 pixels with its gap, so the four need 152.
        column.removeFromTop(2);
        editor.control(effectParameter(effect, i).toRawUTF8()).place(column.removeFromTop(36));
    }
    editor.place(dryRows, column);
}

// The controls of the first layer move those of another from now on.
void SoundPage::editLayer(std::size_t layer)
{
    // layout() calls this every time, and controls that already belong to the layer need no new
    // attachment.
    if (layer == editedLayer)
        return;
    editedLayer = layer;
    // The controls are looked up by the first layer's ids, whichever layer they are attached to.
    // Column 1 is a chooser and columns 2 to 5 are faders. Column 0 is left out, since the
    // switches in SoundScope attach to it.
    const auto& names = soundWaves::parameters[0];
    const auto& ids = soundWaves::parameters[layer];
    editor.choice(names[1]).attach(ids[1]);
    for (const int column : { 2, 3, 4, 5 })
        editor.fader(names[column]).attach(ids[column]);
}

void SoundPage::paint(juce::Graphics& g)
{
    const char* const guideText = showsEffects() ? "MICROPHONE EFFECTS" : "SOURCE & OBSTACLES";
    write(g, showsGuide ? guideText : "DEMONSTRATIONS & CHORDS", caption, tracked(10.5f), palette::soft);
}

// ---- Refresh

void SoundPage::refresh()
{
    editor.button("soundPlayKeys").setButtonText(editor.isOn("soundPlayKeys") ? "Play keys" : "Transpose mix");
    // Only the last shape in the list makes use of the duty fader. The control keeps the first
    // layer's name but shows the shape of the layer being edited.
    const bool isPulse = editor.chosen("soundAShape") == (int) std::size(soundWaves::names) - 1;
    editor.fader("soundADuty").enable(isPulse);
    editor.button("sendPulse").setEnabled(editor.isOn("run"));
}

void SoundPage::refreshView()
{
    // The parameter can also change without a click here, for instance from the host or when a
    // replay begins. The new layout updates showsGuide before it is used below.
    if (guideIsOn() != showsGuide)
        editor.relayout();
    const soundWaves::Settings settings = currentSettings();
    // The time is taken before the views part ways, so that the clock also runs on under the
    // oscilloscope. Otherwise the first tick of the tube would count all the time spent there.
    const double seconds = secondsSinceLastTick();
    if (!showsGuide)
    {
        scope.update(settings, editor.processor.storedValue("soundWindow"));
        return showChord(settings);
    }
    const Snapshot& snapshot = editor.snapshot();
    const bool running = editor.isReplaying() ? snapshot.running : editor.isOn("run");
    const int effect = editor.isReplaying() ? snapshot.guideEffectType : editor.chosen("guideFxType");
    // After a long pause the picture goes on where it was.
    tube.update(settings, running ? std::min(seconds, 0.05) : 0.0);
    if (showsEffects())
        effectScope.update(settings, snapshot.guideScope, effect, seconds);
}

// The parameters as they are now, with the keys and the pulse as the sound has them.
soundWaves::Settings SoundPage::currentSettings() const
{
    if (editor.isReplaying())
        return editor.snapshot().soundSettings;
    soundWaves::Settings settings = editor.processor.liveSoundSettings();
    const soundWaves::Settings& sounding = editor.snapshot().soundSettings;
    // The pulse number comes from the sound, so the tube starts its picture when the pulse has
    // really been sent and not at the click.
    settings.pulseNumber = sounding.pulseNumber;
    // A snapshot of another lab says nothing about the keys held here, so its keys are left out.
    if (editor.snapshot().lab == Lab::sound)
    {
        settings.currentKey = sounding.currentKey;
        settings.heldKeys = sounding.heldKeys;
        settings.heldLevels = sounding.heldLevels;
    }
    return settings;
}

double SoundPage::secondsSinceLastTick()
{
    const double now = juce::Time::getMillisecondCounterHiRes();
    // The first call has nothing to compare with and returns 0. Later ones turn milliseconds into
    // seconds: 20 ms give 0.02.
    const double passed = lastTick > 0.0 ? now - lastTick : 0.0;
    lastTick = now;
    return 0.001 * passed;
}

void SoundPage::resetView()
{
    editor.choice("chordType").show(-1);
    effectScope.reset();
}
} // namespace

// The class is local to this file, so other files can make the page only through this function.
std::unique_ptr<Page> makeSoundPage(Editor& editor) { return std::make_unique<SoundPage>(editor); }
} // namespace kelmo
