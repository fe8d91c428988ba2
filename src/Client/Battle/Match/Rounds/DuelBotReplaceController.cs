using Kesh.Client.Battle.Match.Players;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Core.Rooms;

namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>Replaces a player who leaves a duel. From then on, the duel counts as a battle against a bot.</summary>
public sealed class DuelBotReplaceController(
    BattleContext battleContext, IGameController gameController, SharedState sharedState, BattleManager battleManager,
    Teams teams, IRoomClient rooms, Storage storage)
    : BotReplaceController(gameController, sharedState, battleManager, teams, rooms, storage)
{
    protected override bool IsNeeded => !battleContext.IsBotFight;

    protected override bool ActsAtOnce(SharedPlayerStateInfo? state) => true;

    protected override void OnReplacing(Player player) => battleContext.OnActivateBot();

    protected override void OnReplaced(Player player) => Streams.Raise(UiEvent.BotReplace, player);
}
