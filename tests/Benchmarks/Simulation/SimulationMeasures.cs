using Kesh.Simulation;
using Kesh.Simulation.Tests;
using Kesh.Testing;

namespace Kesh.Benchmarks.Simulation;

/// <summary>
/// Measures how many frames of a fight one core can simulate in a second. The units have so many hit points that all of
/// them stay alive and use their talents all the time.
/// </summary>
/// <remarks>
/// For comparison, also measures the least work that a simple fight would need: every unit looks at every other unit
/// twice.
/// </remarks>
internal static class SimulationMeasures
{
    private const int Rounds = 150;
    private const int Stretches = 4;
    private const int FramesAStretch = 250;

    /// <summary>Maximum number of frames of a fight that has no winner.</summary>
    private const int MaxFrames = 1500;

    public static void Run()
    {
        var pairs = new PlainPairs(40);
        var plain = new Times(pairs.Frame);
        int[] sizes = [10, 40, 100];
        var fights = sizes.Select(units => new Fights(units)).ToArray();
        var times = fights.Select(fight => new Times(fight.Frame)).ToArray();
        // A fight with only ten units has room for few of the cards. To measure all cards, there is one such fight for
        // each card, beginning with that card.
        var companies = FrozenFights.TalentCards.Select((_, first) => new Fights(10, first)).ToArray();
        var companyTimes = companies.Select(fight => new Times(fight.Frame)).ToArray();
        for (var round = 0; round < Rounds; round++)
        {
            Array.ForEach(fights, fight => fight.Start());
            Array.ForEach(companies, fight => fight.Start());
            for (var stretch = 0; stretch < Stretches; stretch++)
            {
                // The fights are measured in turn, so that other work on the machine affects all of them alike.
                plain.Measure(stretch);
                Array.ForEach(times, time => time.Measure(stretch));
                Array.ForEach(companyTimes, time => time.Measure(stretch));
            }

            // During this pause, the compiler optimises code in the background.
            if (round < 10)
            {
                Task.Delay(50).Wait();
            }
        }

        Console.WriteLine($"all pairs of 40, twice: {plain.Nanoseconds,8:F0} ns a frame");
        foreach (var (units, time) in sizes.Zip(times))
        {
            Console.WriteLine(
                $"{units,3} units: {time.Nanoseconds,8:F0} ns a frame, {1e9 / time.Nanoseconds,9:N0} frames a second, "
                + $"{time.Bytes,5:F0} bytes a frame");
        }

        Console.WriteLine($"real squads: no memory in {CountQuietFrames()} % of the frames (at least 85 wanted)");

        Console.WriteLine(
            $"100 units cost {times[2].Nanoseconds / companyTimes.Average(time => time.Nanoseconds):F1} times as much as 10 of the same kinds "
            + "(at most 30 wanted)");
    }

    /// <summary>
    /// Returns the percentage of frames that allocate nothing in ordinary fights, with talents, deaths and new units.
    /// </summary>
    private static int CountQuietFrames()
    {
        var (quiet, frames) = (0, 0);
        foreach (var name in FrozenFights.Names)
        {
            // The first run isn't measured, because it creates objects that later runs use again.
            for (var time = 0; time < 2; time++)
            {
                var fight = new FightSim(FrozenFights.Get(name));
                for (var goesOn = fight.Step(); goesOn && fight.Frame < MaxFrames;)
                {
                    var before = GC.GetAllocatedBytesForCurrentThread();
                    goesOn = fight.Step();
                    frames += time;
                    quiet += GC.GetAllocatedBytesForCurrentThread() == before ? time : 0;
                }
            }
        }

        return quiet * 100 / frames;
    }

    /// <summary>
    /// Measures the time and memory that a frame takes. Each stretch of frames is measured once in every round, and the
    /// median of its times counts, so that single disturbances don't matter.
    /// </summary>
    private sealed class Times(Action frame)
    {
        private readonly List<double>[] _times = [.. Enumerable.Range(0, Stretches).Select(_ => new List<double>(Rounds))];
        private readonly long[] _bytes = new long[Stretches];

        public double Nanoseconds => _times.Average(times => times.Order().ElementAt(times.Count / 2)) / FramesAStretch;

        /// <summary>Number of bytes that a frame allocated in the last round.</summary>
        public double Bytes => _bytes.Average() / FramesAStretch;

        public void Measure(int stretch)
        {
            var bytes = GC.GetAllocatedBytesForCurrentThread();
            var start = CpuClock.Milliseconds;
            for (var i = 0; i < FramesAStretch; i++)
            {
                frame();
            }

            _times[stretch].Add((CpuClock.Milliseconds - start) * 1e6);
            _bytes[stretch] = GC.GetAllocatedBytesForCurrentThread() - bytes;
        }
    }

    /// <summary>Runs the same fight again and again, once in each round.</summary>
    private sealed class Fights(int units, int first = 0)
    {
        private readonly FightInput _input = FrozenFights.GetLasting(units, talents: true, first);
        private FightSim _fight = null!;

        public void Frame() => _fight.Step();

        /// <summary>Starts the fight and runs its first 200 frames, which aren't measured.</summary>
        public void Start()
        {
            _fight = new FightSim(_input);
            while (_fight.Frame < 200)
            {
                _fight.Step();
            }
        }
    }

    private sealed class PlainPairs
    {
        private readonly (int Col, int Team, float Y)[] _units;
        private int _found;

        public PlainPairs(int count) =>
            _units = [.. Enumerable.Range(0, count).Select(i => (i % 5, i % 2, i * 0.2f))];

        public void Frame()
        {
            for (var look = 0; look < 2; look++)
            {
                foreach (var unit in _units)
                {
                    foreach (var other in _units)
                    {
                        if (other.Col == unit.Col && other.Team != unit.Team && MathF.Abs(other.Y - unit.Y) < 1f)
                        {
                            _found++;
                        }
                    }
                }
            }
        }
    }
}
