/*
 * Checks the static event bus Streams and the pump that empties its queues. UI and sound events
 * reach their subscribers inside Raise, while scene, server and network events wait until
 * ProcessQueue or a tick of StreamsController takes them out. Because the tests share the bus, the
 * queues are drained before and after each test, and subscriptions given to Keep end with it. Most
 * handlers write to _heard, which shows who was called and in which order.
 */
using System.Runtime.CompilerServices;
using Kesh.Testing;
using R3;

namespace Kesh.Core.Events;

public sealed class StreamsTests : IDisposable
{
    private readonly CompositeDisposable _subscriptions = [];
    private readonly List<string> _heard = [];
    private readonly SteppedClock _clock = new();

    public StreamsTests() => Drain();

    public void Dispose()
    {
        // Subscriptions end before the queues are drained, so leftover events are discarded and do
        // not reach this test's handlers, some of which would throw.
        _subscriptions.Dispose();
        Drain();
    }

    [Fact]
    public void Subscribers_with_and_without_a_payload_get_only_matching_events()
    {
        Keep(Streams.Subscribe(UiEvent.AppFocusChanged, () => _heard.Add("bare")));
        Keep(Streams.Subscribe<bool>(UiEvent.AppFocusChanged, focus => _heard.Add($"payload {focus}")));
        Keep(Streams.Subscribe<string>(UiEvent.ShowNotification, _ => _heard.Add("other event")));

        Streams.Raise(UiEvent.AppFocusChanged, true);
        Streams.Raise(UiEvent.AppFocusChanged);

        // The form of the subscription must match the form of the raise: the bare handler does not
        // hear the event that carries true, and the bool handler does not hear the one without a
        // payload.
        Assert.Equal(["payload True", "bare"], _heard);
    }

    [Fact]
    public void A_payload_can_only_be_read_as_the_type_it_was_raised_with()
    {
        Keep(Streams.Subscribe<object>(UiEvent.ShowNotification, _ => _heard.Add("object")));
        Keep(Streams.Subscribe<string>(UiEvent.ShowNotification, _ => _heard.Add("later")));

        // A string is an object, yet the subscriber for object fails, because here the type must
        // be exactly the one used in Raise. The exception reaches the raiser before the later
        // subscriber, whose type would match, gets its turn.
        Assert.Throws<InvalidCastException>(() => Streams.Raise(UiEvent.ShowNotification, "text"));
        Assert.Empty(_heard);
        Streams.Raise(UiEvent.DevCriticalError, 5);

        // The channel keeps the last event as its value, even though no handler here subscribed to
        // it.
        Assert.Equal("UiEvent.DevCriticalError", Streams.Ui.Value.ToString());
        Assert.Equal(5, Streams.Ui.Value.Get<int>());
    }

    [Fact]
    public void Subscribers_may_take_one_or_both_of_two_payloads()
    {
        Keep(Streams.Subscribe<string>(SoundEvent.PlayContainer, config => _heard.Add(config)));
        Keep(Streams.Subscribe<string, int>(SoundEvent.PlayContainer, (config, scope) => _heard.Add(config + scope)));
        // The filter sees only the second payload and passes only that on, so scope 1 is dropped
        // and scope 2 arrives.
        Keep(Streams.Where<string, int>(SoundEvent.PlayContainer, scope => scope > 1)
            .Subscribe(scope => _heard.Add($"scope {scope}")));

        Streams.Raise(SoundEvent.PlayContainer, "coin", 1);
        Streams.Raise(SoundEvent.PlayContainer, "win", 2);

        Assert.Equal(["coin", "coin1", "win", "win2", "scope 2"], _heard);
    }

    [Fact]
    public void A_filter_that_fails_ends_its_subscription_and_throws_to_the_raiser()
    {
        Keep(Streams.Where<int>(UiEvent.RerollQuest, id => id > 1).Subscribe(id => _heard.Add($"{id}")));
        Streams.Raise(UiEvent.RerollQuest, 1);
        Streams.Raise(UiEvent.RerollQuest, 2);
        Assert.Throws<InvalidCastException>(() => Streams.Raise(UiEvent.RerollQuest, "text"));

        Streams.Raise(UiEvent.RerollQuest, 3);

        // The later 3 would pass the filter, but the failed cast has already ended the
        // subscription.
        Assert.Equal(["2"], _heard);
    }

    [Fact]
    public void The_pump_serves_channels_in_a_fixed_order()
    {
        Keep(Streams.Subscribe(SceneEvent.BaseLoaded, () => _heard.Add("scene bare")));
        Keep(Streams.Subscribe<int>(SceneEvent.BattleLoaded, _ => _heard.Add("scene payload")));
        Keep(Streams.Subscribe<string>(ServerEvent.PlayerLeftRoom, user => _heard.Add("left " + user)));
        Keep(Streams.Subscribe(NetGlobalEvent.FightReady, () => _heard.Add("global bare")));
        Keep(Streams.Subscribe<int>(NetGlobalEvent.FightReady, id => _heard.Add($"global {id}")));

        // RaiseLocal puts the event into the queue without sending it to a room. A null payload
        // reaches the bare subscriber.
        Streams.RaiseLocal(NetGlobalEvent.FightReady, (object?)null);
        Streams.RaiseLocal(NetGlobalEvent.FightReady, (object)3);
        Streams.Raise(SceneEvent.BaseLoaded);
        Streams.Raise(SceneEvent.BattleLoaded, 1);
        Streams.Raise(ServerEvent.PlayerLeftRoom, "a");
        Streams.Raise(ServerEvent.PlayerLeftRoom, "b");
        Assert.Empty(_heard);

        // The clock stands still, so the time limit is not reached and one tick serves everything.
        new StreamsController(_clock).Tick();

        // The pump goes round the queues and takes one item from each, so "left b" has to wait for
        // the second round. In the scene and global channels, the event with a payload comes first
        // here, although the bare one was raised earlier.
        Assert.Equal(
            ["left a", "scene payload", "scene bare", "global 3", "global bare", "left b"], _heard);
    }

    [Fact]
    public void The_pump_stops_when_its_time_for_the_frame_is_used_up()
    {
        Keep(Streams.Subscribe(SceneEvent.BaseLoaded, () =>
        {
            _heard.Add("loaded");
            // Makes each delivery seem to take 1.5 ms. After one delivery the tick goes on, after
            // two (3 ms) it stops, and the third event waits for the next tick, which has its full
            // time again.
            _clock.Now += TimeSpan.FromMilliseconds(1.5);
        }));
        for (var i = 0; i < 3; i++)
        {
            Streams.Raise(SceneEvent.BaseLoaded);
        }

        var pump = new StreamsController(_clock);
        pump.Tick();
        Assert.Equal(2, _heard.Count);
        pump.Tick();
        Assert.Equal(3, _heard.Count);
    }

    [Fact]
    public void A_payload_from_the_room_can_be_read_as_any_type_that_it_implements()
    {
        Keep(Streams.Subscribe<IComparable>(NetMasterEvent.BuyCardUnit, data => _heard.Add($"{data}")));
        // A string implements IComparable, so the cast succeeds. This differs from UI events,
        // which can only be read as the exact type they were raised with.
        Streams.RaiseLocal(NetMasterEvent.BuyCardUnit, (object)"card");
        Streams.RaiseLocal(NetMasterEvent.BuyCardUnit, new object());

        Streams.ProcessQueue();

        Assert.Equal(["card"], _heard);
        // The first call took only the first item. The plain object does not implement
        // IComparable, so its failure appears in this second call.
        Assert.Throws<InvalidCastException>(Streams.ProcessQueue);
    }

    [Fact]
    public void Scene_events_can_be_filtered_before_they_are_read()
    {
        // WhereRecord checks the payload but passes on the whole record, which the subscription
        // then reads as an int.
        var records = Streams.WhereRecord<int>(SceneEvent.BattleLoaded, id => id > 1);
        Keep(Streams.Subscribe<int>(records, id => _heard.Add($"{id}")));
        Streams.Raise(SceneEvent.BattleLoaded, 1);
        Streams.Raise(SceneEvent.BattleLoaded, 2);

        Drain();

        Assert.Equal(["2"], _heard);

        // The subscription expects a number. When a text arrives instead, the subscription ends with an exception.
        _heard.Clear();
        Streams.Raise(SceneEvent.BattleLoaded, "two");
        Streams.Raise(SceneEvent.BattleLoaded, 2);
        Assert.Throws<InvalidCastException>(Drain);
        // The exception left the first drain early, so the 2 may still be queued. This drain
        // removes it and shows that nobody hears it.
        Drain();
        Assert.Empty(_heard);
    }

    [Fact]
    public void Raising_an_event_without_a_payload_allocates_nothing()
    {
        var count = 0;
        for (var i = 0; i < 50; i++)
        {
            Keep(Streams.Subscribe(UiEvent.SaveUserPrefs, () => count++));
        }

        Assert.Equal(0, Allocations.OfSteady(() => Streams.Raise(UiEvent.SaveUserPrefs)));
        // A raise that reached nobody would allocate nothing either, so this proves that the
        // handlers ran.
        Assert.NotEqual(0, count);
    }

    [Fact]
    public void Event_numbers_match_the_codes_on_the_wire()
    {
        // If a member without a number of its own is inserted before one of these, the later
        // numbers shift and this test fails.
        Assert.Equal(168, (int)UiEvent.CloseBattleBonusInfo);
        Assert.Equal(59, (int)SyncEvent.AvailableAvatarsFramesUpdated);
        Assert.Equal(50, (int)NetOpponentEvent.Undefined);
        Assert.Equal(101, (int)NetPlayerEvent.BattleStarted);
        Assert.Equal(159, (int)NetGlobalEvent.UpdateRoomInfo);
    }

    [Fact]
    public void A_full_queue_drops_its_oldest_item()
    {
        var queue = new FixedQueue<int>(3);
        for (var i = 0; i < 5; i++)
        {
            queue.Enqueue(i);
        }

        // With room for three, adding 3 pushes out 0 and adding 4 pushes out 1.
        Assert.Equal([2, 3, 4], queue.Queue);
        Assert.True(queue.IsFull());
    }

    /// <summary>
    /// A screen may keep the object of a subscription that ended long ago. Screens that subscribed later must not stay
    /// in memory because of this.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void An_ended_subscription_keeps_no_later_subscriber_in_memory(bool endsDuringADelivery)
    {
        IDisposable? kept = null;
        // The handler ends its own subscription while it is being called. If no event is raised,
        // the call to Dispose below ends it instead, while the later subscription is still active.
        kept = Streams.Subscribe(UiEvent.AppFocusChanged, () => kept!.Dispose());
        var later = ListenForAWhile(() =>
        {
            if (endsDuringADelivery)
            {
                Streams.Raise(UiEvent.AppFocusChanged);
            }

            kept.Dispose();
        });
        GC.Collect();
        Assert.False(later.IsAlive);
        // Keeps the ended subscription reachable until after the check. Without this, the
        // collector could remove it together with the screen, and a reference between them would
        // go unnoticed.
        GC.KeepAlive(kept);
    }

    /// <summary>
    /// Subscribes a screen, runs the action and ends the subscription. This needs a method of its own; otherwise, a
    /// local variable could keep the screen in memory.
    /// </summary>
    [MethodImpl(MethodImplOptions.NoInlining)]
    private static WeakReference ListenForAWhile(Action meanwhile)
    {
        var screen = new object();
        // The handler captures the screen, so whatever holds on to this subscription's handler
        // also holds the screen.
        using var subscription = Streams.Subscribe(UiEvent.AppFocusChanged, () => GC.KeepAlive(screen));
        meanwhile();
        return new WeakReference(screen);
    }

    private void Keep(IDisposable subscription) => _subscriptions.Add(subscription);

    /// <summary>
    /// Repeats because one call may leave items behind. If a handler throws, the loop ends and the
    /// rest stays queued until the next drain.
    /// </summary>
    private static void Drain()
    {
        while (!Streams.IsQueueEmpty())
        {
            Streams.ProcessQueue();
        }
    }
}
