using System.Numerics;
using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Rounds;
using Kesh.Client.Battle.View;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;
using Kesh.Engine.Demos;
using Kesh.Testing;

namespace Kesh.Client.Tests.Game.Lines;

/// <summary>
/// A watched game, whose player uses their hand hastily in co-op battles, also during their partner's turn. In most of
/// their own turns, the player pauses before the end, looks at their hand and places one more card.
/// </summary>
public sealed class HastyPartner(SeparateGameSetup setup) : SeparateGame(setup, isWatched: true)
{
    /// <summary>What the game reports when the player has found their hand complete.</summary>
    public const string Complete = "hand is complete";

    /// <summary>Time at the end of a turn in which the player only looks at their hand, in seconds.</summary>
    private const float LookSeconds = 11f;

    private static readonly int Rest = (int)(2 / SeveralGames.FrameSeconds);

    private Random _chance = new(0);
    private IEnumerator<int>? _play;
    private int _pause;

    private SharedPlayerStateInfo? Own => Battle?.Get<SharedState>() is { IsPreparation: true } state ? state.GetState(Battle.Get<Teams>().Self) : null;

    /// <summary>Whether the player has their turn and hasn't said that they are ready.</summary>
    private bool IsOnTurn => Own is { IsPicked: true, IsReadyForFight: false };

    public override void Step(double seconds)
    {
        base.Step(seconds);
        if (Battle == null)
        {
            (_play, _pause) = (null, 0);
        }
        else if (--_pause <= 0)
        {
            _play ??= Play().GetEnumerator();
            _pause = _play.MoveNext() ? _play.Current : int.MaxValue;
        }
    }

    public override void Do(string what)
    {
        if (what == "look at the field")
        {
            // The places where the player sees the units, which isn't always where the game has them.
            var field = Battle!.Get<BattlegroundView>();
            Tell("sees " + string.Join(' ', Battle!.Get<BattleManager>().Squad.OrderBy(static unit => unit.UniqId)
                .Select(unit => unit.View is { } view && field.GetCoords(view.Node.LocalPosition) is var at ? $"{unit.UniqId}@{at.Row}{at.Col}" : "nothing")));
        }
        else if (what.StartsWith("hurry ", StringComparison.Ordinal))
        {
            _chance = new Random(int.Parse(what[6..], null));
            Stage.Size = _chance.Next(2) == 0 ? new Vector2(1600, 900) : new Vector2(750, 1334);
        }
        else
        {
            base.Do(what);
        }
    }

    /// <summary>Plays a battle. Returns the number of frames to run after each step.</summary>
    private IEnumerable<int> Play()
    {
        var hand = new ScriptedHand(Stage);
        while (true)
        {
            while (Own is not { IsReadyForFight: false } || HastyPlacer.Cards.Count == 0)
            {
                if (ScreenType.FightFinish.IsOpened())
                {
                    Streams.Raise(UiEvent.FightModeReturnToBase);
                    yield break;
                }

                yield return 1;
            }

            // The cards are still being dealt, or leave the hand at the end of a turn.
            yield return Rest;
            if (Own == null || HastyPlacer.Cards.Count == 0)
            {
                continue;
            }

            var look = _chance.Next(3) > 0 ? LookSeconds : 0f;
            var (hasty, actions) = (new HastyPlacer(() => Battle!) { MayFight = look == 0f }, new List<QuickAction>());
            while (Own is { IsReadyForFight: false } own && (!own.IsPicked || own.PickTimer > look))
            {
                actions.Add(hasty.Choose(_chance));
                foreach (var frames in hand.Act(actions[^1]))
                {
                    yield return frames;
                }
            }

            if (look > 0f && IsOnTurn)
            {
                yield return Rest;
                var fault = ScreenType.BattleCardInfo.IsOpened() ? "the details of a card are open" : hasty.FindFaultInHand();
                if (fault == null)
                {
                    foreach (var frames in hasty.PlaceNext(hand, Rest, found => fault = found))
                    {
                        yield return frames;
                    }
                }

                Tell(fault == null ? Complete : $"fault: {fault} after{string.Concat(actions.Select(static action => $"\n   {action}"))}");
            }

            while (IsOnTurn)
            {
                yield return 1;
            }
        }
    }
}
