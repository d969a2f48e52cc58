/*
 * Sends HTTP calls through libcurl's multi interface, driven by whoever calls Poll. Send queues a
 * Transfer and returns a request at once; the callbacks then gather the answer inside the
 * Transfer, so a request never shows half a body. Poll moves the data on, marks what has ended,
 * hands finished answers to their requests and drops the transfers. Wait moves data too but
 * delivers nothing, so a Poll must follow. The caller has to keep the request: once it is let go
 * or cancelled, the next Poll ends its transfer.
 */
#include "engine/device/Http.h"

#include <curl/curl.h>

#include <algorithm>
#include <cctype>
#include <charconv>
#include <chrono>
#include <cmath>
#include <cstring>
#include <list>
#include <stdexcept>
#include <thread>

#include "engine/data/Random.h"
#include "engine/data/Text.h"

namespace Engine {

namespace {

constexpr std::string_view ReservedInUrls = ";/?:@&=+$,#[]!'()*";
constexpr long MaxRedirects = 10;

// Works byte by byte, so a UTF-8 "ä" (C3 A4) becomes "%C3%A4".
std::string Escape(std::string_view text, std::string_view kept) {
    static constexpr char Digits[] = "0123456789ABCDEF";
    std::string escaped;
    for (const unsigned char character : text) {
        const bool plain = character < 128 && (std::isalnum(character) || strchr("-_.~", character));
        // The zero byte needs its own test, because strchr also finds the end of its string; it
        // becomes "%00".
        if (character && (plain || kept.find(static_cast<char>(character)) != kept.npos)) {
            escaped += static_cast<char>(character);
        } else {
            escaped += {'%', Digits[character >> 4], Digits[character & 15]};
        }
    }
    return escaped;
}

// A line feed inside a header would start another one.
bool Sendable(const HttpCall& call) {
    return std::ranges::none_of(call.Headers, [](const auto& header) {
        // The length is given because the zero byte would otherwise end the set of characters.
        return (header.first + header.second).find_first_of(std::string_view("\r\n\0", 3)) != std::string::npos;
    });
}

bool IsLoopback(const std::string& url) {
    const size_t begin = url.find("://") + 3;
    const std::string host = url.substr(begin, url.find_first_of(":/?", begin) - begin);
    return host == "localhost" || host.starts_with("127.");
}

}  // namespace

std::string EscapeUrl(std::string_view text) { return Escape(text, ""); }

// Keeps what divides an address into parts, but not "%": "/a b?c=5%" becomes "/a%20b?c=5%25".
std::string EscapeAddress(std::string_view text) { return Escape(text, ReservedInUrls); }

// Undoes EscapeUrl and also reads "+" as a space: "a+b%21" gives "a b!". An incomplete or wrong
// escape such as "%4" or "%zz" stays as it is.
std::string UnescapeUrl(std::string_view text) {
    std::string plain;
    for (size_t i = 0; i < text.size(); ++i) {
        unsigned value = 0;
        const char* digits = text.data() + i + 1;
        // Both digits must be used up: for "%4g" the parser stops after one, and the text stays.
        if (text[i] == '%' && i + 2 < text.size() && std::from_chars(digits, digits + 2, value, 16).ptr == digits + 2) {
            plain += static_cast<char>(value);
            i += 2;
        } else {
            plain += text[i] == '+' ? ' ' : text[i];
        }
    }
    return plain;
}

std::string BuildQuery(const TextPairs& fields) {
    std::string query;
    for (const auto& [name, value] : fields) {
        query += (query.empty() ? "" : "&") + EscapeUrl(name) + "=" + EscapeUrl(value);
    }
    return query;
}

// Doubles from 1 second at no failure to 2 and 4, then stays at 5. The random factor keeps clients
// that failed together from returning together; it makes the longest pause about 6 seconds.
SimpleWait PauseAfter(int failures) {
    constexpr float Longest = 5;
    const float usual = std::min(std::ldexp(1.0F, failures), Longest);
    return RealSeconds(usual * GameRandom().Between(0.8F, 1.2F));
}

// Only marks the request; the connection itself is closed by the next Poll, which finds it no
// longer wanted.
void HttpRequest::Cancel() {
    if (done) return;
    answer.NetworkError = "cancelled";
    done = true;
}

std::string HttpRequest::Error() const {
    if (IsNetworkError()) return answer.NetworkError;
    return IsHttpError() ? "the server answered with status " + std::to_string(answer.Status) : "";
}

std::string HttpRequest::Text() const { return WithoutMark(answer.Body); }

// A missing header and an empty one both give "". Of repeated ones this is the first.
std::string HttpRequest::Header(std::string_view name) const {
    const std::vector<std::string> values = AllHeaders(name);
    return values.empty() ? "" : values.front();
}

std::vector<std::string> HttpRequest::AllHeaders(std::string_view name) const {
    std::vector<std::string> values;
    for (const auto& [header, value] : answer.Headers) {
        if (EqualIgnoringCase(header, name)) values.push_back(value);
    }
    return values;
}

// The connection's side of a request. It only knows the request weakly: nobody waits for a request that was let go.
struct HttpRequest::Transfer {
    // Has to stay in place while the transfer runs: libcurl doesn't copy the body, it reads from
    // here.
    HttpCall call;
    std::weak_ptr<HttpRequest> request;
    std::unique_ptr<HttpAnswer> answer = std::make_unique<HttpAnswer>();
    CURL* curl = nullptr;
    curl_slist* headers = nullptr;
    bool finished = false;

    Transfer(HttpCall call, const std::shared_ptr<HttpRequest>& request) : call(std::move(call)), request(request) {}
    Transfer(const Transfer&) = delete;
    Transfer& operator=(const Transfer&) = delete;
    ~Transfer() {
        curl_easy_cleanup(curl);
        curl_slist_free_all(headers);
    }

    bool Wanted() const {
        const auto held = request.lock();
        return held && !held->done;
    }

    // Gives libcurl the address of this object, so a Transfer must not move afterwards.
    void Prepare() {
        curl = curl_easy_init();
        if (!curl) throw std::runtime_error("no HTTP transfer could be prepared");
        SetAddress();
        SetBody();
        SetHeaders();
        SetLimits();
        curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, OnBody);
        curl_easy_setopt(curl, CURLOPT_WRITEDATA, this);
        curl_easy_setopt(curl, CURLOPT_HEADERFUNCTION, OnHeader);
        curl_easy_setopt(curl, CURLOPT_HEADERDATA, this);
        curl_easy_setopt(curl, CURLOPT_PRIVATE, this);
    }

    void SetAddress() {
        // What no address may carry is escaped here; escapes that are there already stay.
        curl_easy_setopt(curl, CURLOPT_URL, Escape(call.Url, std::string(ReservedInUrls) + "%").c_str());
        // Redirects are held to the same two protocols, so a server can't lead the client to a
        // local file, for example.
        curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
        curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
        curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, 1L);
        curl_easy_setopt(curl, CURLOPT_MAXREDIRS, MaxRedirects);
        // A proxy would take the loopback address for its own machine.
        if (IsLoopback(call.Url)) curl_easy_setopt(curl, CURLOPT_NOPROXY, "*");
    }

    void SetBody() {
        if (call.Method == "POST") {
            // With the size given, the body may contain zero bytes; libcurl would otherwise
            // measure it as a C string.
            curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(call.Body.size()));
            curl_easy_setopt(curl, CURLOPT_POSTFIELDS, call.Body.data());
        } else if (call.Method == "HEAD") {
            curl_easy_setopt(curl, CURLOPT_NOBODY, 1L);
        } else if (call.Method != "GET") {
            curl_easy_setopt(curl, CURLOPT_CUSTOMREQUEST, call.Method.c_str());
        }
    }

    void SetHeaders() {
        headers = curl_slist_append(headers, "Expect:");  // Send the body at once instead of asking first.
        for (const auto& [name, value] : call.Headers) {
            // With a colon and no value, the library would leave the header out.
            std::string line = name;
            // A semicolon in place of the colon is libcurl's notation for a header that is sent
            // empty.
            line.append(value.empty() ? ";" : ": ").append(value);
            headers = curl_slist_append(headers, line.c_str());
        }
        // The list isn't copied either; it is freed in the destructor, after the handle.
        curl_easy_setopt(curl, CURLOPT_HTTPHEADER, headers);
    }

    void SetLimits() {
        curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
        curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT_MS, static_cast<long>(call.ConnectSeconds * 1000));
        curl_easy_setopt(curl, CURLOPT_LOW_SPEED_LIMIT, 10L);
        constexpr long Measured = 5;  // The library knows the speed of the last seconds only.
        // A StallSeconds of 30 gives 25 here, to which the measured seconds add up again. Short
        // ones end at 1, as 0 would switch the check off.
        curl_easy_setopt(curl, CURLOPT_LOW_SPEED_TIME, std::max(1L, static_cast<long>(call.StallSeconds) - Measured));
        curl_easy_setopt(curl, CURLOPT_MAXFILESIZE_LARGE, static_cast<curl_off_t>(call.MaxAnswerSize));
    }

    static size_t OnBody(const char* data, size_t, size_t size, void* user) {
        auto& transfer = *static_cast<Transfer*>(user);
        std::string& body = transfer.answer->Body;
        // Counts what really arrives, for a server need not announce the size beforehand.
        if (body.size() + size > transfer.call.MaxAnswerSize) {
            transfer.answer->NetworkError = "the answer is larger than allowed";
            return CURL_WRITEFUNC_ERROR;
        }
        body.append(data, size);
        return size;
    }

    static size_t OnHeader(const char* data, size_t, size_t size, void* user) {
        HttpAnswer& answer = *static_cast<Transfer*>(user)->answer;
        const std::string_view line(data, size);
        const size_t colon = line.find(':');
        if (line.starts_with("HTTP/")) {
            answer.Headers.clear();  // After a redirect, only the last answer counts.
        } else if (colon != line.npos) {
            answer.Headers.emplace_back(Trim(line.substr(0, colon)), Trim(line.substr(colon + 1)));
        }
        return size;
    }

    bool WasSent() const {
        long size = 0;
        return curl && curl_easy_getinfo(curl, CURLINFO_REQUEST_SIZE, &size) == CURLE_OK && size > 0;
    }

    void ReportProgress() {
        const auto held = request.lock();
        if (!held) return;
        // Written while the transfer still runs, so that a request cancelled later can tell
        // whether anything went out.
        held->answer.WasSent = WasSent();
        curl_off_t expected = 0;
        if (!curl || curl_easy_getinfo(curl, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &expected) != CURLE_OK) return;
        // Without an announced length, the progress stays where it was.
        if (expected > 0) held->progress = static_cast<float>(answer->Body.size()) / static_cast<float>(expected);
    }

    void Finish(CURLcode result) {
        long status = 0;
        curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
        answer->WasSent = WasSent();
        answer->Status = static_cast<int>(status);
        // A message from OnBody is kept: it says more than libcurl's general write error.
        if (result != CURLE_OK && answer->NetworkError.empty()) answer->NetworkError = curl_easy_strerror(result);
        finished = true;
    }

    void Fail(const std::string& why) {
        answer->NetworkError = why;
        finished = true;
    }

    void Deliver() {
        const auto held = request.lock();
        // A cancelled request is done already and keeps its own error, even if the answer came in
        // the meantime.
        if (!held || held->done) return;
        held->answer = std::move(*answer);
        held->done = true;
    }
};

struct HttpClient::Connections {
    CURLM* curl = nullptr;
    // A list, because its elements keep their addresses while others come and go; libcurl holds
    // pointers to them.
    std::list<HttpRequest::Transfer> transfers;

    Connections() {
        // Runs once in the process, however many clients there are; each of them checks the
        // result.
        static const CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);
        curl = curl_multi_init();
        if (ready != CURLE_OK || !curl) throw std::runtime_error("the HTTP client cannot start");
    }
    Connections(const Connections&) = delete;
    Connections& operator=(const Connections&) = delete;
    ~Connections() {
        for (const HttpRequest::Transfer& transfer : transfers) Release(transfer);
        // Cleared by hand, as the members would otherwise go only after the multi handle that they
        // belonged to.
        transfers.clear();
        curl_multi_cleanup(curl);
    }

    void Release(const HttpRequest::Transfer& transfer) const {
        if (transfer.curl) curl_multi_remove_handle(curl, transfer.curl);
    }

    void Start(HttpRequest::Transfer& transfer) const {
        // Such a call never gets a curl handle. It counts as finished, and the next Poll delivers
        // the error.
        if (!Sendable(transfer.call)) return transfer.Fail("a header contains a line feed");
        transfer.Prepare();
        curl_multi_add_handle(curl, transfer.curl);
    }

    void CollectFinished() const {
        int left = 0;
        while (const CURLMsg* message = curl_multi_info_read(curl, &left)) {
            if (message->msg != CURLMSG_DONE) continue;
            HttpRequest::Transfer* transfer = nullptr;
            // Finds the way back from the handle to its Transfer, which Prepare has stored there.
            curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
            transfer->Finish(message->data.result);
        }
    }
};

HttpClient::HttpClient() : connections(std::make_unique<Connections>()) {}
HttpClient::~HttpClient() = default;

std::shared_ptr<HttpRequest> HttpClient::Send(HttpCall call) {
    auto request = std::make_shared<HttpRequest>();
    HttpRequest::Transfer& transfer = connections->transfers.emplace_back(std::move(call), request);
    // A scripted answer also waits for the next Poll, so callers see the same order of events as
    // with a server. Null from Answerer lets the call go out.
    if (std::unique_ptr<HttpAnswer> scripted = Answerer ? Answerer(transfer.call) : nullptr) {
        transfer.answer = std::move(scripted);
        transfer.finished = true;
    } else {
        connections->Start(transfer);
    }
    return request;
}

std::shared_ptr<HttpRequest> HttpClient::SendForm(const std::string& url, const TextPairs& fields) {
    return Send({.Url = url,
                 .Method = "POST",
                 .Headers = {{"Content-Type", "application/x-www-form-urlencoded"}},
                 .Body = BuildQuery(fields)});
}

int HttpClient::MoveOn(double seconds) {
    int running = 0;
    curl_multi_poll(connections->curl, nullptr, 0, static_cast<int>(seconds * 1000), nullptr);
    curl_multi_perform(connections->curl, &running);
    return running;
}

// Takes the whole time even if all transfers end sooner.
void HttpClient::Wait(double seconds) {
    using namespace std::chrono;
    const auto end = steady_clock::now() + duration_cast<steady_clock::duration>(duration<double>(seconds));
    for (int running = 1; running > 0;) {
        const duration<double> left = end - steady_clock::now();
        // Less than a millisecond would be cut to 0, and the loop would spin without waiting.
        if (left < milliseconds(1)) break;
        running = MoveOn(left.count());
    }
    std::this_thread::sleep_until(end);
}

// Waits until the POSTs have left the list, which means until they are answered, have failed or
// are no longer wanted, but not much longer than the given time. Other methods don't hold it up.
void HttpClient::FinishSending(double seconds) {
    using namespace std::chrono;
    const auto end = steady_clock::now() + duration_cast<steady_clock::duration>(duration<double>(seconds));
    const auto isSending = [](const HttpRequest::Transfer& transfer) { return transfer.call.Method == "POST"; };
    while (std::ranges::any_of(connections->transfers, isSending) && steady_clock::now() < end) {
        // Short slices of 20 milliseconds, so that the time limit and cancelled requests are
        // noticed soon.
        curl_multi_poll(connections->curl, nullptr, 0, 20, nullptr);
        Poll();
    }
}

void HttpClient::Poll() {
    int running = 0;
    curl_multi_perform(connections->curl, &running);
    // Must come before the removal: libcurl forgets the message of a handle that is taken out.
    connections->CollectFinished();
    connections->transfers.remove_if([this](HttpRequest::Transfer& transfer) {
        if (transfer.Wanted() && !transfer.finished) {
            transfer.ReportProgress();
            return false;
        }
        const HttpAnswer& answer = *transfer.answer;
        // Read before Deliver, which moves the answer away. Redirects are followed, so a status
        // below 400 counts as an arrival, also when the request was let go meanwhile.
        if (transfer.finished && answer.NetworkError.empty() && answer.Status < 400) ++arrivals;
        transfer.Deliver();
        // The handle leaves the multi handle first; returning true then destroys the Transfer and
        // cleans it up.
        connections->Release(transfer);
        return true;
    });
}

}  // namespace Engine
