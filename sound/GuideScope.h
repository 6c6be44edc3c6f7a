// The effect scope: how the sound of the tube looks before and after the effect.
#pragma once

#include <array>
#include <cstdint>

namespace kelmo::guideEffects
{
enum class Type : std::int32_t;

// The scope's time windows in milliseconds: five of "guideFxWindow", then seven of "guideFxTimebase".
inline constexpr float windows[] = { 10, 40, 160, 640, 2000, 1, 2, 5, 20, 80, 320, 1000 };

// What the editor draws: each point sums up a short stretch of the sound before and after the effect.
struct Scope
{
    struct Point
    {
        float inputLow = 0.0f, inputHigh = 0.0f;
        float outputLow = 0.0f, outputHigh = 0.0f;
        float differenceLow = 0.0f, differenceHigh = 0.0f;    // output less input
        float input = 0.0f, output = 0.0f;                    // the first sample of the stretch
    };
    std::array<Point, 1024> points {};
    std::int32_t writeIndex = 0;        // the oldest point once all are filled
    std::int32_t pointCount = 1024;
    float window = 40.0f;               // milliseconds
    bool complete = false;              // a single sweep has filled its points and stands still
};

struct ScopeCapture
{
    Scope scope;
    float requestedWindow = 40.0f;      // milliseconds
    Type type {};                       // the effect that is shown

    void restart(double sampleRate, bool singleSweep) noexcept;
    bool isSingleSweep() const noexcept { return scope.complete || remaining > 0; }
    bool add(float input, float output) noexcept;    // true when the editor should see the scope

private:
    void closePoint() noexcept;

    Scope::Point point;
    bool pointOpen = false;
    double pointPhase = 0.0;            // samples
    double samplesPerPoint = 1.0;
    std::int32_t remaining = 0;         // points of a single sweep that are still to come, 0 without one
    std::int32_t refresh = 0;           // samples since the editor was last called
    std::int32_t refreshLength = 1600;
};
} // namespace kelmo::guideEffects
