// The commands of a kind of entry and its answers to messages. They stand in the kind's own table, or in the file of
// the feature that gives them to it:
//
//     const auto g_booking = Extend<CBuchung>().command(Cmd::BookingAsTemplate, MakeTemplate);
#pragma once

#include <tuple>
#include <typeinfo>

#include "tree/CTreeEntry.h"
#include "util/Registry.h"

struct EntryCommand {
    std::function<void(CTreeEntry&)> Run;
    std::function<bool(const CTreeEntry&)> IsEnabled;  // empty: always
};

// Which way a message travels through the tree.
enum class MessageWay { Down, Up };

struct Behaviour {
    // Exists before the table of that kind does, whichever file asks for it first.
    static Behaviour& Of(const std::type_info& entryClass);

    Registry<int, EntryCommand> Commands;
    void AddAnswer(MessageWay way, int kind, SpiderHandler handler, const std::type_info& message,
                   const std::source_location& where);
    const SpiderHandler* FindAnswer(MessageWay way, int kind) const {
        auto& handlers = m_answers[static_cast<size_t>(way)];
        return kind < static_cast<int>(handlers.size()) && handlers[kind] ? &handlers[kind] : nullptr;
    }

private:
    std::vector<SpiderHandler> m_answers[3];  // by way and kind of message
};

namespace detail {
// The type of the last argument of a lambda, function or member function.
template <class F>
struct LastArgument : LastArgument<decltype(&F::operator())> {};
template <class R, class... A>
struct LastArgument<R (*)(A...)> {
    using type = std::remove_cvref_t<std::tuple_element_t<sizeof...(A) - 1, std::tuple<A...>>>;
};
template <class R, class C, class... A>
struct LastArgument<R (C::*)(A...)> : LastArgument<R (*)(A...)> {};
template <class R, class C, class... A>
struct LastArgument<R (C::*)(A...) const> : LastArgument<R (*)(A...)> {};
}  // namespace detail

// A derived kind has the commands and answers of its base, except where it has its own.
template <class T, class Self>
class BehaviourBuilder {
    using Where = std::source_location;

public:
    // A command beside those that every entry has (copy, delete, paste, "New …", "insert child").
    template <class F, class E = std::nullptr_t>
    Self& command(int id, F run, E enabled = nullptr, Where where = Where::current()) {
        EntryCommand command{[run](CTreeEntry& entry) { std::invoke(run, static_cast<T&>(entry)); }, {}};
        if constexpr (!std::is_null_pointer_v<E>)
            command.IsEnabled = [enabled](const CTreeEntry& entry) {
                return std::invoke(enabled, static_cast<const T&>(entry));
            };
        Behaviour::Of(typeid(T)).Commands.Add(id, std::move(command), "Command " + std::to_string(id), where);
        return static_cast<Self&>(*this);
    }

    // An answer: a callable that takes the entry and the message, or a member that takes the message; the message's
    // type decides which it answers. Going down, false keeps the message out of the children; going up, true ends the
    // climb. Without a result, the message goes on.
    template <class F>
    Self& onSpider(F handler, Where where = Where::current()) {
        return answer<MessageWay::Down>(handler, where);
    }
    template <class F>
    Self& onToTop(F handler, Where where = Where::current()) {
        return answer<MessageWay::Up>(handler, where);
    }

private:
    template <MessageWay When, class F>
    Self& answer(F handler, const Where& where) {
        using Message = typename detail::LastArgument<F>::type;
        static_assert(std::is_base_of_v<std::conditional_t<When == MessageWay::Up, CToTop, CSpider>, Message>,
                      "this message never travels that way");
        auto call = [handler](CTreeEntry& entry, void* message) {
            T& object = static_cast<T&>(entry);
            Message& m = *static_cast<Message*>(message);
            if constexpr (std::is_void_v<std::invoke_result_t<F, T&, Message&>>)
                return std::invoke(handler, object, m), When != MessageWay::Up;
            else
                return static_cast<bool>(std::invoke(handler, object, m));
        };
        Behaviour::Of(typeid(T)).AddAnswer(When, MessageKind<Message>(), call, typeid(Message), where);
        return static_cast<Self&>(*this);
    }
};

template <class T>
class [[maybe_unused]] Extend : public BehaviourBuilder<T, Extend<T>> {
    static_assert(
        std::is_base_of_v<CTreeEntry, T> && requires { T::Type; }, "only a kind with a table is ever asked");
};
