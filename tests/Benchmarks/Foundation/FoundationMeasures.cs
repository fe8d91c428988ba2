/*
 * Races small pieces of work against the clock and prints the time and allocated bytes of each.
 * Two measurements subscribe handlers to the event bus, raise an event many times and then
 * unsubscribe, so that their handlers don't weigh on what follows. The third writes a squad to a
 * buffer and reads it back, using the same writer, reader and target record in every pass. Results
 * come back from a race in the order in which the actions were passed.
 */
using Kesh.Core.Events;
using Kesh.Core.Rooms;

namespace Kesh.Benchmarks.Foundation;

/// <summary>
/// Measures how fast the event bus calls subscribers, and how fast a room message is written and read.
/// </summary>
internal static class FoundationMeasures
{
    private static int _heard;

    public static void Run()
    {
        RaiseToFifty();
        RaiseToOneOfFiveHundred();
        SquadMessage();
    }

    private static void RaiseToFifty()
    {
        var handlers = DifferentHandlers(50);
        // ToList makes the subscriptions happen here. The lazy query alone would subscribe nobody
        // before the race.
        var subscriptions = handlers.Select(handler => Streams.Subscribe(UiEvent.SaveUserPrefs, handler)).ToList();
        var times = Stopclock.Race(
            20_000,
            () => Streams.Raise(UiEvent.SaveUserPrefs),
            () =>
            {
                foreach (var handler in handlers)
                {
                    handler();
                }
            });
        Print("bare raise to 50 subscribers", times[0]);
        Print("loop over 50 delegates", times[1]);
        Console.WriteLine($"  ratio {times[0].Nanoseconds / times[1].Nanoseconds:0.00} (at most 1.5)");
        subscriptions.ForEach(subscription => subscription.Dispose());
    }

    /// <summary>
    /// Creates handlers that are methods of their own, as in the game, so that the compiler can't inline them into the
    /// loop.
    /// </summary>
    private static Action[] DifferentHandlers(int count)
    {
        var handlers = new Action[count];
        var type = typeof(int);
        for (var i = 0; i < count; i++)
        {
            // Wraps the previous type once more in each pass: Nested<int>, then
            // Nested<Nested<int>>, and so on. The runtime compiles generic code separately for
            // each value type argument, so every handler gets a method body of its own.
            type = typeof(Nested<>).MakeGenericType(type);
            // The delegate is bound to a boxed instance, so each handler counts in its own box.
            handlers[i] = type.GetMethod("Hear")!.CreateDelegate<Action>(Activator.CreateInstance(type));
        }

        return handlers;
    }

    private static void RaiseToOneOfFiveHundred()
    {
        var events = Enum.GetValues<UiEvent>();
        // Subscriber 250 alone is given StartIntro by the first branch. The other 499 are spread
        // over the events at indexes 1 to 60, eight or nine on each, so the enum needs at least 61
        // values.
        var subscriptions = Enumerable.Range(0, 500)
            .Select(i => Streams.Subscribe(i == 250 ? UiEvent.StartIntro : events[1 + (i % 60)], () => _heard++))
            .ToList();
        var times = Stopclock.Race(5_000, () => Streams.Raise(UiEvent.StartIntro));
        Print("bare raise, one of 500 subscribers listens", times[0]);
        subscriptions.ForEach(subscription => subscription.Dispose());
    }

    private static void SquadMessage()
    {
        var writer = new NetworkWriter();
        var reader = new NetworkReader();
        var squad = new Squad { Units = [.. Enumerable.Range(0, 20).Select(i => new SquadUnit(i * 100, i, i / 5, i % 5, 1.5f))] };
        squad.Serialize(writer);
        // Copies the bytes, because the race writes into the same writer again while the reader
        // needs unchanged input.
        var bytes = writer.AsArraySegment().ToArray();
        var read = new Squad();
        var times = Stopclock.Race(
            5_000,
            () =>
            {
                // Goes back to the start, so that each pass overwrites the last squad instead of
                // appending to it.
                writer.SeekZero();
                squad.Serialize(writer);
            },
            () =>
            {
                reader.Replace(bytes);
                read.Deserialize(reader);
            });
        Print($"write a squad of 20 units ({bytes.Length} bytes)", times[0]);
        Print("read it into a record at hand", times[1]);
    }

    private static void Print(string what, (double Nanoseconds, double Bytes) measured) =>
        Console.WriteLine($"{what}: {measured.Nanoseconds:0} ns, {measured.Bytes:0.#} bytes allocated");

    /// <summary>
    /// The struct constraint keeps the type arguments value types, on which the separate
    /// compilation in DifferentHandlers depends.
    /// </summary>
    private struct Nested<T>
        where T : struct
    {
        private int _heard;

        public void Hear() => _heard++;
    }

    private readonly record struct SquadUnit(int Id, int Card, int Row, int Column, float Factor);

    private sealed class Squad : BaseData
    {
        public List<SquadUnit> Units { get; init; } = [];

        /// <summary>
        /// Writes the count first and then five values a unit. Deserialize must read them in the
        /// same order, since nothing in the message names them.
        /// </summary>
        public override void Serialize(NetworkWriter writer)
        {
            writer.WritePackedUInt32((uint)Units.Count);
            foreach (var unit in Units)
            {
                writer.WritePackedUInt32((uint)unit.Id);
                writer.WritePackedUInt32((uint)unit.Card);
                writer.WritePackedUInt32((uint)unit.Row);
                writer.WritePackedUInt32((uint)unit.Column);
                writer.Write(unit.Factor);
            }
        }

        public override void Deserialize(NetworkReader reader)
        {
            // Clearing keeps the list's capacity, so repeated reads of 20 units don't have to grow
            // it again.
            Units.Clear();
            for (var left = reader.ReadCount(); left > 0; left--)
            {
                // Arguments are evaluated from left to right, which makes the order of the reads
                // match that of the writes.
                Units.Add(new SquadUnit(
                    (int)reader.ReadPackedUInt32(),
                    (int)reader.ReadPackedUInt32(),
                    (int)reader.ReadPackedUInt32(),
                    (int)reader.ReadPackedUInt32(),
                    reader.ReadSingle()));
            }
        }
    }
}
