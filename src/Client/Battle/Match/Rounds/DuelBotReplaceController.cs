using Kesh.Client.Battle.Match.Players;
using Kesh.Core.Events;

namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>From then on the duel is one against a bot.</summary>
public sealed class DuelBotReplaceController(
    BattleContext battleContext, IGameController gameController, SharedState sharedState, BattleManager battleManager)
    : BotReplaceController(gameController, sharedState, battleManager)
{
    protected override bool IsNeeded => !battleContext.IsBotFight;

    protected override bool ActsAtOnce(SharedPlayerStateInfo? state) => true;

    protected override void OnReplacing(Player player) => battleContext.OnActivateBot();

    protected override void OnReplaced(Player player) => Streams.Raise(UiEvent.BotReplace, player);
}
