/*
 * Turns battle events into changes of the battlefield's look and into sounds. Initialize connects
 * the handlers to the event streams and to the fight view's castle hits. Each handler reads what
 * it needs from the match objects at that moment and passes it on to BattlegroundView, while Tick
 * watches the countdowns. The class keeps nothing but its subscriptions, so Dispose has to undo
 * what Initialize connected.
 */
using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Rounds;
using Kesh.Client.Battle.Match.Squads;
using Kesh.Client.Foundation.Scene;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Battle.View;

/// <summary>
/// Updates the battlefield during a battle: which half belongs to whom, what is hidden, and the state of the castles.
/// </summary>
public sealed class BattlegroundController(
    BattlegroundView ground, FightView fight, BattleContext battleContext, BattleManager battleManager, Teams teams,
    PlayerManager playerManager, SharedState state, BattleSoundController sounds) : IInitializable, ITickable, IDisposable
{
    /// <summary>
    /// Remaining time of a preparation or a fight at which the pot beside the field starts to boil over, in seconds.
    /// </summary>
    private const float LastSeconds = 10f;

    private readonly CompositeDisposable _subscriptions = [];

    public void Initialize()
    {
        // A plain C# event, which _subscriptions doesn't cover, so Dispose removes this handler
        // separately.
        fight.CastleHit += OnCastleHit;
        // Runs before the subscriptions, so that it can't stop an intro which one of them has
        // started.
        ground.ResetAnimator();
        Streams.AddRange(
            _subscriptions,
            Streams.Subscribe(UiEvent.StartIntro, () => ground.BeginBattle(skip: battleContext.IsSkipIntro)),
            Streams.Subscribe(UiEvent.ResetNexuses, ground.ResetNexuses),
            Streams.Subscribe<float>(UiEvent.PlayOpponentFadeOut, ground.LockedArea.Open),
            Streams.Subscribe(NetGlobalEvent.RoundPreparationFinished, HidePlayerArea),
            Streams.Subscribe(UiEvent.TeammateCardBuy, HidePlayerArea),
            Streams.Subscribe<PlayerStartBattleData>(NetPlayerEvent.BattleStarted, _ => OnBattleStarted()),
            Streams.Subscribe<PlayerStartRoundData>(NetGlobalEvent.RoundStarted, OnRoundStarted),
            Streams.Subscribe<PlayerEndRoundData>(NetPlayerEvent.RoundFinished, OnRoundFinished),
            Streams.Subscribe<BuyCardUnitInfo>(UiEvent.BuyCardUnit, _ => HidePlayerArea()),
            Streams.Subscribe<ScreenCardInfo>(UiEvent.CardDragBegin, _ => HidePlayerArea()),
            Streams.Subscribe(SyncEvent.BattleReset, OnBattleReset),
            battleContext.BattlePhase.Subscribe(phase => sounds.SetFightMusic(phase == BattlePhase.RoundFight, ground)));
    }

    public void Dispose()
    {
        fight.CastleHit -= OnCastleHit;
        _subscriptions.Dispose();
        // Comes after the phase subscription has ended, so a late phase change can't start the
        // music again. The scope is the one it was started with.
        sounds.SetFightMusic(isFight: false, ground);
    }

    public void Tick()
    {
        // Preparation takes precedence if both flags are set. With neither, the 0 fails the check
        // below. For example, 9.5 seconds left passes, but exactly 10 or 0 doesn't, and the call
        // is repeated on every tick in between.
        var left = state.IsPreparation ? state.PrepareTimer : state.WaitForRoundFinish ? state.FightTimer : 0f;
        if (left is > 0f and < LastSeconds)
        {
            ground.Surroundings?.BoilOver();
        }
    }

    private void OnBattleStarted()
    {
        // Set this before the mobs appear, because they are the first units on the field.
        ground.IsInverted = !battleContext.NormalAutoPositions;
        ground.PlayerArea.Fade(true, BattlegroundView.AreaSeconds);
    }

    private void HidePlayerArea() => ground.PlayerArea.Fade(false, BattlegroundView.AreaSeconds);

    private void OnRoundStarted(PlayerStartRoundData data)
    {
        // Rounds of other players leave this field unchanged.
        if (teams.IsSelf(data.PlayerId))
        {
            ground.LockedArea.Show(hasLock: battleManager.OpponentSquad.Count == 0, ground.EndLeft);
            sounds.PlayByKey("round-start", ground);
        }
    }

    private void OnRoundFinished(PlayerEndRoundData data)
    {
        // With Nobody as the result, both conditions hold and both castles fall, but the sound
        // below is played once, at the bottom castle.
        ground.ShowRoundResult(
            topFalls: data.RoundResult is FightResultType.Victory or FightResultType.Nobody,
            bottomFalls: data.RoundResult is FightResultType.Defeat or FightResultType.Nobody);
        sounds.PlayByKey("castle-fall", data.RoundResult == FightResultType.Victory ? ground.NexusTop : ground.NexusBottom);
    }

    private void OnCastleHit(bool isTop)
    {
        var (castle, hp, full) = isTop
            ? (ground.NexusTop, playerManager.OpponentCastleHp, playerManager.FullOpponentCastleHp)
            : (ground.NexusBottom, playerManager.CastleHp, playerManager.FullCastleHp);
        // The cast comes before the division, so 30 of 120 points gives 0.25 rather than 0.
        // Negative points count as 0, and a full value of 0 gives 0 instead of a division by zero.
        ground.HitCastle(isTop, full.Value > 0 ? (float)int.Max(0, hp.Value) / full.Value : 0f);
        sounds.PlayByKey("castle-hit", castle);
    }

    /// <summary>Prepares the field for the next battle of an adventure run.</summary>
    private void OnBattleReset()
    {
        var skin = new BattlegroundSkin(battleContext.GetBattlegroundSkin());
        ground.Stage.Art.Load(skin.Folder).Forget("#app# Loading pictures of the next field");
        ground.SetSkin(skin);
        // Stops a running intro, whose ShowNexuses event could otherwise bring the castles back
        // after they are hidden below.
        ground.ResetAnimator();
        ground.HideNexuses();
    }
}
