using Kesh.Client.Battle.Match.Players;
using Kesh.Client.User.Rewards;

namespace Kesh.Client.Battle.Match.Results;

/// <summary>Content of the window with a short summary of a co-op battle's result.</summary>
/// <param name="IsBattleWinner">Whether the player's team has won.</param>
/// <param name="RoundHistory">Winner of each round.</param>
public sealed record CoopFinishContext(
    bool IsBattleWinner, IReadOnlyList<WinnerType> RoundHistory, IReadOnlyList<MoneyInfo> Rewards, Action OnAfterClose);
