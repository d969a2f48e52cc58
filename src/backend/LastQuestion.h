#pragma once

namespace Verantis::Core {

// For a list of which the player sees one answer at a time, such as what they search for: an answer that comes after
// another question was asked doesn't count, whatever it is about.
//
//     service->getOffers.Call(this, lastQuestion.Only([this](const auto& offers) { Show(offers); }), {}, filter);
class LastQuestion {
public:
    template <class Receiver>
    auto Only(Receiver receiver) {
        return [this, receiver, question = ++last](const auto& answer) {
            if (question == last) receiver(answer);
        };
    }
    void Drop() { ++last; }  // No answer counts until the next question.

private:
    int last = 0;
};

}  // namespace Verantis::Core
