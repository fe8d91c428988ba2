using Kesh.Simulation;
using Kesh.Simulation.Tests;

namespace Kesh.Benchmarks.Simulation;

/// <summary>
/// Logic frames a second on one core, with units that have so many hit points that all of them live, walk, shoot and use
/// their talents throughout. Beside it the work that a plain fight would have to do at least: two looks from every unit
/// at every other one.
/// </summary>
internal static class SimulationMeasures
{
    private const int FramesARun = 1000;

    public static void Run()
    {
        var pairs = new PlainPairs(40);
        var ten = new Fights(10);
        var forty = new Fights(40);
        var hundred = new Fights(100);
        var result = Stopclock.Race(
            () => Array.ForEach([ten, forty, hundred], fights => fights.Start()),
            FramesARun,
            pairs.Frame,
            ten.Frame,
            forty.Frame,
            hundred.Frame);

        Console.WriteLine($"all pairs of 40, twice: {result[0].Nanoseconds,8:F0} ns a frame");
        foreach (var (units, (time, bytes)) in ((int[])[10, 40, 100]).Zip(result[1..]))
        {
            Console.WriteLine($"{units,3} units: {time,8:F0} ns a frame, {1e9 / time,9:N0} frames a second, {bytes,5:F0} bytes a frame");
        }

        Console.WriteLine($"100 units cost {result[3].Nanoseconds / result[1].Nanoseconds:F1} times as much as 10 (at most 30 wanted)");
    }

    /// <summary>The same fight again and again.</summary>
    private sealed class Fights(int units)
    {
        private readonly FightInput _input = FrozenFights.GetLasting(units, talents: true);
        private FightSim _fight = null!;

        public void Frame() => _fight.Step();

        /// <summary>Past the start, which is another kind of work.</summary>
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
