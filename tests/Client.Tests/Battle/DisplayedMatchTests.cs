using Kesh.Client.Battle.View;
using Kesh.Client.Ui.Sounds;
using Kesh.Core.Events;
using Kesh.Engine.Tree;
using Kesh.Runtime;
using Kesh.Simulation;
using Kesh.Simulation.Buffs;
using Kesh.Simulation.Bullets;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Units;
using Kesh.Testing;

namespace Kesh.Client.Tests.Battle;

public class DisplayedMatchTests
{
    /// <summary>
    /// Compares each fight that is displayed with the same fight without a display. The shorter the frames are, the
    /// longer this takes, so fewer rounds are compared with short frames.
    /// </summary>
    [Theory]
    [InlineData(7, 1)]
    [InlineData(16, 2)]
    [InlineData(33, 9)]
    [InlineData(250, 9)]
    public void A_displayed_fight_is_the_same_as_without_a_display_however_long_frames_take(int frameMilliseconds, int mostRounds)
    {
        using var log = new CapturedLog();
        using var loop = new FrameLoop();
        using var stage = new Stage(loop, 562, 1000);
        var show = new Node("Fight", stage.Root).Add(new FightShow(seed: 5));
        FightSim? shown = null;
        FightSim? bare = null;
        var compared = 0;
        while (show.Matches < 2 && show.Rounds <= mostRounds)
        {
            loop.Step(frameMilliseconds / 1000.0);
            if (show.Fight is not { IsOver: false } fight)
            {
                continue;
            }

            if (fight != shown)
            {
                shown = fight;
                bare = new FightSim(show.Input!);
            }

            while (bare!.Frame < fight.Frame)
            {
                bare.Step();
            }

            Assert.Equal(bare.StateHash(), fight.StateHash());
            compared++;
        }

        Assert.True(compared > 100);
        Assert.All(log.Lines, static line => Assert.StartsWith("Bullet ", line, StringComparison.Ordinal));
    }

    [Fact]
    public void Rounds_and_landing_shots_and_falling_castles_and_the_end_of_a_match_have_sounds()
    {
        using var loop = new FrameLoop();
        using var stage = new Stage(loop, 562, 1000);
        var heard = new List<(string Name, object? Source)>();
        using var listening = Streams.Subscribe<SoundActionChainConfig?, object?>(
            SoundEvent.ExecuteChain, (chain, source) => heard.Add((chain!.ConfigPath, source)));
        var show = new Node("Fight", stage.Root).Add(new FightShow(seed: 5));
        while (show.Matches < 2)
        {
            loop.Step(0.1);
        }

        Assert.True(show.Rounds >= 3);
        var sounds = SoundAssets.ReadSettings(null);
        Assert.Equal((show.Rounds, show.Rounds), (CountByKey("round-start") - 1, CountByKey("castle-fall")));
        Assert.Equal(
            (show.Rounds - 1, 1), (Count(sounds.BattleRoundWinSound!.Path, sounds.BattleRoundDefeatSound!.Path), CountByKey("victory", "defeat")));
        Assert.True(CountByKey("castle-hit") > 0);
        Assert.Contains(heard, static sound => sound.Source is BulletView);

        int CountByKey(params string[] keys) => Count(Array.ConvertAll(keys, key => sounds.GetBattleSound(key)!.Path));

        int Count(params string[] names) => heard.Count(sound => sound.Source is not UnitView && names.Contains(sound.Name));
    }

    /// <summary>
    /// Frames with an attack, a hit, a death, a new unit, a talent, or a buff that begins or ends don't count as quiet,
    /// because the game may create objects in them.
    /// </summary>
    [Fact]
    public void Quiet_frames_of_a_fight_allocate_no_memory()
    {
        // Code that the compiler hasn't optimized yet may allocate memory, and on a busy machine it is optimized late.
        // If too many frames allocate memory, the same fight is therefore shown again. A frame counts only if it
        // allocates memory each time.
        var taking = MeasureQuietFrames();
        Assert.True(taking.Count > 300, $"{taking.Count} quiet frames");
        for (var again = 0; again < 5 && CountTaking() > taking.Count / 100; again++)
        {
            foreach (var (frame, taken) in MeasureQuietFrames())
            {
                taking[frame] = Math.Min(taking[frame], taken);
            }
        }

        Assert.True(
            CountTaking() <= taking.Count / 100,
            $"{CountTaking()} of {taking.Count} quiet frames take memory: "
                + string.Join(", ", taking.Where(static frame => frame.Value > 0).Select(static frame => $"{frame.Value} bytes before frame {frame.Key}")));

        int CountTaking() => taking.Values.Count(static taken => taken > 0);
    }

    /// <summary>Returns the number of bytes that each quiet frame of a round allocates.</summary>
    private static Dictionary<int, long> MeasureQuietFrames()
    {
        using var loop = new FrameLoop();
        using var stage = new Stage(loop, 562, 1000);
        var show = new Node("Fight", stage.Root).Add(new FightShow(seed: 5, firstSquad: 20));
        var news = new News();
        FightSim? bare = null;
        var quiet = new Dictionary<int, long>();

        // Only the second round is measured. The first one runs the code once, so that it is compiled.
        while (show.Rounds < 3)
        {
            var before = GC.GetAllocatedBytesForCurrentThread();
            loop.Step(1.0 / 60.0);
            var taken = GC.GetAllocatedBytesForCurrentThread() - before;
            if (show.Rounds != 2 || show.Fight is not { IsOver: false } fight)
            {
                continue;
            }

            // The same fight runs without a display too. It reports whether anything new has happened since the
            // previous frame.
            bare ??= new FightSim(show.Input!, news);
            news.Count = 0;
            while (bare.Frame < fight.Frame)
            {
                bare.Step();
            }

            if (news.Count == 0 && fight.Frame > 2)
            {
                quiet[fight.Frame] = taken;
            }
        }

        return quiet;
    }

    private sealed class News : IFightEvents
    {
        public int Count { get; set; }

        public void UnitSpawned(BattleUnit unit) => Count++;

        public void UnitDamaged(in BattleUnitDamageInfo info) => Count++;

        public void UnitDied(BattleUnit unit) => Count++;

        public void BuffAdded(Buff buff) => Count++;

        /// <summary>Buffs that act only once are created and removed without being reported as added.</summary>
        public void BuffRemoved(Buff buff) => Count++;

        public void AttackStarted(BattleUnit unit) => Count++;

        public void AttackImpacted(BattleUnit unit) => Count++;

        public void TalentCast(BattleUnit? caster, TalentDef talent, IReadOnlyList<BattleUnit> targets) => Count++;

        public void BulletFired(BattleBullet bullet) => Count++;
    }
}
