/*
 * Describes how ReactiveStream delivers: an assignment calls the observers before it returns, in
 * the order in which they subscribed, even if the value is unchanged. A new observer does not
 * receive the current value. Listen subscribes an observer that records its name and the value,
 * and that may then run an action which changes subscriptions or assigns again during the
 * delivery.
 */
using R3;

namespace Kesh.Core.Events;

public class ReactiveStreamTests
{
    private readonly ReactiveStream<int> _stream = new(7);
    private readonly List<string> _heard = [];

    [Fact]
    public void Every_assignment_reaches_every_observer_in_order()
    {
        Listen("a");
        Listen("b");
        Assert.Empty(_heard);

        _stream.Value = 7;
        _stream.Value = 7;

        Assert.Equal(["a7", "b7", "a7", "b7"], _heard);
    }

    [Fact]
    public void Subscriptions_may_be_added_and_disposed_during_a_delivery()
    {
        IDisposable? second = null, third = null, fourth = null;
        Listen("first", () =>
        {
            third!.Dispose();
            // Subscribes on the first delivery only. The new observer joins the delivery that is
            // already running, at its end, so "new1" follows "last1".
            fourth ??= Listen("new");
        });
        second = Listen("second", () => second!.Dispose());
        third = Listen("third");
        Listen("last");

        _stream.Value = 1;
        _stream.Value = 2;

        Assert.Equal(["first1", "second1", "last1", "new1", "first2", "last2", "new2"], _heard);
    }

    [Fact]
    public void An_observer_that_is_disposed_during_a_delivery_is_not_called_again()
    {
        // The first observer disposes its own subscription and the next two. The last observer must still receive the
        // value.
        IDisposable? self = null, next = null, afterNext = null;
        self = Listen("self", () =>
        {
            self!.Dispose();
            next!.Dispose();
            afterNext!.Dispose();
        });
        next = Listen("next");
        afterNext = Listen("afterNext");
        Listen("last");

        _stream.Value = 1;

        Assert.Equal(["self1", "last1"], _heard);
    }

    [Fact]
    public void A_nested_assignment_is_delivered_first()
    {
        Listen("a", () =>
        {
            if (_stream.Value == 1)
            {
                // The inner assignment completes a whole delivery before the outer one goes on. So
                // "b" hears 2 first and then 1, although the stream already holds 2. The check for
                // 1 prevents endless nesting.
                _stream.Value = 2;
            }
        });
        Listen("b");

        _stream.Value = 1;

        Assert.Equal(["a1", "a2", "b2", "b1"], _heard);
    }

    [Fact]
    public void A_handlers_error_reaches_the_assigner_and_ends_the_delivery()
    {
        _stream.Subscribe(_ => throw new InvalidOperationException("broken"));
        Listen("later");

        Assert.Throws<InvalidOperationException>(() => _stream.Value = 1);
        Assert.Empty(_heard);
    }

    [Fact]
    public void Disposing_completes_each_observer_once()
    {
        // A "?" would show that a value was delivered. The second handler runs on completion,
        // which "late" receives as soon as it subscribes.
        void Observe(string name) => _stream.Subscribe(_ => _heard.Add("?"), _ => _heard.Add(name));
        Observe("a");
        Observe("b");

        _stream.Dispose();
        _stream.Dispose();
        Observe("late");
        _stream.Value = 3;

        Assert.Equal(["a", "b", "late"], _heard);
        Assert.Equal(3, _stream.Value);
    }

    [Fact]
    public void A_stream_whose_last_observer_has_left_accepts_new_ones()
    {
        var only = Listen("only");
        only.Dispose();
        // A second disposal must have no effect on observers that subscribe afterwards.
        only.Dispose();
        Listen("next");

        _stream.Value = 1;

        Assert.Equal(["next1"], _heard);
    }

    private IDisposable Listen(string name, Action? then = null) => _stream.Subscribe(value =>
    {
        // Recording comes before the action, so an observer's entry precedes whatever its action
        // causes.
        _heard.Add(name + value);
        then?.Invoke();
    });
}
