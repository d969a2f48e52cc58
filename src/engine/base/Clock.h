#pragma once

namespace Engine {

// All times of the client. They move only when a frame begins, so tests can step a minute in a millisecond.
class Clock {
public:
    double GameTime() const { return gameTime; }   // Seconds; stands still while the time scale is 0.
    double RealTime() const { return realTime; }   // Seconds since start, runs on while paused.
    float FrameTime() const { return frameTime; }  // Of game time, since the last frame.
    float RealFrameTime() const { return realFrameTime; }
    long FrameNumber() const { return frameNumber; }

    float TimeScale() const { return timeScale; }
    void SetTimeScale(float scale) { timeScale = scale; }

    void BeginFrame(double realSeconds) {
        realFrameTime = static_cast<float>(realSeconds);
        frameTime = realFrameTime * timeScale;
        realTime += realSeconds;
        gameTime += realSeconds * timeScale;
        ++frameNumber;
    }

    void Miss(double realSeconds) { realTime += realSeconds; }  // The game stood still.

private:
    double gameTime = 0;
    double realTime = 0;
    float frameTime = 0;
    float realFrameTime = 0;
    float timeScale = 1;
    long frameNumber = 0;
};

}  // namespace Engine
