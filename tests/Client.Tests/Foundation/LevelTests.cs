/*
 * Tests Level, the container that creates services from bindings and calls them from the frame
 * loop. Small private classes write their creation, start, ticks and end to the shared list Calls,
 * which shows the order of these steps. Other tests resolve services through a second level placed
 * above the first, and check that a service from another project gets its ticks.
 */
using Autofac.Features.AttributeFilters;
using Kesh.Client.Foundation.Container;
using Kesh.Core.Events;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Client.Tests.Foundation;

public sealed class LevelTests : IDisposable
{
    /// <summary>
    /// Static because the nested classes are created by the container and have no reference to the
    /// test. The constructor clears it, and xUnit doesn't run the tests of one class in parallel.
    /// </summary>
    private static readonly List<string> Calls = [];

    private readonly FrameLoop _loop = new();

    public LevelTests() => Calls.Clear();

    private interface ISource;

    public void Dispose() => _loop.Dispose();

    [Fact]
    public void Objects_are_created_and_called_in_the_order_of_their_bindings()
    {
        var level = new Level(null, _loop, bindings =>
        {
            bindings.Single<OnRequest>();
            bindings.Single<Second>();
            bindings.Single<First>();
            bindings.Single<AtOnce>(atOnce: true);
        });
        _loop.Step(0);
        level.Dispose();
        // This step after Dispose must not add a second "tick Second".
        _loop.Step(0);
        // First is bound after Second but made before it, because Second's constructor needs it.
        // Initialize follows the bindings, so Second begins first. Disposal runs against the order
        // of creation, so that Second ends while First is still usable. OnRequest is never asked
        // for, so it is neither made nor ended, and AtOnce is made only because of its flag.
        Assert.Equal(["made First", "made Second", "made AtOnce", "begin Second", "begin First", "tick Second", "end Second", "end First"], Calls);
    }

    [Fact]
    public void A_level_gets_missing_services_from_the_level_above()
    {
        var text = new Slot<string>();
        using var above = new Level(null, _loop, bindings =>
        {
            bindings.Single<First>();
            bindings.Slot(text);
            // Bound under the key "Red", which the KeyFilter on Reader's color parameter asks for.
            bindings.Instance<object>("red", "Red");
        });
        using var level = new Level(above, _loop, bindings =>
        {
            bindings.Single<SourceA>();
            bindings.Single<SourceB>();
            bindings.Each<Reader>();
        });
        // The slot is still empty, so a Reader can't be built. Once the slot has a value, the same
        // request succeeds without a new binding.
        Assert.ThrowsAny<Exception>(() => level.Get<Reader>());
        text.Value = "content";
        var reader = level.Get<Reader>();
        Assert.Same(above.Get<First>(), reader.First);
        Assert.Equal(("content", "red", "SourceA SourceB"), (reader.Text, reader.Color, reader.Sources));
        // Each makes a new Reader for each request, unlike Single, whose First was shared between
        // both levels above.
        Assert.NotSame(reader, level.Get<Reader>());

        // Components need no binding, and get the services of the level in which they are created.
        Assert.Equal(2, ((Widget)level.Create(typeof(Widget))).Sources.Count());
    }

    [Fact]
    public void Services_from_other_projects_are_ticked_too()
    {
        using var level = new Level(null, _loop, static bindings => bindings.Single<StreamsController>());
        var heard = 0;
        using var subscription = Streams.Subscribe(SceneEvent.BaseLoaded, () => heard++);
        Streams.Raise(SceneEvent.BaseLoaded);
        // Raising only queues this event. The subscriber hears it when the loop ticks
        // StreamsController, which is what proves that the level calls it.
        Assert.Equal(0, heard);
        _loop.Step(0);
        Assert.Equal(1, heard);
    }

    private sealed class First : IInitializable, IDisposable
    {
        public First() => Calls.Add("made First");

        public void Initialize() => Calls.Add("begin First");

        public void Dispose() => Calls.Add("end First");
    }

    private sealed class Second : IInitializable, ITickable, IDisposable
    {
        public Second(First first)
        {
            Assert.NotNull(first);
            Calls.Add("made Second");
        }

        public void Initialize() => Calls.Add("begin Second");

        public void Tick() => Calls.Add("tick Second");

        public void Dispose() => Calls.Add("end Second");
    }

    private sealed class AtOnce
    {
        public AtOnce() => Calls.Add("made AtOnce");
    }

    private sealed class OnRequest : IDisposable
    {
        public OnRequest() => Calls.Add("made OnRequest");

        public void Dispose() => Calls.Add("end OnRequest");
    }

    private sealed class SourceA : ISource;

    private sealed class SourceB : ISource;

    /// <summary>
    /// Takes one dependency of each kind: a single from the level above, the value of a slot, a
    /// keyed instance, and all bindings of an interface in their order.
    /// </summary>
    private sealed class Reader(First first, string text, [KeyFilter("Red")] object color, IEnumerable<ISource> sources)
    {
        public First First => first;

        public string Text => text;

        public object Color => color;

        public string Sources => string.Join(' ', sources.Select(source => source.GetType().Name));
    }

    private sealed class Widget(IEnumerable<ISource> sources) : Component
    {
        public IEnumerable<ISource> Sources => sources;
    }
}
