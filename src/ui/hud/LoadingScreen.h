#pragma once

#include <string>
#include <vector>

#include "ui/ViewModelBehavior.h"

namespace Verantis::Core {

struct ShowLoadingScreenMessage;

// Covers the game from its start until the park stands, during a restart, and on the way to a friend's park. See
// LoadingScreenMessages.h.
class LoadingScreen : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override;
    void OnFrame(float gameSeconds) override;

protected:
    void OnAwake() override;
    void Init() override;

private:
    void OnShow(const ShowLoadingScreenMessage& message);
    void OnHide();
    void SetUserKnown(bool known);
    void ShowLine();
    void ShowUserLine();
    Task CycleDots();
    const char* LastTime() const;

    Ref<Label> label;
    Ref<Label> dots;
    Ref<Label> version;
    Ref<Label> userId;
    Ref<ProgressBar> progressBar;
    std::string messageOverride;  // A key.
    std::string userNameOverride;
    bool userKnown = false;
    bool isStart = true;  // Otherwise on the way between parks.
    bool showProgress = true;
    float shownFor = 0;  // Seconds, without those of questions.
};

// Tips in a random order, each once before any comes again. Hidden until the texts are there.
class Speechbubble : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override;

protected:
    void Init() override;

private:
    Task Rotate();
    std::string TakeTip();

    Ref<Label> text;
    Ref<SceneObject> bubble;
    std::vector<std::string> allTips;
};

// The closed eyes of a character, shown for a moment now and then.
class EyeBlink : public ViewModelBehavior {
protected:
    void Init() override;

private:
    Task Blink();
};

}  // namespace Verantis::Core
