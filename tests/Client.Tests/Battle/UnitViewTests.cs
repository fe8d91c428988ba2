/*
 * Checks what a UnitView shows: its bar, effects, animations, sides, ghosts and death, and the
 * damage numbers that float near units. Each test builds its own BattleFixture, creates units in
 * it, steps some frames and compares the state before and after. Where no property tells what is
 * visible, the test draws into a DrawList and looks at the vertices or quads. Many tests are about
 * pooling: views and effects are released and handed out again, so nothing of the previous user
 * may remain and no former owner may still touch them.
 */
using System.Numerics;
using Kesh.Client.Battle.View;
using Kesh.Client.Tests.Battle.Match;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Engine.Drawing;
using Kesh.Engine.Skeletons;
using Kesh.Engine.Tree;
using Kesh.Simulation;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Units;

namespace Kesh.Client.Tests.Battle;

public class UnitViewTests
{
    /// <summary>
    /// The dividers depend on the maximum alone: 100 gives 3 of them whether the unit has 100, 1 or
    /// 0 hit points. The fraction is 55 / 110 = 0.5 in the second case. With 1 of 100 the bar shows
    /// 0.05 instead of 0.01, so a living unit keeps a visible rest, while 0 hit points show exactly
    /// 0.
    /// </summary>
    [Theory]
    [InlineData(100, 100, 3, 1f)]
    [InlineData(110, 55, 4, 0.5f)]
    [InlineData(100, 1, 3, 0.05f)]
    [InlineData(100, 0, 3, 0f)]
    public void The_bar_shows_the_hit_points_that_are_left(int max, int hp, int dividers, float fraction)
    {
        using var battle = new BattleFixture();
        var view = battle.CreateUnit("units/pan");
        view.SetMaxHp(max);
        view.SetHp(hp);

        Assert.Equal(dividers, view.HpBar.DividerCount);
        Assert.Equal(fraction, view.HpBar.Fraction);
    }

    /// <summary>
    /// After a hit, the lost hit points stay visible for a moment. A buff that changes the maximum mustn't look like
    /// that.
    /// </summary>
    [Fact]
    public void The_bar_of_a_wounded_unit_shows_no_hit_when_its_maximum_changes()
    {
        using var battle = new BattleFixture();
        var view = battle.CreateUnit("units/pan");
        // 40 of 80 and 50 of 100 are both one half, so the bar must look the same after the second
        // call although the hit points differ.
        Set(80, 40);
        // Waits until the trace of the hit points lost by the first call is gone. Otherwise the
        // count would include it, and the comparison below would start from the wrong picture.
        battle.Step(120);
        var before = CountCorners();
        Set(100, 50);
        Assert.Equal(before, CountCorners());
        // The counterpart: a real loss from 50 to 20 must add corners at once, before any frame
        // passes. It shows that the count does react to the trace.
        view.SetHp(20);
        Assert.True(CountCorners() > before);

        void Set(int max, int hp)
        {
            view.SetMaxHp(max);
            view.SetHp(hp);
        }

        int CountCorners()
        {
            // The number of vertices stands for what is visible, as an additional part of the bar
            // brings additional corners.
            var list = new DrawList();
            ((IDrawn)view.HpBar).Draw(list, DrawScope.For(Matrix3x2.Identity));
            return list.Vertices.Length;
        }
    }

    /// <summary>
    /// Some cards summon other units in the middle of a fight. They must be loaded before, so that the fight runs
    /// smoothly.
    /// </summary>
    [Fact]
    public void Units_that_a_card_summons_are_loaded_before_the_fight()
    {
        using var battle = new BattleFixture();
        var fight = new Node("Fight", battle.Stage.Root).Add(new FightView { Services = battle.Services, Settings = new BattleSettings() });
        var content = new FightContent { Cards = MatchFixture.Fights.Cards };
        // Takes the cards with exactly one kind of summoned unit, and one card for each kind. The
        // pool is counted by prefab below, so two cards with the same prefab but different amounts
        // would contradict each other.
        var summoners = MatchFixture.Fights.Cards.Values.Select(static card => card.Record).Where(static card => card.ReservePrefabs.Count == 1)
            .DistinctBy(static card => card.ReservePrefabs[0].Prefab).ToList();
        // All cards are prepared before anything is counted. Count() also runs through the whole
        // result, so work that is done during the enumeration is finished by then.
        Assert.All(summoners, card => Assert.Equal(2, fight.Prepare(content, [card]).Count()));
        // The pool must hold twice the number that the card summons. A card that summons 3 units
        // needs 6 views.
        Assert.All(summoners, card => Assert.Equal(
            2 * card.ReservePrefabs[0].Count, battle.Pool.Count(battle.Templates.Unit(card.ReservePrefabs[0].Prefab), all: true)));
    }

    /// <summary>
    /// Owners are told apart by object identity, so two plain objects are enough to play two buffs.
    /// NaN as the duration means that the effect doesn't end by itself.
    /// </summary>
    [Fact]
    public void An_effect_stays_until_everything_that_has_added_it_removes_it()
    {
        using var battle = new BattleFixture();
        var view = battle.CreateUnit("units/pan");
        var shield = battle.Templates.Fx("battle/fx/aura-shield");
        var (a, b) = (new object(), new object());
        view.AddFx(shield, a, float.NaN);
        view.AddFx(shield, b, float.NaN);
        // Two owners of the same effect share one instance. Single fails if the second call has
        // added another picture.
        var fx = Assert.Single(view.FxInstances).Fx.Node;

        view.RemoveFx(a);
        // The effect must survive the removal of the first owner for a long time, not just for the
        // current frame.
        battle.Step(300);
        Assert.True(fx.ActiveSelf);

        view.RemoveFx(b);
        Assert.Empty(view.FxInstances);
        Assert.False(fx.ActiveSelf);
    }

    /// <summary>
    /// Two buffs show the same effect. For the momentary buff, the effect ends by itself. For the lasting buff, it must
    /// stay until the buff ends.
    /// </summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void An_effect_of_a_lasting_buff_ends_with_it_even_if_a_momentary_buff_shows_it_too(bool isMomentaryFirst)
    {
        // A duration of 0 lets the effect end by itself, and NaN keeps it. Both orders are tested,
        // because the second call finds an instance that was started with the other duration.
        using var battle = new BattleFixture();
        var view = battle.CreateUnit("units/pan");
        var splash = battle.Templates.Fx("battle/fx/splash");
        var (momentary, lasting) = (new object(), new object());
        view.AddFx(splash, isMomentaryFirst ? momentary : lasting, isMomentaryFirst ? 0f : float.NaN);
        view.AddFx(splash, isMomentaryFirst ? lasting : momentary, isMomentaryFirst ? float.NaN : 0f);
        battle.Step(300);
        Assert.Single(view.FxInstances);

        // The momentary owner is never removed by hand. The list must be empty all the same once
        // the lasting owner is gone.
        view.RemoveFx(lasting);
        Assert.Empty(view.FxInstances);
    }

    /// <summary>
    /// A loop that is requested during a limited animation has to wait for it. With a limit of 20
    /// frames, the first animation still plays after 18 steps and the loop has taken over after 21.
    /// Requesting the same loop twice makes no difference.
    /// </summary>
    [Fact]
    public void Animations_wait_for_each_other()
    {
        using var battle = new BattleFixture();
        var view = battle.CreateUnit("units/pan");
        view.PlayOnce("atack", limitFrames: 20);
        view.PlayLoop("walk");
        view.PlayLoop("walk");
        battle.Step(18);
        Assert.Equal("atack", view.MainAnimation!.Animation);

        battle.Step(3);
        Assert.Equal("walk", view.MainAnimation.Animation);
        // An unknown name must neither throw nor stop the animation that is playing.
        view.PlayOnce("no such animation");
        Assert.True(view.IsMainAnimationPlaying);

        view.PlayOnce("talent", purpose: AnimationPurpose.Talent);
        // Ending is bound to a purpose, so the end of an attack leaves the animation of a talent
        // alone.
        view.EndAnimation(AnimationPurpose.Attack);
        Assert.Equal("talent", view.MainAnimation.Animation);
    }

    /// <summary>The bar is above the heads of opponents' units, and at the feet of the player's own.</summary>
    [Fact]
    public void The_bar_glides_when_a_unit_changes_sides()
    {
        using var battle = new BattleFixture();
        var view = battle.CreateUnit("units/pan");
        var bar = view.HpBar.Node;
        view.ShowFace(UnitView.Face.Back);
        var below = bar.LocalPosition.Y;
        // The first choice of a side puts the bar in place immediately, so a frame later it hasn't
        // moved. Only a later change glides.
        battle.Step(1);
        Assert.Equal(below, bar.LocalPosition.Y);

        view.ShowFace(UnitView.Face.Front);
        var largestStep = 0f;
        for (var i = 0; i < 60; i++)
        {
            var before = bar.LocalPosition.Y;
            battle.Step(1);
            largestStep = MathF.Max(largestStep, MathF.Abs(bar.LocalPosition.Y - before));
        }

        Assert.InRange(bar.LocalPosition.Y, view.Height, view.Height + 0.2f);
        // The lower limit proves that the bar moved, and the upper one that it glided: no frame
        // may cover more than 30% of the way. A jump would cover all of it in a single step.
        Assert.InRange(largestStep, 0.01f, 0.3f * (view.Height - below));
    }

    [Fact]
    public void A_reused_view_keeps_nothing_of_its_previous_unit()
    {
        using var battle = new BattleFixture();
        var deaths = 0;
        // Counts the announcements of a death. PlayDeath is called twice below, but the sound may
        // be requested just once.
        using var heard = Streams.Subscribe<UnitView>(BattleSoundEvent.Death, _ => deaths++);
        var view = battle.CreateUnit("units/pan");
        view.AddFx(battle.Templates.Fx("battle/fx/aura-rage"), this, float.NaN);
        view.SetGhostlyEnabled(true);
        view.GetUp();
        view.Freeze(true);
        view.Sway(15f, seconds: 0.7f);
        view.PlayDeath();
        view.PlayDeath();
        battle.Step(10);
        view.Release();

        var next = battle.CreateUnit("units/pan");
        battle.Step(30);
        // The checks that follow mean something only if the pool has really returned the same
        // view.
        Assert.Same(view, next);
        Assert.Equal(1, deaths);
        Assert.Empty(next.FxInstances);
        Assert.Equal((1f, 0f), (next.Renderer!.Opacity, next.Renderer.FillPhase));
        Assert.True(next.Ring.Node.ActiveSelf && next.HpBar.Node.ActiveSelf);
        // The sway and the revival have changed the transform of the body, and the freeze the
        // speed of its animation. Both must be back at their neutral values.
        Assert.Equal((Matrix3x2.Identity, 1f), (next.Body.LocalMatrix, next.Back.TimeScale));
    }

    /// <summary>
    /// The fade of 0.2 seconds lasts 12 frames. After 5 of them the view is released but still
    /// visible, so a new unit must get another one. After 25 it is free, and it stands again when
    /// it is handed out.
    /// </summary>
    [Fact]
    public void A_released_unit_fades_out_before_its_view_is_used_again()
    {
        using var battle = new BattleFixture();
        var view = battle.CreateUnit("units/pan");
        view.FadeOut(0.2f);
        view.Release();
        battle.Step(5);
        Assert.NotSame(view, battle.CreateUnit("units/pan"));

        battle.Step(20);
        Assert.Same(view, battle.CreateUnit("units/pan"));
        Assert.Equal(UnitView.Presence.Standing, view.State);
    }

    /// <summary>A stunned unit can get further buffs in the frame in which it dies.</summary>
    [Fact]
    public void A_dying_unit_no_longer_sways()
    {
        using var battle = new BattleFixture();
        var view = battle.CreateUnit("units/pan");
        view.Sway(15f, seconds: 0.7f);
        battle.Step(10);
        // Makes sure that the unit was really swaying. Otherwise the zero at the end would prove
        // nothing.
        Assert.NotEqual(0f, view.Body.LocalRotation);

        view.PlayDeath();
        // This call comes after the death has begun and must have no effect, so the rotation is
        // exactly 0 ten frames later.
        view.Sway(15f, seconds: 0.7f);
        battle.Step(10);
        Assert.Equal(0f, view.Body.LocalRotation);
    }

    /// <summary>
    /// The unit starts with 3 figures. Loading the animations for 2 must change the front and the
    /// back alike, or a figure would come back when the unit turns round.
    /// </summary>
    [Fact]
    public void The_figures_of_a_unit_fall_one_by_one()
    {
        using var battle = new BattleFixture();
        var view = battle.CreateUnit("units/chilli");
        Assert.Equal(3, view.Back.Data!.Figures.Count);

        view.LoadSubunitAnimations(2);
        Assert.Equal((2, 2), (view.Front.Data!.Figures.Count, view.Back.Data.Figures.Count));
    }

    /// <summary>
    /// Units share a pool of effects. When the shield of the first unit has ended, the second unit gets the same
    /// object. The first unit must not remove it then.
    /// </summary>
    [Fact]
    public void An_effect_that_has_ended_can_be_used_by_another_unit()
    {
        using var battle = new BattleFixture();
        var (first, second) = (battle.CreateUnit("units/pan"), battle.CreateUnit("units/pan"));
        var shield = battle.Templates.Fx("battle/fx/aura-shield");
        first.AddFx(shield, first, seconds: 5f);
        // Gives the effect back to the pool behind the unit's back, as if it had ended. The first
        // unit still has its entry, which the next check reads.
        first.FxInstances[0].Fx.Release();
        second.AddFx(shield, second, float.NaN);
        var shared = second.FxInstances[0].Fx;
        // The situation under test: both units now refer to one object, but it belongs to the
        // second.
        Assert.Same(first.FxInstances[0].Fx, shared);

        first.RemoveFx(first);
        // Moving the second unit shows whom the effect follows. It must be at the new position
        // after one step.
        second.Node.LocalPosition = new(3f, 2f);
        battle.Step();
        Assert.True(shared.Node.ActiveSelf);
        Assert.Equal(second.Node.LocalPosition, shared.Node.LocalPosition);
    }

    [Theory]
    [InlineData("battle/fx/aura-stun", true)]
    [InlineData("battle/fx/aura-slime", false)]
    public void Stars_circle_around_the_heads_of_tall_and_small_units(string path, bool isAtHead)
    {
        using var battle = new BattleFixture();
        var (golem, spore) = (battle.CreateUnit("units/loaf"), battle.CreateUnit("units/spore"));
        Assert.True(golem.Height > spore.Height + 0.5f);

        // Effects at the head must differ by exactly the difference in height of the two units.
        // Other effects sit equally high on both, so the expected difference is 0.
        Assert.Equal(isAtHead ? golem.Height - spore.Height : 0f, FindHeight(golem) - FindHeight(spore), 0.01f);

        float FindHeight(UnitView unit)
        {
            unit.AddFx(battle.Templates.Fx(path), unit, float.NaN);
            // Converts the height into the unit's own scale. An effect at 2.75 over a unit at 2
            // with a scale of 0.5 is at 0.75 / 0.5 = 1.5. Without the division, differently scaled
            // units couldn't be compared.
            return (unit.FxInstances[0].Fx.Node.LocalPosition.Y - unit.Node.LocalPosition.Y) / unit.Node.LocalScale.Y;
        }
    }

    /// <summary>
    /// The shield would end after 30 frames, but it is cleared at once and another effect takes its
    /// place in the list. The 60 frames go past the planned end of the shield, which must not
    /// remove the newer effect. Removing that one by its own owner must still work.
    /// </summary>
    [Fact]
    public void An_effect_that_ends_after_its_unit_leaves_the_next_units_effects_alone()
    {
        using var battle = new BattleFixture();
        var view = battle.CreateUnit("units/pan");
        view.AddFx(battle.Templates.Fx("battle/fx/aura-shield"), view, seconds: 0.5f);
        view.ClearFx();
        view.AddFx(battle.Templates.Fx("battle/fx/aura-rage"), this, float.NaN);
        var rage = view.FxInstances[0].Fx.Node;
        battle.Step(60);
        Assert.True(rage.ActiveSelf);

        view.RemoveFx(this);
        battle.Step(60);
        Assert.False(rage.ActiveSelf);
    }

    /// <summary>
    /// The label stays hidden until a count is set, so a ghost without buffs shows no number.
    /// </summary>
    [Fact]
    public void A_ghost_shows_how_many_units_strengthen_it()
    {
        using var battle = new BattleFixture();
        var view = battle.CreateUnit("units/pan");
        view.ShowGhost();
        Assert.False(view.BuffCountLabel.Node.IsActive);

        view.SetBuffCount(2);
        Assert.True(view.BuffCountLabel.Node.IsActive);
    }

    [Fact]
    public void A_view_that_has_shown_a_ghost_is_opaque_for_the_next_unit()
    {
        using var battle = new BattleFixture();
        var view = battle.CreateUnit("units/pan");
        view.ShowGhost();
        // Confirms that the ghost is translucent, so that the opacity of 1 below is really a
        // change. The view is initialised again directly here, without a detour through the pool.
        Assert.True(view.Ring.Opacity < 1f && view.Renderer!.Opacity < 1f);

        view.Init(view.Card!);
        view.ShowFace(UnitView.Face.Back);
        Assert.Equal((1f, 1f), (view.Ring.Opacity, view.Renderer!.Opacity));
    }

    /// <summary>A unit may still be falling when its team wins the round.</summary>
    [Fact]
    public void A_falling_unit_doesnt_get_up_to_cheer()
    {
        using var battle = new BattleFixture();
        var view = battle.CreateUnit("units/pan");
        view.PlayDeath();
        battle.Step(10);
        // All three calls must be ignored while the unit falls. The fade would take 24 frames, so
        // after 10 the opacity would be visibly below 1 if it had begun.
        view.Cheer();
        view.PlayDefaultIdle();
        view.FadeOut(0.4f);
        battle.Step(10);

        Assert.Equal("death", view.MainAnimation!.Animation);
        Assert.Equal((UnitView.Presence.Falling, 1f), (view.State, view.Renderer!.Opacity));
    }

    /// <summary>
    /// Two units play the same animations and only one is hit, so the other serves as the
    /// reference. Shortly after the hit their poses differ. After 30 frames they must match
    /// exactly, which they couldn't if the hit had held up the animation.
    /// </summary>
    [Fact]
    public void A_hit_moves_the_figure_without_delaying_its_animation()
    {
        using var battle = new BattleFixture();
        var (hit, other) = (battle.CreateUnit("units/pan"), battle.CreateUnit("units/pan"));
        foreach (var view in (UnitView[])[hit, other])
        {
            view.PlayOnce("atack", limitFrames: 20);
            view.PlayLoop("walk");
        }

        hit.PlayDamageEffect();
        battle.Step(5);
        Assert.NotEqual(Turns(other), Turns(hit));

        battle.Step(25);
        Assert.Equal("walk", hit.MainAnimation!.Animation);
        Assert.Equal(Turns(other), Turns(hit));

        // Returns the horizontal positions of everything that is drawn. They show the unit's pose.
        float[] Turns(UnitView view)
        {
            var list = new DrawList();
            ((IDrawn)view.Renderer!).Draw(list, DrawScope.For(Matrix3x2.Identity));
            return [.. list.Vertices.ToArray().Select(vertex => vertex.Position.X)];
        }
    }

    /// <summary>Opponents show their faces. Units on the player's side show their backs.</summary>
    [Theory]
    [InlineData(UnitView.Face.Front)]
    [InlineData(UnitView.Face.Back)]
    public void The_damage_of_a_unit_hides_neither_its_face_nor_its_bar(UnitView.Face face)
    {
        using var battle = new BattleFixture();
        var view = battle.CreateUnit("units/pan");
        (view.IsOpponent, var isOpponent) = (face == UnitView.Face.Front, face == UnitView.Face.Front);
        view.ShowFace(face);
        view.SetMaxHp(100);
        view.SetHp(50);
        var numbers = new Node("Numbers", battle.Stage.Root).Add(new DamageNumbers());
        numbers.Show(view, view, default, 100, isOpponent ? NumberLook.DamageToFoe : NumberLook.DamageToFriend, weight: 1f);
        // Gives the number time to appear before anything is measured.
        battle.Step(20);

        var (number, bar, figure) = (Measure(numbers), Measure(view.HpBar), Measure(view.Renderer!));
        Assert.True(number.Low > bar.High, $"the number begins at {number.Low}, the bar ends at {bar.High}");
        // Only numbers on the player's own units must also end below the middle of the figure. If
        // the figure reaches from 0 to 150, the number must end below 75.
        Assert.True(isOpponent || number.High < (figure.Low + figure.High) / 2f, $"the number ends at {number.High}, the figure at {figure.High}");
    }

    [Fact]
    public void Numbers_of_units_that_stand_close_together_dont_cover_each_other()
    {
        using var battle = new BattleFixture();
        var numbers = new Node("Numbers", battle.Stage.Root).Add(new DamageNumbers());
        // Each number gets an owner of its own, so the second isn't taken for another hit on the
        // same unit.
        numbers.Show(new object(), null, new Vector2(1f, 1f), 100, NumberLook.DamageToFoe, weight: 1f);
        battle.Step(20);
        var (low, high) = Measure(numbers);
        numbers.Show(new object(), null, new Vector2(1.2f, 1.1f), 100, NumberLook.DamageToFoe, weight: 1f);
        battle.Step(20);
        var both = Measure(numbers);
        // The places are only 0.1 apart in height, so the numbers have to move out of each other's
        // way. If one is 30 high, both together must span more than 42.
        Assert.True(both.High - both.Low > 1.4f * (high - low), $"two numbers are {both.High - both.Low} high, one is {high - low}");
    }

    /// <summary>In crowds, players couldn't see the units behind so many numbers.</summary>
    [Fact]
    public void In_crowds_a_number_appears_when_a_unit_has_lost_much_health()
    {
        using var battle = new BattleFixture();
        var numbers = new Node("Numbers", battle.Stage.Root).Add(new DamageNumbers { Confusion = 1f });
        var (unit, castle) = (new object(), new object());
        // A loss of 0.2 alone isn't enough for a number in a crowd. The second hit brings the
        // total to 0.4, and the number appears.
        Hit(unit, share: 0.2f);
        Assert.Equal(0, CountDrawn());

        Hit(unit, share: 0.2f);
        var drawn = CountDrawn();
        Assert.True(drawn > 0);

        battle.Step(60);
        Assert.Equal(0, CountDrawn());
        // Here a single hit is enough, with a weight of 1.3 and no share given. It must draw as
        // many quads as the two hits of 50 did, which fits a number that adds both up to 100.
        numbers.Show(castle, null, Vector2.One, 100, NumberLook.DamageToFoe, weight: 1.3f);
        battle.Step();
        Assert.Equal(drawn, CountDrawn());

        void Hit(object owner, float share)
        {
            numbers.Show(owner, null, Vector2.One, 50, NumberLook.DamageToFoe, weight: 1f, share);
            battle.Step();
        }

        int CountDrawn()
        {
            var list = new DrawList();
            ((IDrawn)numbers).Draw(list, DrawScope.For(Matrix3x2.CreateScale(100f)));
            return list.QuadCount;
        }
    }

    /// <summary>Fallen units of a crowd have coloured effects. The pool gives the same objects to others.</summary>
    [Fact]
    public void A_coloured_effect_has_its_own_colours_when_it_is_used_again()
    {
        using var battle = new BattleFixture();
        var template = battle.Templates.Fx("battle/fx/death-back")!;
        battle.Services.ShowFx(template, Vector2.Zero, 1f, color: new Rgba(0x8f, 0xdb, 0xff));
        // Waits until the coloured effect has ended and is back in the pool, so that the next call
        // can take it.
        battle.Step(180);
        battle.Services.ShowFx(template, Vector2.Zero, 1f);

        // A count of 1 proves that the second call has used the same object. Only then does the
        // white colour show that the tint was reset.
        Assert.Equal(1, battle.Pool.Count(template, all: true));
        var fx = new List<WorldSkeleton>();
        battle.Stage.Root.GetAllInChildren(fx);
        Assert.Equal(Rgba.White, Assert.Single(fx, static picture => picture.Node.IsActive).Color);
    }

    [Fact]
    public void The_bar_of_a_reused_view_has_the_height_for_its_new_unit()
    {
        using var battle = new BattleFixture();
        var view = battle.CreateUnit("units/chilli");
        view.ShowFace(UnitView.Face.Front);
        var height = view.HpBar.Node.LocalPosition.Y;
        // Leaves one figure of the unit, which could change the height at which the bar sits. The
        // next user has all figures again and must get exactly the first height.
        view.LoadSubunitAnimations(1);
        view.Release();

        var next = battle.CreateUnit("units/chilli");
        next.ShowFace(UnitView.Face.Front);
        Assert.Same(view, next);
        Assert.Equal(height, next.HpBar.Node.LocalPosition.Y);
    }

    /// <summary>Units are drawn smaller when there are many, so none may be counted twice.</summary>
    [Fact]
    public void A_view_that_is_used_again_at_once_is_listed_only_once()
    {
        using var battle = new BattleFixture();
        var shown = new Node("Fight", battle.Stage.Root).Add(new FightView { Services = battle.Services, Settings = new BattleSettings() });
        var input = new FightInput { Content = MatchFixture.Fights, Field = battle.Ground.Geometry, Blue = [new(1, 1, new(0, 0))] };
        // Both fights use the same FightView, and each gives its views back right away. The second
        // one can thus get the view that the first has just released, and the list must not hold
        // it twice.
        new FightSim(input, shown).ReleaseViews();
        new FightSim(input, shown).ReleaseViews();
        Assert.Single(shown.Units);
    }

    /// <summary>
    /// A delay of 0.1 seconds is 6 frames, so 8 steps are enough for both cases. The count of 1
    /// excludes a missing effect as well as a doubled one.
    /// </summary>
    [Theory]
    [InlineData(0f)]
    [InlineData(0.1f)]
    public void A_unit_appears_with_an_effect(float delay)
    {
        using var battle = new BattleFixture();
        var view = battle.CreateUnit("units/pan");
        view.PutAt(new(2f, 1f));
        view.Appear(delay, "battle/fx/appear-foe");
        battle.Step(8);

        Assert.Equal(1, battle.Pool.Count(battle.Templates.Fx("battle/fx/appear-foe")!, all: true));
    }

    /// <summary>Returns the lowest and highest point that is drawn.</summary>
    private static (float Low, float High) Measure(IDrawn drawn)
    {
        // Draws at a scale of 100, so the results are comparable only with each other. Min and Max
        // throw on an empty list, so a test that measures something invisible fails here.
        var list = new DrawList();
        drawn.Draw(list, DrawScope.For(Matrix3x2.CreateScale(100f)));
        var heights = list.Vertices.ToArray().Select(static vertex => vertex.Position.Y).ToList();
        return (heights.Min(), heights.Max());
    }
}
