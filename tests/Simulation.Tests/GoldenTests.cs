using System.Globalization;
using System.Text;
using Kesh.Content.Battle.Buffs;
using Kesh.Core.App;
using Kesh.Simulation.Buffs;

namespace Kesh.Simulation.Tests;

/// <summary>
/// Compares fights with recordings of the same fights. A recording contains one byte for each unit in each frame, a
/// hash of the final state, and the first version of the game in which the fight runs like this.
/// </summary>
/// <remarks>
/// If the environment variable KESH_RECORD is 1, the test records the fights again. It refuses this until the game has
/// a new version, because games of the same version fight each other.
/// </remarks>
public class GoldenTests
{
    public static TheoryData<string> Names => [.. FrozenFights.Names];

    [Theory]
    [MemberData(nameof(Names))]
    public void Recorded_fights_still_run_exactly_as_before(string name)
    {
        var path = Path.Combine(FrozenFights.Folder(), $"{name}.txt");
        var isRecording = Environment.GetEnvironmentVariable("KESH_RECORD") == "1";
        var known = File.Exists(path) ? File.ReadAllLines(path) : [];
        Assert.True(isRecording || known.Length > 0, "This fight hasn't been recorded yet: run the tests once with KESH_RECORD=1");
        var recorded = isRecording ? null : known;
        var record = new StringBuilder();
        var fight = FrozenFights.Run(FrozenFights.Get(name), fight =>
        {
            var line = string.Concat(fight.Units.Select(unit => ((byte)unit.StateHash()).ToString("x2", CultureInfo.InvariantCulture)));
            if (recorded is not null && recorded[fight.Frame - 1] != line)
            {
                Assert.Fail($"Frame {fight.Frame - 1}: {FirstDifference(fight, recorded[fight.Frame - 1], line)}");
            }

            record.Append(line).Append('\n');
        });
        record.Append(fight.StateHash().ToString("x16", CultureInfo.InvariantCulture));
        string[] lines = record.ToString().Split('\n');
        if (recorded is not null)
        {
            Assert.Equal(recorded[^2], lines[^1]);
        }
        else if (!lines.SequenceEqual(known.SkipLast(1)))
        {
            Assert.True(
                known.Length == 0 || known[^1] != BuildConfig.Version,
                $"Games of version {BuildConfig.Version} would no longer see the same fights. Raise the last number of BuildConfig.Version, then record again");
            File.WriteAllText(path, $"{record}\n{BuildConfig.Version}\n");
        }
    }

    [Fact]
    public void The_recorded_fights_cover_every_effect_and_deactivation()
    {
        var seen = new Seen();
        foreach (var name in FrozenFights.Names)
        {
            FrozenFights.Run(FrozenFights.Get(name), null, seen);
        }

        // The log comes first, because it tells why an effect is missing.
        Assert.Empty(seen.Log);
        Assert.Empty(Enum.GetValues<EffectsChoiceItem.EffectInfosE>().Skip(1).Except(seen.Effects));
        Assert.Empty(
            Enum.GetValues<CardBuff.ConfStruct.DeactivationInfoE>().Except(
                [CardBuff.ConfStruct.DeactivationInfoE.ByChessTurn, CardBuff.ConfStruct.DeactivationInfoE.Auto, .. seen.Deactivations]));
        Assert.Empty(seen.Unstarted);
    }

    private static string FirstDifference(FightSim fight, string recorded, string line)
    {
        for (var i = 0; i < fight.Units.Count; i++)
        {
            if (recorded.Length < (i * 2) + 2 || recorded.Substring(i * 2, 2) != line.Substring(i * 2, 2))
            {
                return $"{fight.Units[i]} is not as it was (if that is meant: KESH_RECORD=1)";
            }
        }

        return "somebody is missing";
    }

    private sealed class Seen : IFightEvents
    {
        public HashSet<EffectsChoiceItem.EffectInfosE> Effects { get; } = [];

        public HashSet<CardBuff.ConfStruct.DeactivationInfoE> Deactivations { get; } = [];

        /// <summary>
        /// Lasting effects whose Activate didn't call the base method. Their buffs would end at once.
        /// </summary>
        public HashSet<Type> Unstarted { get; } = [];

        public List<string> Log { get; } = [];

        void IFightEvents.BuffRemoved(Buff buff)
        {
            Effects.UnionWith(buff.Card.Effects.Select(effect => effect.Kind));
            Deactivations.Add(buff.Card.DeactivationKind);
        }

        void IFightEvents.BuffAdded(Buff buff)
        {
            Effects.UnionWith(buff.Card.Effects.Select(effect => effect.Kind));
            Unstarted.UnionWith(buff.Effects.Where(effect => effect is not IImpactEffect && !effect.Active).Select(effect => effect.GetType()));
        }

        void IFightEvents.Log(FightLogLevel level, string line)
        {
            if (!line.StartsWith("Obsolete!"))
            {
                Log.Add(line);
            }
        }
    }
}
