using Kesh.Client.App;
using Kesh.Client.Battle.View;
using Kesh.Client.Platform.Sounds;
using Kesh.Core.Events;
using Kesh.Engine.Tree;
using Kesh.Runtime;
using Kesh.Simulation;
using Kesh.Testing;

namespace Kesh.Client.Tests.Battle;

public class DisplayedMatchTests
{
    /// <summary>A match as the game shows it, against the bare fights; fast displays take long, and show less of it.</summary>
    [Theory]
    [InlineData(7, 1)]
    [InlineData(16, 2)]
    [InlineData(33, 9)]
    [InlineData(250, 9)]
    public void However_slow_the_display_its_fights_are_the_bare_ones(int frameMilliseconds, int mostRounds)
    {
        using var log = new CapturedLog();
        using var loop = new FrameLoop();
        using var stage = new Stage(loop, 562, 1000);
        var show = new Node("Fight", stage.Root).Add(new FirstFight(seed: 5));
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
        Assert.Empty(log.Lines);
    }

    [Fact]
    public void A_match_is_heard_from_its_first_round_to_its_end()
    {
        using var loop = new FrameLoop();
        using var stage = new Stage(loop, 562, 1000);
        var heard = new List<string>();
        using var listening = Streams.Subscribe<SoundActionChainConfig?, object?>(
            SoundEvent.ExecuteChain, (chain, _) => heard.Add(chain!.ConfigPath));
        var show = new Node("Fight", stage.Root).Add(new FirstFight(seed: 5));
        while (show.Matches < 2)
        {
            loop.Step(0.1);
        }

        int Count(params string[] names) => heard.Count(names.Contains);
        Assert.True(show.Rounds >= 3);
        Assert.Equal((show.Rounds, show.Rounds), (Count("battle/round-start") - 1, Count("battle/castle-fall")));
        Assert.Equal((show.Rounds - 1, 1), (Count("battle/round-win", "battle/round-defeat"), Count("ui/victory", "ui/defeat")));
        Assert.True(Count("battle/castle-hit") > 0);
    }

    /// <summary>Blows and casts are told in records; new buffs and fighters are objects. Other frames take nothing.</summary>
    [Fact]
    public void Frames_without_news_take_no_memory()
    {
        using var loop = new FrameLoop();
        using var stage = new Stage(loop, 562, 1000);
        var news = 0;
        BattleSoundEvent[] told =
            [BattleSoundEvent.AttackStart, BattleSoundEvent.AttackImpact, BattleSoundEvent.Hit, BattleSoundEvent.Death];
        var heard = told.Select(e => Streams.Subscribe<UnitView>(e, _ => news++)).ToList();
        heard.Add(Streams.Subscribe<TalentSoundData>(BattleSoundEvent.Talent, _ => news++));
        var show = new Node("Fight", stage.Root).Add(new FirstFight(seed: 5, firstSquad: 20));
        var (quiet, free) = (0, 0);
        // Everything that can be met is met in the first round.
        while (show.Rounds < 3)
        {
            news = 0;
            var frame = show.Fight?.Frame;
            var before = GC.GetAllocatedBytesForCurrentThread();
            loop.Step(1.0 / 60.0);
            var taken = GC.GetAllocatedBytesForCurrentThread() - before;
            if (show.Rounds == 2 && frame > 2 && show.Fight != null && news == 0)
            {
                quiet++;
                free += taken == 0 ? 1 : 0;
            }
        }

        heard.ForEach(static subscription => subscription.Dispose());
        Assert.True(quiet > 100, $"{quiet} frames without news");
        Assert.True(free > quiet * 0.85, $"only {free} of {quiet} frames without news take no memory");
    }
}
