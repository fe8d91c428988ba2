using Kesh.Client.Foundation.Scene;
using Kesh.Content;
using Kesh.Engine.Clips;
using Kesh.Engine.Drawing;
using Kesh.Engine.StateMachines;
using Kesh.Engine.Tree;

namespace Kesh.Client.Battle.View;

/// <content>The castles and the intro.</content>
public sealed partial class BattlegroundView
{
    private static readonly StateMachine Intro = StateMachine.Parse("""
        {
          "states": {
            "BattleIntro_duel": { "clip": { "events": "0.45:ShowNexuses 1.6:Finish" } },
            "BattleIntro_coop": { "clip": { "events": "0.45:ShowNexuses 1.6:Finish" } }
          }
        }
        """);

    /// <summary>Shows the intro of a battle, in which the castles appear on the empty field.</summary>
    /// <param name="skip">Whether the castles appear at once.</param>
    public void BeginBattle(bool skip)
    {
        HideNexuses();
        StartIntro(_fightMode, showNexus: true, skip);
    }

    /// <param name="showNexus">Whether the castles appear during the intro.</param>
    /// <param name="skip">Whether the end of the intro is shown at once.</param>
    public void StartIntro(FightMode fightMode, bool showNexus, bool skip)
    {
        _showNexus = showNexus;
        _animator.Enabled = true;
        _animator.Speed = 1f;
        _animator.Play(fightMode == FightMode.Coop ? "BattleIntro_coop" : "BattleIntro_duel", skip ? 1f : 0f);
        _animator.Evaluate(0f);
        if (skip && showNexus)
        {
            ShowNexuses();
        }
    }

    /// <summary>Prepares the field for an intro, and stops the current one.</summary>
    public void ResetAnimator()
    {
        _animator.Play("BattleIntro_duel");
        _animator.Evaluate(0f);
        _animator.Enabled = false;
    }

    void IClipListener.OnClipEvent(string name, string parameter)
    {
        AnimationEvent.Value = name;
        if (name == "ShowNexuses" && _showNexus)
        {
            ShowNexuses();
        }
    }

    public void ShowNexuses()
    {
        NexusTop.Show();
        NexusBottom.Show();
    }

    public void HideNexuses()
    {
        LockedArea.Hide();
        NexusTop.Node.ActiveSelf = false;
        NexusBottom.Node.ActiveSelf = false;
    }

    /// <summary>Restores castles that have fallen or are damaged.</summary>
    public void ResetNexuses()
    {
        NexusTop.Reset();
        NexusBottom.Reset();
    }

    /// <summary>Shows a hit on a castle. The spectators on the attacker's side cheer.</summary>
    /// <param name="isTop">Whether it is the opponent's castle.</param>
    /// <param name="share">Remaining hit points of the castle, from 0 to 1.</param>
    public void HitCastle(bool isTop, float share)
    {
        (isTop ? NexusTop : NexusBottom).Hit(share);
        Surroundings?.Cheer(isOwn: isTop);
    }

    /// <summary>Lets one castle fall, or both, at the end of a round.</summary>
    public void ShowRoundResult(bool topFalls, bool bottomFalls)
    {
        _endsAt = Stage.Loop.Clock.Time + EndSeconds;
        if (topFalls)
        {
            NexusTop.Die();
        }

        if (bottomFalls)
        {
            NexusBottom.Die();
        }
    }

    private CastleView ShowCastle(CastleView? known, string skeleton, Sprite stone, int order)
    {
        if (known != null)
        {
            known.SetLook(Stage.Skeletons.Get(skeleton));
            known.Wall.Stone = stone;
            return known;
        }

        var node = new Node("Castle", Node) { ActiveSelf = false };
        var castle = node.Add(new Engine.Skeletons.WorldSkeleton
        {
            Data = Stage.Skeletons.Get(skeleton), Layer = SortingLayer.Units, Order = order,
        });
        var wall = new Node("Wall", node).Add(new CastleWall { Castle = castle, Stone = stone, Layer = SortingLayer.Units, Order = order - 1 });
        var view = node.Add(new CastleView { Skeleton = castle, Wall = wall });
        view.Crashed += (_, _) => Surroundings?.Flicker();
        return view;
    }
}
