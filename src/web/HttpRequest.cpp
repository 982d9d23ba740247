#include "web/HttpRequest.h"

#include <algorithm>
#include <charconv>
#include <cstring>
#include <utility>

#include "web/CBlockingSocket.h"

using std::string_view;

namespace {

constexpr int MaxHeaderLines = 100;
constexpr char ContentLength[] = "Content-Length", ContentType[] = "Content-Type";

// Takes what stands in front of the separator out of the text, and the separator too.
string_view TakeUpTo(string_view& text, char separator) {
    const string_view taken = text.substr(0, text.find(separator));
    text.remove_prefix(std::min(taken.size() + 1, text.size()));
    return taken;
}

CString FindHeader(const HttpFields& headers, string_view name) {
    const auto found = std::ranges::find_if(headers, [&](auto& header) { return header.first.EqualsNoCase(name); });
    return found == headers.end() ? CString() : found->second;
}

// Of a header such as: form-data; name="a;b"
std::optional<CString> FindParameter(string_view header, string_view name) {
    bool quoted = false;
    for (size_t start = 0, at = 0; at <= header.size(); ++at) {
        if (at < header.size() && header[at] == '"') quoted = !quoted;
        if (at < header.size() && (quoted || header[at] != ';')) continue;
        CString key, value;
        if (SplitPair(header.substr(start, at - start), '=', key, value) && key.Trim().EqualsNoCase(name))
            return value.Trim().starts_with('"') ? value.Mid(1, value.GetLength() - 2) : value;
        start = at + 1;
    }
    return {};
}

CString Decode(string_view text) {
    CString plain = text, decoded;
    std::ranges::replace(plain, '+', ' ');
    for (size_t i = 0; i < plain.size(); ++i) {
        if (plain[i] != '%') {
            decoded += plain[i];
            continue;
        }
        CString digits = plain.substr(i + 1, 2);
        digits.Remove(' ');
        unsigned char byte = 0;
        std::from_chars(digits.data(), digits.data() + digits.size(), byte, 16);
        decoded += static_cast<char>(byte);
        i += 2;
    }
    return decoded;
}

// Where the next delimiter begins: at the start of a line, and not as the beginning of a longer word.
size_t FindBoundary(string_view data, size_t from, string_view delimiter) {
    while (auto match = memmem(data.data() + from, data.size() - from, delimiter.data(), delimiter.size())) {
        const size_t at = static_cast<const char*>(match) - data.data();
        from = at + delimiter.size();
        const string_view rest = data.substr(from);
        const bool ends = rest.empty() || rest.starts_with("--") || rest.substr(0, 1).find_first_of(" \t\r\n") == 0;
        if (ends && (at == 0 || data[at - 1] == '\n')) return at;
    }
    return string_view::npos;
}

CString ReadPartLine(string_view& part) {
    CString line = TakeUpTo(part, '\n');
    line.Remove('\r');
    return line;
}

}  // namespace

bool SplitRequestLine(const CString& line, CString& method, CString& url) {
    if (std::ranges::count(line, ' ') < 2) return false;
    string_view rest = line;
    method = CString(TakeUpTo(rest, ' '));
    url = CString(TakeUpTo(rest, ' '));
    return true;
}

bool SplitPair(const CString& text, char separator, CString& left, CString& right) {
    const int at = text.Find(separator);
    if (at <= 0) return false;
    left = text.Left(at), right = text.Mid(at + 1);
    return true;
}

HttpFields ReadHeaders(CHttpBlockingSocket& socket) {
    HttpFields headers;
    for (int count = 1;; ++count) {
        const CString line = socket.ReadHeaderLine();
        if (line == "\r\n") return headers;
        if (count > MaxHeaderLines) throw HttpRefusal::BadRequest;
        CString name, value;
        if (!SplitPair(line, ':', name, value)) continue;
        name.TrimRight(" ");
        // Of several such headers the last one counts, however its name is spelled.
        if (name.EqualsNoCase(ContentLength) || name.EqualsNoCase(ContentType))
            std::erase_if(headers, [&](auto& header) { return header.first.EqualsNoCase(name); });
        headers[name] = value.TrimLeft(" \t").TrimRight("\r\n");
    }
}

CString ReadBody(CHttpBlockingSocket& socket, const HttpFields& headers, size_t limit) {
    const long long length = std::strtoll(FindHeader(headers, ContentLength).c_str(), nullptr, 10);
    if (length < 0) throw HttpRefusal::BadRequest;
    if (std::cmp_greater(length, limit)) throw HttpRefusal::TooLarge;
    return socket.ReceiveAll(length);
}

HttpFields ParseParameters(string_view text) {
    HttpFields parameters;
    for (text = TakeUpTo(text, '\0'); !text.empty();)
        if (CString name, value; SplitPair(TakeUpTo(text, '&'), '=', name, value))
            SetClientField(parameters, name, Decode(value));
    return parameters;
}

void SetClientField(HttpFields& fields, const CString& name, string_view value) {
    if (name != UploadPathField) fields[name] = CString(TakeUpTo(value, '\0'));
}

CString GetBoundary(const HttpFields& headers) {
    return FindParameter(FindHeader(headers, ContentType), "boundary").value_or("");
}

std::vector<FormPart> SplitMultipart(string_view body, const CString& boundary) {
    const CString delimiter = "--" + boundary;
    std::vector<FormPart> parts;
    // A field without a name has that of the field before, and so replaces its value. It gets no copy of the name: a
    // long name and many empty parts would fill the memory.
    std::optional<CString> newName = "";
    size_t lastField = 0;
    for (size_t at = FindBoundary(body, 0, delimiter); at != string_view::npos;) {
        const size_t start = at + delimiter.size();
        if (body.substr(start).starts_with("--")) break;
        if ((at = FindBoundary(body, start, delimiter)) == string_view::npos) break;
        string_view content = body.substr(start, at - start);
        // The line break in front of a delimiter belongs to it.
        content.remove_suffix(content.ends_with("\r\n") ? 2 : 1);
        ReadPartLine(content);
        CString filename;
        for (CString line; !(line = ReadPartLine(content)).empty();) {
            if (!line.starts_with("Content-Disposition")) continue;
            if (auto given = FindParameter(line, "name")) newName = std::move(given);
            if (auto given = FindParameter(line, "filename")) filename = std::move(*given);
        }
        if (!filename.empty()) {
            parts.push_back({{}, filename, content});
        } else if (newName) {
            lastField = parts.size();
            parts.push_back({*std::exchange(newName, std::nullopt), {}, content});
        } else {
            parts[lastField].Content = content;
        }
    }
    return parts;
}
