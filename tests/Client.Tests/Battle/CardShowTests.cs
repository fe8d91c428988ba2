/*
 * Checks what cards show in a fight: areas on the ground, flying things, effects on units, and
 * that all of it ends. Tests of a single part use a BattleFixture with the services from Serve,
 * and the others use ShownFight, which moves the clock, the simulation and the views together.
 * What is visible is mostly read from the pool: instances that exist minus those that rest in it
 * are in use. Many loops wait for a moment whose time depends on the fight, and a limit on frames
 * or distances makes them fail if it never comes.
 */
using System.Numerics;
using System.Text.RegularExpressions;
using Kesh.Client.Battle.View;
using Kesh.Client.Battle.View.Shows;
using Kesh.Client.Foundation.Pools;
using Kesh.Client.Tests.Battle.Match;
using Kesh.Content.Battle;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;
using Kesh.Simulation;
using Kesh.Simulation.Field;
using Kesh.Simulation.Units;
using Kesh.Testing;

namespace Kesh.Client.Tests.Battle;

public sealed class CardShowTests
{
    /// <summary>The talents that the tests show, by the names of the cards for which they were made.</summary>
    private static readonly Dictionary<string, int> TalentIds = new()
    {
        ["pan"] = 11, ["goose"] = 21, ["lid"] = 51, ["soup"] = 61, ["snail"] = 81, ["mole"] = 131, ["fiddler"] = 181, ["oven"] = 191, ["loaf"] = 201,
        ["witch"] = 211,
    };

    /// <summary>
    /// Loaded once and shared by the tests of this class, so a test must not change these records.
    /// </summary>
    private static readonly CardShows Shows = DB.Load(DB.PackedFolder).GetFirst<CardShows>();

    [Theory]
    [InlineData(562, 1000, false)]
    [InlineData(562, 1000, true)]
    [InlineData(1600, 900, false)]
    [InlineData(1600, 900, true)]
    public void An_area_covers_the_same_cells_in_every_window_and_for_both_players(float width, float height, bool isInverted)
    {
        using var battle = new BattleFixture(width, height);
        battle.Ground.IsInverted = isInverted;
        var services = Serve(battle);
        var areas = new Node("Areas", battle.Stage.Root).Add(new GroundAreas(services));
        // A radius of 1 reaches the middles of the neighbouring cells: around (2, 1), columns 0 to
        // 2 and rows 1 to 3. For the other player, this is shown around (7 - 2, 4 - 1) = (5, 3).
        areas.Show(new GroundShow { Picture = "battle-ground/frost", Radius = 1f }, battle.Ground.Geometry.GetLogicPosition(2, 1));

        var area = battle.Stage.Root.GetInChildren<AreaView>()!;
        // The size doesn't include the node's scale, so both are needed for the distance from the
        // middle to an edge.
        var half = area.Size * area.Node.LocalScale / 2f;
        var (row, col) = isInverted ? (5, 3) : (2, 1);
        var (left, right) = (battle.Ground.SlotPositions[row, col - 1], battle.Ground.SlotPositions[row, col + 1]);
        var (front, back) = (battle.Ground.SlotPositions[row - 1, col], battle.Ground.SlotPositions[row + 1, col]);
        Assert.Equal(left.X, area.Node.LocalPosition.X - half.X, 0.15f);
        Assert.Equal(right.X, area.Node.LocalPosition.X + half.X, 0.15f);
        Assert.Equal(front.Y, area.Node.LocalPosition.Y - half.Y, 0.15f);
        Assert.Equal(back.Y, area.Node.LocalPosition.Y + half.Y, 0.15f);
    }

    [Theory]
    [InlineData(562, 1000)]
    [InlineData(1600, 900)]
    public void An_area_at_the_side_of_the_field_ends_with_the_cloth(float width, float height)
    {
        using var battle = new BattleFixture(width, height);
        var areas = new Node("Areas", battle.Stage.Root).Add(new GroundAreas(Serve(battle)));
        // Around column 0, a radius of 2 would reach two columns beyond the field. Only the outer
        // side is cut off, and the inner one still ends at column 2.
        areas.Show(new GroundShow { Picture = "battle-ground/frost", Radius = 2f }, battle.Ground.Geometry.GetLogicPosition(2, 0));

        var area = battle.Stage.Root.GetInChildren<AreaView>()!;
        var half = area.Size.X * area.Node.LocalScale.X / 2f;
        var (outer, inner) = (battle.Ground.SlotPositions[2, 0].X, battle.Ground.SlotPositions[2, 2].X);
        var cell = (inner - outer) / 2f;
        // The cloth ends a little beyond the outer cells, so the cut must be between 0.5 and 0.7
        // of a cell outside the middle of column 0.
        Assert.InRange(area.Node.LocalPosition.X - half, outer - (0.7f * cell), outer - (0.5f * cell));
        Assert.Equal(inner, area.Node.LocalPosition.X + half, 0.15f);
    }

    /// <summary>A fight can run faster than the clock, and then everything that flies must be faster, too.</summary>
    [Theory]
    [InlineData(1f)]
    [InlineData(2f)]
    public void Soup_arrives_when_it_heals(float speed)
    {
        using var fight = new ShownFight("soup", "fighter", speed: speed);
        var soup = fight.Services.Templates.Thing("battle/bullets/soup");
        var arrival = -1;
        for (var frame = 0; fight.Healed < 0 || arrival < 0; frame++)
        {
            Assert.True(frame < 1200, "No unit was healed");
            // A bowl is in the air while fewer rest in the pool than exist. The arrival is the
            // frame in which the last one comes back.
            var wasFlying = fight.Pool.Count(soup) < fight.Pool.Count(soup, all: true);
            fight.Step();
            if (wasFlying && fight.Pool.Count(soup) == fight.Pool.Count(soup, all: true))
            {
                arrival = frame;
            }
        }

        // ShownFight counts its frames from 0 like the loop above, so the numbers can be compared.
        // Two frames of difference are allowed in either direction.
        Assert.InRange(arrival - fight.Healed, -2, 2);
    }

    [Theory]
    [InlineData(1, 0.3f)]
    [InlineData(6, 0.45f)]
    [InlineData(10, 0.1f)]
    public void However_many_things_fly_the_last_one_lands_when_the_talent_has_its_effect(int count, float delay)
    {
        using var fight = new ShownFight("soup", "fighter");
        var things = fight.Stage.Root.GetInChildren<FlyingThings>()!;
        var bowl = fight.Services.Templates.Thing("battle/bullets/soup");
        things.Send(new FlightShow { Picture = bowl.Name, Count = count }, fight.Fight.Units[0], fight.Fight.Units[1], delay);
        var landing = 0f;
        for (var seconds = 0.01f; seconds < 2f; seconds += 0.01f)
        {
            // Only the flying things are moved, in steps of 0.01 seconds, while the fight itself
            // stands still.
            things.Place(0.01f, size: 1f);
            // The time moves on while at least one bowl is out, so it ends as the landing of the
            // last one, however many were sent.
            landing = fight.Pool.Count(bowl) < fight.Pool.Count(bowl, all: true) ? seconds : landing;
        }

        Assert.Equal(delay, landing, 0.03f);
    }

    [Fact]
    public void A_mole_that_began_to_dig_while_the_game_stood_still_has_its_mound_until_it_comes_up()
    {
        using var fight = new ShownFight("mole", "fighter");
        var mound = fight.Services.Templates.Area("battle-ground/mound");
        var mole = fight.Find("mole");
        // The fight runs for half a second within one displayed frame, so the digging begins
        // between two frames. The mound must still be there in the first frame that shows it.
        fight.Step(0.5f);
        Assert.True(mole.IsDigging, "The mole isn't digging after this time");
        while (mole.IsDigging)
        {
            Assert.Equal(1, fight.Pool.Count(mound, all: true) - fight.Pool.Count(mound));
            fight.Step();
        }
    }

    [Fact]
    public void Wings_disappear_together_with_the_mole_that_digs()
    {
        using var fight = new ShownFight("fiddler;mole", "fighter");
        var mole = fight.Find("mole");
        for (var frame = 0; !mole.IsDigging; frame++)
        {
            Assert.True(frame < 600, "The mole never dug");
            fight.Step();
        }

        // Assert.All passes on an empty list, so this makes sure that the mole has effects. They
        // stay on it and are only shrunk to nothing while it digs.
        Assert.NotEmpty(mole.FxInstances);
        Assert.All(mole.FxInstances, static fx => Assert.Equal(Vector2.Zero, fx.Fx.Node.LocalScale));
    }

    [Fact]
    public void Units_are_coloured_exactly_while_slime_slows_them()
    {
        using var fight = new ShownFight("fighter", "snail");
        // The buff is found by its tint, which is also the colour expected below, so the two must
        // be changed together.
        var slime = Shows.Buffs.First(static buff => buff.Value.Tint == "#ffe68c").Key;
        var wasSlow = false;
        for (var frame = 0; frame < 1200; frame++)
        {
            foreach (var unit in fight.Fight.Units.Where(static unit => unit.Hp > 0))
            {
                var isSlow = unit.BuffHolder.Buffs.Any(buff => buff.Card.Id == slime);
                Assert.Equal(isSlow ? new Rgba(0xff, 0xe6, 0x8c) : Rgba.White, ((UnitView)unit.View!).Renderer!.Color);
                wasSlow |= isSlow;
            }

            fight.Step();
        }

        // Without this, the test would also pass if the slime never touched anyone.
        Assert.True(wasSlow);
    }

    [Fact]
    public void A_golem_thinks_of_a_friend_while_it_waits_for_one_but_not_after_the_fight()
    {
        using var fight = new ShownFight("loaf", "loaf");
        var thought = fight.Services.Templates.Fx("battle/fx/aura-lonely")!;
        for (var frame = 0; frame < 30; frame++)
        {
            fight.Step();
        }

        // Blue's golem isn't alone in its column.
        Assert.Equal(["battle/fx/aura-lonely"], fight.View.Units.SelectMany(static unit => unit.FxInstances).Select(static fx => fx.Template.Name));
        fight.Fight.Finish();
        // The thought has no reason to end by itself here, so the end of the fight has to send it
        // back to the pool.
        fight.View.ShowEnd(Team.Red);
        Assert.Equal(fight.Pool.Count(thought, all: true), fight.Pool.Count(thought));
    }

    [Fact]
    public void A_golem_is_heard_when_it_begins_to_wait_alone()
    {
        var heard = new List<string>();
        // The subscription comes before the fight, so that a sound from its very beginning is
        // heard, too.
        using var sounds = Streams.Subscribe<MomentSoundData>(BattleSoundEvent.Moment, moment => heard.Add(moment.Sound));
        using var fight = new ShownFight("loaf", "loaf", isSilent: false);
        for (var frame = 0; frame < 30; frame++)
        {
            fight.Step();
        }

        // One entry after 30 frames means that the sound belongs to the beginning of the wait and
        // isn't repeated while it lasts.
        Assert.Equal(["battle/lonely"], heard);
    }

    [Fact]
    public void A_doubled_blow_is_seen_beside_the_enemy_that_it_hits_even_in_a_crowd()
    {
        using var fight = new ShownFight("pan", "giant", partner: "pan");
        var sign = fight.Services.Templates.Fx("battle/fx/double")!;
        for (var frame = 0; fight.Pool.Count(sign) == fight.Pool.Count(sign, all: true); frame++)
        {
            Assert.True(frame < 1200, "The pan never rang");
            // Pushes the enemy out of the middle of its cell before each frame, so the sign has to
            // follow the shown place and not the cell.
            fight.View.Units.First(static unit => unit.IsOpponent).Aside = new Vector2(0.5f, 0.5f);
            fight.Step();
        }

        var shown = fight.Pool.Node.Children.Single(node => node.Name == sign.Name && node.ActiveSelf);
        var enemy = fight.View.Units.First(static unit => unit.IsOpponent);
        var way = shown.LocalPosition - enemy.Node.LocalPosition;
        Assert.Equal(0.6f, way.X, 0.15f);
        // A unit's height is measured before its scale, so the distance is divided by it. With a
        // height of 1.5 and a scale of 0.8, the sign is expected 2.1 * 0.8 = 1.68 above the feet.
        Assert.Equal(enemy.Height + 0.6f, way.Y / enemy.Node.LocalScale.Y, 0.2f);
    }

    [Fact]
    public void A_blow_that_the_witch_keeps_from_being_doubled_isnt_marked()
    {
        var (isDoubled, isPrevented) = (false, false);
        // A fight without the witch comes first, to show that a doubled blow is recognised at all.
        Watch("giant", 1, 1);
        Assert.True(isDoubled, "No pan ever rang");

        // Whether the witch is in time depends on when the units meet, so they start at different distances.
        for (var distance = 0; !isPrevented; distance++)
        {
            Assert.True(distance < 12, "The witch never stopped a ringing pan");
            // The remainder and the quotient give twelve different pairs of rows. Distance 7, for
            // example, puts the first pan in row 1 and the witch in row 2.
            Watch("witch", distance % 3, distance / 3);
        }

        void Watch(string red, int blueRow, int redRow)
        {
            using var fight = new ShownFight("pan", red, partner: "pan", blueRow: blueRow, redRow: redRow);
            var sign = fight.Services.Templates.Fx("battle/fx/double")!;
            var pans = fight.Fight.Units.Where(static unit => unit.Team == Team.Blue).ToList();
            var enemy = fight.Fight.Units.Single(static unit => unit.Team == Team.Red);
            for (var frame = 0; frame < 1200 && enemy.Hp > 0 && pans.Exists(static pan => pan.Hp > 0); frame++)
            {
                // Both values are taken before the step, so the comparison below is about this one
                // frame.
                var (ringing, signs) = (pans.FindAll(IsRinging), CountSigns());
                fight.Step();
                // Looks for pans that rang before the step, don't ring now and are alive. A pan
                // that died is left out, because its ringing ended with it and not by a blow or
                // the witch.
                if (ringing.FindAll(static pan => pan.Hp > 0 && !IsRinging(pan)) is [_, ..] ended)
                {
                    var hit = ended.Exists(fight.Attackers.Contains);
                    // Attackers holds only the hits of this frame. If a pan stopped ringing with a
                    // hit, a new sign must have appeared, and if it stopped without one, there
                    // must be none.
                    Assert.Equal(hit, CountSigns() > signs);
                    isDoubled |= hit;
                    isPrevented |= !hit;
                }
            }

            int CountSigns() => fight.Pool.Count(sign, all: true) - fight.Pool.Count(sign);
        }
    }

    /// <summary>
    /// Gran Potlid protects herself when the fight begins. A blessing may end before the witch comes.
    /// </summary>
    [Theory]
    [InlineData("lid", true)]
    [InlineData("fighter", false)]
    public void The_witch_breaks_only_blessings_that_her_enemies_have(string enemy, bool isBlessed)
    {
        // The witch may be too far away, so the units start at different distances.
        for (var (distance, isFound) = (0, false); !isFound; distance++)
        {
            Assert.True(distance < 12, $"The witch never silenced an enemy {(isBlessed ? "with" : "without")} a blessing");
            using var fight = new ShownFight("witch", enemy, blueRow: distance % 3, redRow: distance / 3);
            // The group is read from the witch's own talent, so the test follows the content.
            // Single demands that exactly one of its buffs removes a group.
            var broken = MatchFixture.Fights.Talents[TalentIds["witch"]].TargetBuffs.Single(static buff => buff.RemovedGroup != 0).RemovedGroup;
            var silence = fight.Services.Templates.Fx("battle/fx/aura-silence")!;
            var wasBlessed = false;
            // The fight runs until the first silence effect exists, because that is the moment at
            // which the witch has reached an enemy.
            for (var frame = 0; frame < 1200 && fight.Pool.Count(silence, all: true) == 0; frame++)
            {
                // Written anew before each step, so after the loop it tells whether the enemy was
                // blessed just before it was silenced.
                wasBlessed = fight.Fight.Units.Any(unit => unit.Team == Team.Red && unit.BuffHolder.Buffs.Any(buff => buff.Card.Groups.Contains(broken)));
                fight.Step();
            }

            if (fight.Pool.Count(silence, all: true) > 0)
            {
                Assert.Equal(wasBlessed ? 1 : 0, fight.Pool.Count(fight.Services.Templates.Fx("battle/fx/unblessed")!, all: true));
                // A blessing may have run out before the witch came. Such a fight still has to
                // show no broken blessing, but the search goes on until the wanted case has
                // occurred.
                isFound = wasBlessed == isBlessed;
            }
        }
    }

    [Fact]
    public void A_stunned_unit_sways_and_then_stands_upright_again()
    {
        using var fight = new ShownFight("goose", "giant");
        var enemy = fight.View.Units.First(static unit => unit.IsOpponent);
        var (left, right, upright) = (0f, 0f, 0);
        for (var frame = 0; upright < 20; frame++)
        {
            Assert.True(frame < 1200, $"Swayed from {left} to {right} degrees");
            fight.Step();
            var angle = enemy.Body.LocalRotation;
            (left, right) = (MathF.Max(left, angle), MathF.Min(right, angle));
            // Upright frames count only once the unit has swayed, and a swaying body that passes
            // through zero starts the count again. Twenty in a row mean that it has really
            // stopped.
            upright = angle == 0f && left > 0f ? upright + 1 : 0;
        }

        Assert.InRange(left, 14f, 16f);
        Assert.InRange(right, -16f, -14f);
    }

    [Fact]
    public void An_effect_that_a_unit_has_had_is_above_all_units_when_it_appears_on_the_field()
    {
        using var battle = new BattleFixture();
        var effect = battle.Templates.Fx("battle/fx/teleport")!;
        battle.CreateUnit("units/pan").AddFx(effect, this, 0f);
        var picture = battle.Pool.Node.Children.Single(node => node.Name == effect.Name).GetInChildren<Renderer>()!;
        Assert.Equal(SortingLayer.Units, picture.Layer);
        // Waits until the effect rests in the pool, so that the next call can take the same
        // instance.
        for (var frame = 0; battle.Pool.Count(effect) == 0; frame++)
        {
            Assert.True(frame < 600, "The effect doesn't end");
            battle.Step();
        }

        battle.Services.ShowFx(effect, Vector2.Zero, size: 1f);
        // The picture belongs to the first instance. That it is active again proves the reuse, and
        // its layer and order must no longer be those it had on the unit.
        Assert.True(picture.Node.IsActive);
        Assert.Equal((SortingLayer.Effects, 0), (picture.Layer, picture.Order));
    }

    [Fact]
    public void A_unit_that_falls_onto_the_field_raises_dust_when_it_lands()
    {
        using var fight = new ShownFight("fighter", "fighter");
        var (dust, unit) = (fight.Services.Templates.Area("battle-ground/dust"), fight.View.Units[0]);
        unit.Appear(0f, "battle/fx/appear-new");
        for (var frame = 0; frame < 20; frame++)
        {
            // Only the clock and the views move, not the simulation, so the dust can come from
            // nothing but the landing.
            fight.Stage.Loop.Step(1.0 / 60.0);
            fight.View.Place(1f);
            // In frames 0 to 5 there must be no dust yet. By the 20th, exactly one cloud must have
            // been made.
            Assert.True(frame > 5 || fight.Pool.Count(dust, all: true) == 0, "The unit is still in the air");
        }

        Assert.Equal(1, fight.Pool.Count(dust, all: true));
    }

    [Theory]
    [InlineData("oven", "battle-ground/mark")]
    [InlineData("mole", "battle-ground/mound")]
    public void Everything_on_the_field_ends_with_the_fight(string card, string picture)
    {
        using var fight = new ShownFight(card, "fighter");
        var area = fight.Services.Templates.Area(picture);
        for (var frame = 0; fight.Pool.Count(area) == fight.Pool.Count(area, all: true); frame++)
        {
            Assert.True(frame < 1200, $"The {card} never worked");
            fight.Step();
        }

        fight.Fight.Finish();
        fight.View.ShowEnd(Team.Blue);

        // A mole may be under the ground when the fight ends, and it must be visible again.
        Assert.True(fight.Find(card).Body.ActiveSelf);
        Assert.Equal(fight.Pool.Count(area, all: true), fight.Pool.Count(area));
    }

    /// <summary>
    /// Ends fights while things fly, grow or shake. Afterwards, everything must be back in the pool, as it was.
    /// </summary>
    [Theory]
    [InlineData("yeti;ram", "moon;mole;hen")]
    [InlineData("oven;dragon", "hedgehog;snail;barrel")]
    [InlineData("soup;fiddler", "loaf;witch;crow")]
    [InlineData("goose;frog", "snail;ram")]
    public void Nothing_is_left_of_a_fight_that_ends_at_any_moment(string blue, string red)
    {
        // Tries 22 moments, from frame 20 to frame 881, so that fights are cut off in many
        // different states.
        for (var end = 20; end < 900; end += 41)
        {
            // Without needsTalents, cards are found by their figures, and the plain fighter
            // replaces a missing one, so the test isn't skipped when authors change the cards.
            using var fight = new ShownFight(blue, red, needsTalents: false);
            for (var frame = 0; frame < end; frame++)
            {
                fight.Step();
            }

            // The views are copied into a list of their own, because they are examined after the
            // fight view has been told to forget them.
            var units = fight.View.Units.ToList();
            fight.Fight.Finish();
            fight.View.ShowEnd(Team.Blue);
            fight.Fight.ReleaseViews();
            fight.View.Forget();
            // Gives whatever may still fade or fall two and a half seconds to end, without running
            // the fight.
            for (var frame = 0; frame < 150; frame++)
            {
                fight.Stage.Loop.Step(1.0 / 60.0);
                fight.View.Place(1f);
            }

            Assert.Empty(fight.Pool.Node.Children.Where(static node => node.ActiveSelf).Select(node => $"{node} after {end} frames"));
            // A pooled unit is used again as it is, so a shift, scale, turn or hidden body left
            // here would appear on the next card.
            Assert.All(units.Select(static unit => unit.Body), static body => Assert.Equal(
                (Vector2.Zero, Vector2.One, 0f, true), (body.LocalPosition, body.LocalScale, body.LocalRotation, body.ActiveSelf)));
            Assert.All(units, static unit => Assert.Equal((Rgba.White, Rgba.White), (unit.Front.Color, unit.Back.Color)));
            Assert.Equal(Vector2.Zero, fight.Services.Battleground.View.Shake);
        }
    }

    [Fact]
    public void A_bullet_that_lands_is_logged_with_its_effect_except_in_films()
    {
        using var log = new CapturedLog();
        // Both runs write to the same log, so the silent one must come first. After the other, the
        // line would be found in any case.
        foreach (var isSilent in (bool[])[true, false])
        {
            using var fight = new ShownFight("oven", "fighter", isSilent: isSilent);
            for (var frame = 0; frame < 900; frame++)
            {
                fight.Step();
            }

            Assert.Equal(!isSilent, log.Lines.Exists(static line => Regex.IsMatch(line, @"^Bullet \S+/loaf dead, FX\(\S+/hit-crust\) time: 0\.\d+$")));
        }
    }

    [Fact]
    public void Areas_and_flying_things_allocate_nothing()
    {
        using var fight = new ShownFight("soup", "fighter");
        var areas = fight.Stage.Root.GetInChildren<GroundAreas>()!;
        var things = fight.Stage.Root.GetInChildren<FlyingThings>()!;
        var (soup, pan) = (fight.Fight.Units[0], fight.Fight.Units[1]);
        // The records are looked up outside of the measured action, because the queries allocate
        // memory themselves.
        var ice = Shows.Talents.Values.First(static talent => talent.Ground != null).Ground!;
        var bowl = Shows.Talents.Values.First(static talent => talent.Flight != null).Flight!;
        Assert.Equal(0, Allocations.OfSteady(() =>
        {
            areas.Show(ice, soup.LogicPosition);
            things.Send(bowl, soup, pan, 0.5f);
            // The 90 frames last 1.5 seconds, longer than the flight of 0.5, so the bowl has
            // landed before the action ends.
            for (var frame = 0; frame < 90; frame++)
            {
                fight.View.Place(1f);
                fight.Stage.Loop.Step(1.0 / 60.0);
            }
        }));
    }

    /// <summary>Whether a pan's next blow is doubled.</summary>
    private static bool IsRinging(BattleUnit pan) =>
        pan.BuffHolder.Buffs.Any(static buff => Shows.Buffs.GetValueOrDefault(buff.Card.Id)?.End != null);

    /// <summary>
    /// Builds services with the game's own shows, which the fixture leaves out by default. The
    /// separate pool holds only what was made through these services, so counts aren't mixed with
    /// the fixture's own instances. Its callback gives the same services to each unit that it
    /// creates.
    /// </summary>
    private static UnitViewServices Serve(BattleFixture battle, bool isSilent = true)
    {
        var pool = new Node("Own pool", battle.Stage.Root).Add(new SharedPool());
        var services = new UnitViewServices
        {
            Battleground = battle.Ground, Pool = pool, Templates = battle.Templates, Shows = Shows, HpInCell = 25, IsSilent = isSilent,
        };
        pool.Init(instance => instance.Get<UnitView>()?.Construct(services));
        return services;
    }

    /// <summary>
    /// A fight with views. Blue's cards start one behind the other, as do Red's. "fighter" and "giant" stand for any
    /// cards that can be partners or enemies of the others.
    /// </summary>
    private sealed class ShownFight : IFightEvents, IDisposable
    {
        private readonly BattleFixture _battle = new();
        private readonly FightInput _input;
        /// <summary>
        /// Time up to which the fight has run. It grows by what Step is given, so it can be ahead
        /// of the loop's clock.
        /// </summary>
        private float _seconds;
        private int _frame;

        public ShownFight(
            string blue, string red, string partner = "fighter", float speed = 1f, bool isSilent = true, bool needsTalents = true, int blueRow = 1,
            int redRow = 1)
        {
            Services = Serve(_battle, isSilent);
            View = new Node("Fight", _battle.Stage.Root).Add(new FightView { Services = Services, Settings = new BattleSettings() });
            // Shared by both calls of Place, so no two units get the same id. Blue's cards are
            // numbered first.
            var lastId = 0;
            // The fixed seed lets a test meet the same fight each time. Castles have many points,
            // so that a fight isn't over before the awaited moment.
            _input = new FightInput
            {
                Content = MatchFixture.Fights, Field = _battle.Ground.Geometry, Seed = 1, Speed = new FightSpeed { Factor = speed },
                BlueCastleHp = 5000, RedCastleHp = 5000,
                Blue = Place($"{blue};{partner}", blueRow), Red = Place(red, redRow),
            };
            // The fight reports to the view, which shows it, and to this object, which notes who
            // has hit.
            Fight = new FightSim(_input, View, this);

            // Cards stand in column 2, one row further for each name. "fiddler;mole" with the
            // default partner and first row fills rows 1, 2 and 3.
            List<PlacedUnit> Place(string cards, int firstRow) =>
                [.. cards.Split(';').Select((name, row) => new PlacedUnit(++lastId, FindCard(name), new Coords(firstRow + row, 2)) { LevelIndex = 3 })];

            // Other names are looked up by talent, which skips the test if no card has it, or by
            // figure, where the plain fighter steps in.
            int FindCard(string name) => name switch
            {
                "fighter" => _battle.Fighter.Id,
                "giant" => Cards.MaxBy(static card => card.Hp)!.Id,
                _ when needsTalents => FindAble(name).Id,
                _ => (_battle.FindCard($"units/{name}") ?? _battle.Fighter).Id,
            };
        }

        /// <summary>
        /// Sorted by id, so that of several suitable cards the one with the lowest id is taken each
        /// time.
        /// </summary>
        private static IEnumerable<Cards> Cards =>
            MatchFixture.Fights.Cards.Values.Select(static card => card.Record).Where(static card => card.ShowInDeck).OrderBy(static card => card.Id);

        public UnitViewServices Services { get; }

        public FightView View { get; }

        public FightSim Fight { get; }

        public Stage Stage => _battle.Stage;

        public SharedPool Pool => Services.Pool;

        /// <summary>Returns the card with this talent, which authors may have given to another card.</summary>
        private static Cards FindAble(string name)
        {
            var card = Cards.FirstOrDefault(card => card.Talents.Ids.Contains(TalentIds[name]));
            Assert.SkipWhen(card == null, $"No card has the talent of {name} any more");
            return card;
        }

        /// <summary>Displayed frame in which a unit was first healed; -1 before.</summary>
        public int Healed { get; private set; } = -1;

        /// <summary>Units that have hit an enemy in the latest frame.</summary>
        public HashSet<BattleUnit> Attackers { get; } = [];

        void IFightEvents.UnitDamaged(in BattleUnitDamageInfo info)
        {
            // Counts only blows from one unit on another. Damage that lacks either of them is
            // ignored.
            if (info is { Attacker: { } attacker, Receiver: not null })
            {
                Attackers.Add(attacker);
            }
        }

        /// <summary>
        /// Searches both sides, so a name must belong to a card that was placed, and the first unit
        /// with it is returned.
        /// </summary>
        public UnitView Find(string name) => View.Units.First(unit => unit.Card!.Id == FindAble(name).Id);

        /// <param name="seconds">Time since the previous frame. The clock only counts 1/60 of a second.</param>
        public void Step(float seconds = 1f / 60f)
        {
            _battle.Step();
            _seconds += seconds;
            // Hits are reported while RunTo works, so the set has to be emptied before it and
            // keeps the hits of this frame until the next step.
            Attackers.Clear();
            var before = Fight.Units.Sum(static unit => unit.Hp);
            Fight.RunTo(_seconds);
            // The sum of all points rises only if more was healed than lost in this frame. Only
            // the first such frame is kept.
            if (Healed < 0 && Fight.Units.Sum(static unit => unit.Hp) > before)
            {
                Healed = _frame;
            }

            View.Place(_input.Speed.GetShare(_seconds));
            _frame++;
        }

        public void Dispose() => _battle.Dispose();
    }
}
