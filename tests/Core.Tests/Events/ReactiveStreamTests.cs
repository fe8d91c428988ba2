using R3;

namespace Kesh.Core.Events;

public class ReactiveStreamTests
{
    private readonly ReactiveStream<int> _stream = new(7);
    private readonly List<string> _heard = [];

    [Fact]
    public void EveryAssignmentReachesEveryObserverInOrder()
    {
        Listen("a");
        Listen("b");
        Assert.Empty(_heard);

        _stream.Value = 7;
        _stream.Value = 7;

        Assert.Equal(["a7", "b7", "a7", "b7"], _heard);
    }

    [Fact]
    public void SubscriptionsMayChangeDuringADelivery()
    {
        IDisposable? second = null, third = null, fourth = null;
        Listen("first", () =>
        {
            third!.Dispose();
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
    public void WhoIsDisposedDuringADeliveryIsNotCalledAgain()
    {
        // The handler ends its own subscription first: the walk goes on from a node that is no longer in the list.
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
    public void ANestedAssignmentIsServedFirst()
    {
        Listen("a", () =>
        {
            if (_stream.Value == 1)
            {
                _stream.Value = 2;
            }
        });
        Listen("b");

        _stream.Value = 1;

        Assert.Equal(["a1", "a2", "b2", "b1"], _heard);
    }

    [Fact]
    public void AHandlersErrorReachesTheAssignerAndEndsTheDelivery()
    {
        _stream.Subscribe(_ => throw new InvalidOperationException("broken"));
        Listen("later");

        Assert.Throws<InvalidOperationException>(() => _stream.Value = 1);
        Assert.Empty(_heard);
    }

    [Fact]
    public void DisposingCompletesEachObserverOnce()
    {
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
    public void AnEmptiedListTakesNewObservers()
    {
        var only = Listen("only");
        only.Dispose();
        only.Dispose();
        Listen("next");

        _stream.Value = 1;

        Assert.Equal(["next1"], _heard);
    }

    private IDisposable Listen(string name, Action? then = null) => _stream.Subscribe(value =>
    {
        _heard.Add(name + value);
        then?.Invoke();
    });
}
