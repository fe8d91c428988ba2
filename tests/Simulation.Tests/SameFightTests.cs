/*
 * Checks that a fight's result depends only on its input, mostly by running the same input under
 * different conditions and comparing StateHash, either after each frame or at the end. The
 * conditions include display rates, squad orders, parallel threads, discarded caches, changed
 * content and failing displays. FrozenFights supplies the recorded inputs and runs them, calling
 * back after each frame, while Arena builds small fights from JSON records for the tests of
 * invalid or throwing content. Other tests cover aborts and memory use. Watcher and Hopeless stand
 * in for a display: one counts and checks what it receives, the other throws.
 */
using System.Reflection;
using Kesh.Content;
using Kesh.Content.Battle.Buffs;
using Kesh.Content.Battle.Targeting;
using Kesh.Content.Tests;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Units;
using Kesh.Simulation.Watching;
using Kesh.Testing;

namespace Kesh.Simulation.Tests;

/// <summary>Tests that all players see the same fight, however their games run and display it.</summary>
public class SameFightTests
{
    /// <summary>
    /// The server matches only games with the same fingerprint. The file may look different on each machine, because
    /// Git can change its line ends.
    /// </summary>
    [Theory]
    [InlineData("{ \"a\": { \"death\": 0.5, \"walk\": 1 },\r\n  \"b\": {} }", true)]
    [InlineData("""{"b":{},"a":{"walk":1.0,"death":0.50}}""", true)]
    [InlineData("""{"a": {"death": 0.5, "walk": 1.01}, "b": {}}""", false)]
    [InlineData("""{"a": {"death": 1, "walk": 0.5}, "b": {}}""", false)]
    [InlineData("""{"a": {}, "b": {"death": 0.5, "walk": 1}}""", false)]
    public void Only_other_lengths_of_animations_change_their_fingerprint(string table, bool isSame) => Assert.Equal(
        isSame, AnimationTable.Parse(table).GetFingerprint() == AnimationTable.Parse("""{"a": {"death": 0.5, "walk": 1}, "b": {}}""").GetFingerprint());

    /// <summary>
    /// The parameter is the time between two pictures. A frame of the fight lasts 1/60 second, so
    /// at 7 ms many calls have no new frame to run, while at 250 ms one call may run about 15.
    /// </summary>
    [Theory]
    [InlineData(7)]
    [InlineData(16)]
    [InlineData(33)]
    [InlineData(250)]
    public void A_displayed_fight_runs_exactly_like_one_without_a_display(int frameMilliseconds)
    {
        foreach (var name in FrozenFights.Names)
        {
            var input = FrozenFights.Get(name);
            var hashes = new List<ulong>();
            // The hash is stored after each step, so hashes[0] belongs to frame 1. This is why the
            // comparison below uses Frame - 1.
            FrozenFights.Run(input, fight => hashes.Add(fight.StateHash()));

            var watcher = new Watcher();
            var displayed = new FightSim(input, watcher);
            for (var time = 0; displayed.Frame < hashes.Count && !displayed.IsOver; time += frameMilliseconds)
            {
                // The limit keeps a long display frame from running the fight past the last stored
                // hash.
                displayed.RunTo(time / 1000f, hashes.Count - 1);
                Assert.Equal(hashes[displayed.Frame - 1], displayed.StateHash());
            }

            Assert.Equal(hashes.Count, displayed.Frame);
            displayed.Finish();
            displayed.ReleaseViews();
            // CreateView counts up and Release counts down, so 0 means that the views were
            // released exactly as often as created. The count is valid only after ReleaseViews.
            Assert.Equal(0, watcher.Views);
            Assert.Empty(watcher.Errors);
        }
    }

    /// <summary>Each game gets the four squads in another order.</summary>
    [Fact]
    public void All_four_players_of_a_co_op_battle_see_the_same_fight()
    {
        var input = FrozenFights.Get("crowd 1");
        PlayerSquad[] squads =
        [
            new(Team.Blue, 0, Half(input.Blue, 0)), new(Team.Blue, 1, Half(input.Blue, 1)),
            new(Team.Red, 0, Half(input.Red, 0)), new(Team.Red, 1, Half(input.Red, 1)),
        ];
        // Each row is one player's order of the squads, as indexes into the array above: the
        // player's own squad, the ally's, then the two enemy ones.
        int[][] seats = [[0, 1, 3, 2], [1, 0, 2, 3], [2, 3, 0, 1], [3, 2, 1, 0]];

        var hashes = seats.Select(seat => FrozenFights.Run(input.With(seat.Select(i => squads[i]))).StateHash());
        Assert.Single(hashes.Distinct());

        // Splits a team by even and odd positions: units a, b, c, d become a, c for rest 0 and b,
        // d for rest 1.
        static PlacedUnit[] Half(IReadOnlyList<PlacedUnit> units, int rest) => [.. units.Where((_, i) => i % 2 == rest)];
    }

    [Fact]
    public void Fights_that_run_in_parallel_end_like_single_ones()
    {
        // The expected hashes are computed one after another before any parallel run starts, so
        // that they can't be affected by shared state.
        var alone = FrozenFights.Names.ToDictionary(name => name, name => FrozenFights.Run(FrozenFights.Get(name)).StateHash());

        Parallel.For(0, 60, i =>
        {
            // The names repeat once i reaches their number, so the same fight can also run on
            // several threads at once.
            var name = FrozenFights.Names.ElementAt(i % alone.Count);
            Assert.Equal(alone[name], FrozenFights.Run(FrozenFights.Get(name)).StateHash());
        });
    }

    /// <summary>
    /// The fight groups its units by column only after one has joined, left or changed its column. The fight must be
    /// the same if this happens in every frame.
    /// </summary>
    [Fact]
    public void A_fight_runs_the_same_without_its_caches()
    {
        foreach (var input in Enumerable.Range('a', 26).Select(last => FrozenFights.Get($"crowd {(char)last}")))
        {
            // This second fight runs in step with the normal one: the callback advances it by one
            // frame for each frame of the other. Comparing in each frame shows where a difference
            // begins.
            var forgetful = new FightSim(input);
            FrozenFights.Run(input, fight =>
            {
                // This must come before Step, so that the frame has to group the units by column
                // again.
                forgetful.State.Columns.Invalidate();
                forgetful.Step();
                Assert.Equal(fight.StateHash(), forgetful.StateHash());
            });
        }
    }

    [Fact]
    public void Invalid_units_and_records_are_left_out_with_one_log_line_each_and_the_fight_continues()
    {
        // Each record and three of the five units have one defect. The valid units 1 and 4 face
        // each other, so that the fight has something to continue with.
        var arena = new Arena()
            .Buff(1, """{"choice": "nothing"}""")
            .Buff(2, """{"choice": "ghostly"}""", """{"choice": "auto"}""")
            .Talent(1, """{"castApplyDelay": 1, "conf": {"trigger": {"choice": "fightStart"} } }""")
            .Talent(2, """{"conf": {"trigger": {"choice": "fightStart"}, "targetPredicates": [{"conditions": [{"condition": {"choice": "Relative"} }]}]} }""")
            .Card(1, """{"startBuffs": [1, 2, 77], "talents": [1, 2]}""")
            .Blue(1, 3, 0).Blue(99, 0, 0).Blue(1, 5, 0).Red(1, 3, 0).Red(1, 0, 7)
            .RunTo(200);

        // Units that are left out still use up their ids, so the red unit keeps id 4.
        Assert.Equal([1, 4], arena.Fight.Units.Select(unit => unit.UniqId));
        Assert.NotEmpty(arena.Hits);
        // The order matters: complaints about buffs, talents and cards come first, then those
        // about units. Red columns are mirrored in a field of five columns, so column 7 is
        // reported as 4 - 7 = -3.
        Assert.Equal(
        [
            "No effect for Nothing (CardBuff 1, cardBuff 1)",
            "No buff deactivation for Auto (CardBuff 2, cardBuff 2)",
            "Incorrect Delay or Duration in talent cardTalents 1. (CardTalents 1, cardTalents 1)",
            "Relative Condition Value None is not supported. (CardTalents 2, cardTalents 2)",
            "No CardBuff with id 77 (Cards 1, cards 1)",
            "Unit 2 left out: card 99 at [Row: 0, Col: 0, HasValue: True] is not possible",
            "Unit 3 left out: card 1 at [Row: 5, Col: 0, HasValue: True] is not possible",
            "Unit 5 left out: card 1 at [Row: 0, Col: -3, HasValue: True] is not possible",
        ],
            arena.Log);
    }

    /// <summary>
    /// The fight runs at double speed after its first second. So each later second has about 120 frames instead of 60.
    /// The fast unit strikes the castle all the time.
    /// </summary>
    [Theory]
    [InlineData("""{"attackType": {"choice": "none"}}""", AbortReason.NoDangerousUnits, 120)]
    [InlineData("""{"cardType": "Building"}""", AbortReason.NoDangerousUnits, 120)]
    [InlineData("""{"cardType": "Device"}""", AbortReason.NoDangerousUnits, 120)]
    [InlineData("""{"speed": 0}""", AbortReason.NoDamageToCastles, 181)]
    [InlineData("""{"speed": 20}""", null, 900)]
    public void Only_a_fight_without_progress_asks_to_be_ended(string card, AbortReason? reason, int frame)
    {
        // The first second has 60 frames, and the next half second at double speed has 60 more. So
        // the 1.5 seconds of NoUnitsTimer end at frame 120. The 900 frames of the last case are 1
        // + 840 / 120 = 8 seconds, far beyond both timers.
        var arena = new Arena
        {
            Setup = input => input with
            {
                Abort = new(WaitForDamageTimer: 1f, NoUnitsTimer: 1.5f),
                Speed = new() { BoostTimer = 1f, BoostFactor = 2f },
            },
        }.Card(1, card).Blue(1, 0, 0);

        // The reason must be absent at the given frame and present at most four frames later,
        // which pins down the moment without depending on a single frame.
        Assert.Null(arena.RunTo(frame).Fight.AbortReason);
        Assert.Equal(reason, arena.RunTo(frame + 4).Fight.AbortReason);
    }

    [Fact]
    public void Talents_that_trigger_each_other_do_not_stop_the_fight()
    {
        // A strike triggers the talent, whose buff damages the same enemy and so triggers the
        // talent again. The enemy's second buff blocks the damage, so its death can't end the
        // chain. The fight itself must end it, with one log line.
        var arena = new Arena()
            .Buff(1, """{"choice": "damageImpact", "value": 1}""", """{"choice": "onActivation"}""")
            .Buff(2, """{"choice": "disableChannel", "channels": [{"channel": "TakeDamage"}]}""")
            .Talent(1, """{"conf": {"trigger": {"choice": "onDamageEnemy"}, "targetFilter": {"choice": "Interactor"}, "targetBuffs": [1]} }""")
            .Card(1, """{"talents": [1]}""").Card(2, """{"startBuffs": [2]}""")
            .Blue(1, 3, 0).Red(2, 3, 0)
            .RunTo(34);

        Assert.Single(arena.Log);
        Assert.Equal(100, arena.Unit(2).Hp);
    }

    [Fact]
    public void Steady_frames_allocate_nothing()
    {
        var fight = new FightSim(FrozenFights.GetLasting(40, talents: false));
        // The first 2000 frames aren't measured, so that lists and reused objects can reach their
        // lasting size.
        while (fight.Frame < 2000)
        {
            fight.Step();
        }

        Assert.Equal(0, Allocations.OfSteady(() =>
        {
            for (var i = 0; i < 500; i++)
            {
                fight.Step();
            }
        }));
        // A fight that has ended or stands idle would allocate nothing either. Bullets in flight
        // show that the measured frames had work to do.
        Assert.NotEmpty(fight.Bullets);
    }

    /// <summary>
    /// The fights include talents, deaths and new units, which need memory. So some frames may allocate memory.
    /// </summary>
    [Fact]
    public void At_least_85_of_100_frames_of_a_typical_fight_allocate_nothing()
    {
        var (quiet, frames) = (0, 0);
        foreach (var input in FrozenFights.Names.Select(FrozenFights.Get))
        {
            // The first run isn't measured, because it creates objects that later runs use again.
            FrozenFights.Run(input);
            // No counter reaches this value, so the first frame of a fight never counts as quiet.
            // The memory used to set up the fight lies before it.
            var before = long.MaxValue;
            FrozenFights.Run(input, _ =>
            {
                // The counter covers only this thread, so tests that run at the same time don't
                // disturb it.
                var now = GC.GetAllocatedBytesForCurrentThread();
                frames++;
                quiet += now == before ? 1 : 0;
                before = now;
            });
        }

        // The division rounds down: 8499 quiet frames of 10,000 give 84 and fail.
        Assert.InRange(quiet * 100 / frames, 85, 100);
    }

    /// <summary>
    /// The test removes values of the buff and the talent after the content has been checked. So they cause an
    /// exception during the fight.
    /// </summary>
    [Fact]
    public void A_buff_or_talent_that_throws_is_switched_off_and_the_rest_of_the_frame_runs()
    {
        // Both talents use this text, but only talent 1 is broken later. Talent 2 shows that an
        // intact talent with the same trigger still works.
        const string Cast =
            """
            {"conf": {"trigger": {"choice": "byCooldown", "delay": 9},
            "targetPredicate": {"conditions": [{"invert": true, "condition": {"choice": "BattleState"} }]}, "targetBuffs": [2]} }
            """;
        var arena = new Arena()
            .Buff(1, """[{"choice": "speedReplacer", "absoluteValue": 0}, {"choice": "disableChannel"}]""").Buff(2, """{"choice": "ghostly"}""")
            .Talent(1, Cast).Talent(2, Cast)
            .Card(1, """{"startBuffs": [1, 2], "talents": [1, 2]}""").Blue(1, 2, 0).Blue(1, 2, 1);
        // Setup changes the content after it was read, which gets the null values past the checks.
        // In buff 1 only the second effect is broken, so the first one has already set the speed
        // to 0 when the exception comes.
        arena.Setup = input =>
        {
            ((DisableChannelEffectInfo)input.Content.Buffs[1].Record.Conf.Effects[1].Effects!).Channels = null!;
            ((BattleStateCondition)input.Content.Talents[1].Record.Conf.TargetPredicate.Data.Conditions[0].Condition!).States = null!;
            return input;
        };

        arena.RunTo(60);

        Assert.Equal(60, arena.Fight.Frame);
        // A speed of 1 proves that the first effect of the broken buff was taken back.
        Assert.All(arena.Fight.Units, unit => Assert.Equal((1f, true), (unit.Speed, unit.BuffHolder.Buffs.Count > 1)));
        // Two units have the broken buff and talent, yet each record is logged once. The text
        // after " is off" is cut away because it describes the exception.
        Assert.Equal(["Frame 0: \"cardBuff 1\"", "Frame 3: \"cardTalents 1\""], arena.Log.Select(line => line[..line.IndexOf(" is off")]));
    }

    /// <summary>
    /// The content has the number 77 where the name of an enumeration member is expected. No member has this number,
    /// but the storage reads it anyway. So the fight must ignore the talent or buff.
    /// </summary>
    [Fact]
    public void A_talent_or_buff_with_an_unknown_enumeration_member_is_ignored_with_one_log_line()
    {
        var arena = new Arena()
            .Buff(1, """{"choice": "paramValuesModifier", "items": [{"paramType": "77", "modifier": 1}]}""")
            .Talent(1, """
                {"conf": {"trigger": {"choice": "fightStart"}, "targetPredicates": [{"conditions": [{"condition": {"choice": "Relative", "Value": "77"} }]}]} }
                """)
            .Card(1, """{"startBuffs": [1], "talents": [1]}""").Blue(1, 3, 0)
            .RunTo(60);

        Assert.Equal(
            ["There is no ParamType 77 (CardBuff 1, cardBuff 1)", "There is no Value 77 (CardTalents 1, cardTalents 1)"], arena.Log);
        // The log alone wouldn't prove that the records have no effect.
        Assert.Empty(arena.Added);
    }

    /// <summary>A fight may only use what was read from the content before it began.</summary>
    [Fact]
    public void Content_that_changes_during_a_fight_does_not_affect_it()
    {
        foreach (var name in FrozenFights.Names)
        {
            // The fight gets its own content and storage, because emptying a shared storage would
            // spoil the other fights.
            var input = FrozenFights.Get(name) with { Content = FrozenFights.ReadContent(1, out var storage) };
            // The modifiers of the frozen input belong to other content. They are looked up again
            // by id, so that they too come from the storage that is emptied.
            var modifiers = input.ModifierTalents.Select(talent => input.Content.Talents[talent.Id]).ToList();
            var disturbed = FrozenFights.Run(input with { ModifierTalents = modifiers }, fight =>
            {
                // By frame 2 the fight has begun, so whatever it still reads from the storage
                // would now be empty and change the hash.
                if (fight.Frame == 2)
                {
                    Empty(storage);
                }
            });

            Assert.Equal(FrozenFights.Run(FrozenFights.Get(name)).StateHash(), disturbed.StateHash());
        }

        static void Empty(Storage storage)
        {
            Empty("cards", storage.Cards.Keys);
            Empty("cardTalents", storage.CardTalents.Keys);
            Empty("cardBuff", storage.CardBuffs.Keys);
            Empty("cardBullets", storage.CardBullets.Keys);
            Empty("leagues", storage.Leagues.Keys);

            // Replaces records with ones that have only an id: the ids 1 and 2 give {"1": {"id":
            // 1}, "2": {"id": 2}}. The text is complete before the storage changes, so the keys
            // aren't enumerated during the change.
            void Empty(string template, IEnumerable<int> ids) => storage.AddFileBinary(
                template, Data.Of($"{{{string.Join(", ", ids.Select(id => $"\"{id}\": {{\"id\": {id}}}"))}}}"));
        }
    }

    /// <summary>
    /// One player's game can't display anything, for example because a picture is broken. Its fight must still be the
    /// same as those of the other players, and the fight's other watchers must still receive everything.
    /// </summary>
    [Fact]
    public void A_display_that_always_fails_does_not_affect_the_fight()
    {
        // Each member of the interface must be implemented in GuardedEvents itself. A new member
        // with a default body would otherwise compile without a guard, and its declaring type
        // would be the interface.
        Assert.All(
            typeof(GuardedEvents).GetInterfaceMap(typeof(IFightEvents)).TargetMethods,
            method => Assert.Equal(typeof(GuardedEvents), method.DeclaringType));
        foreach (var name in FrozenFights.Names)
        {
            var input = FrozenFights.Get(name);
            var watcher = DispatchProxy.Create<IFightEvents, Hopeless>();
            var other = new Watcher();

            var fight = FrozenFights.Run(input, null, watcher, other);
            Assert.Equal(FrozenFights.Run(input).StateHash(), fight.StateHash());
            // The second watcher must hear of each frame although the first one throws on each
            // call.
            Assert.Equal(fight.Frame, other.Frames);
        }
    }

    /// <summary>
    /// Throws on every call except CreateView, which returns a view that throws on every call. So
    /// the calls to views are tested too, not just their creation. The class can't be sealed,
    /// because DispatchProxy derives the proxy from it.
    /// </summary>
    private class Hopeless : DispatchProxy
    {
        protected override object? Invoke(MethodInfo? targetMethod, object?[]? args) =>
            targetMethod!.Name == nameof(IFightEvents.CreateView)
                ? Create<IUnitView, Hopeless>()
                : throw new InvalidOperationException(targetMethod.Name);
    }

    /// <summary>
    /// Receives a fight's events like a working display and counts them for the tests.
    /// </summary>
    private sealed class Watcher : IFightEvents
    {
        public int Views { get; private set; }

        public int Frames { get; private set; }

        /// <summary>
        /// Errors that the fight has logged. They include failed assertions of the views, because the fight catches
        /// them.
        /// </summary>
        public List<string> Errors { get; } = [];

        public void Log(FightLogLevel level, string line)
        {
            if (level == FightLogLevel.Error)
            {
                Errors.Add(line);
            }
        }

        public void FrameRun(int frame) => Frames++;

        public IUnitView CreateView(BattleUnit unit)
        {
            Views++;
            return new View(this, unit);
        }

        /// <summary>
        /// A view that behaves as awkwardly as a real display may, while the fight must not depend
        /// on it. Most members do nothing because the tests need only the calls that answer, check
        /// or call back.
        /// </summary>
        private sealed class View(Watcher watcher, BattleUnit unit) : IUnitView
        {
            private bool _isPlaying = true;

            /// <summary>
            /// Each read flips the answer, starting with false. A fight that let the answer
            /// influence its state would get another hash than the one without a display.
            /// </summary>
            public bool IsMainAnimationPlaying => _isPlaying = !_isPlaying;

            public void SetMaxHp(int value)
            {
            }

            /// <summary>
            /// The unit must already have the new value when the view is told. A failed assertion
            /// ends up in Errors.
            /// </summary>
            public void SetHp(int value) => Assert.Equal(unit.Hp, value);

            public void ShowSide()
            {
            }

            public void LoadSubunitAnimations(int aliveSubunits)
            {
            }

            public void SetGhostlyEnabled(bool enabled)
            {
            }

            public void Jump()
            {
            }

            public void PlayLoop(string name)
            {
            }

            /// <summary>
            /// Calls back into the unit before the fight's own call has returned, as if the
            /// animation had ended at once.
            /// </summary>
            public void PlayOnce(string name, int limitFrames, AnimationPurpose purpose) => unit.ResumeAnimation();

            public void EndAnimation(AnimationPurpose purpose)
            {
            }

            public void PlayIdleToWalk()
            {
            }

            public void PlayDamageEffect()
            {
            }

            public void PlayDeath()
            {
            }

            public void PlayFadeOut()
            {
            }

            public void PlayFadeIn()
            {
            }

            public void FadeFx(float outSeconds, float inSeconds)
            {
            }

            public void AddFx(in FxPaths fx, object owner, float seconds)
            {
            }

            public void RemoveFx(object owner)
            {
            }

            public void UpdateFx()
            {
            }

            public void ClearFx()
            {
            }

            public void SetAnimationSpeed(float speed)
            {
            }

            /// <summary>
            /// A view released twice would make the count negative, which the test for 0 also
            /// catches.
            /// </summary>
            public void Release() => watcher.Views--;
        }
    }
}
