using Kesh.Client.Battle.Match.Results;
using Kesh.Client.Meta.Rewards.Chests;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Content.Economy;

namespace Kesh.Client.Battle.Screens;

/// <summary>
/// Offers a chest after a battle in return for watching a video. Winners get one from time to time, and players who
/// lose repeatedly get a different one. After a draw, the game may offer the chest for players who lose.
/// </summary>
public sealed class FightVideoChest(AppContext app, UserInfo user, Storage storage, FightRewardsContext fight)
{
    private VideoSettings Settings => storage.VideoSettings;

    private bool IsWon => fight.BattleResult == FightResultType.Victory;

    public bool CanBeWatched => app.IsAdAvail.Value && fight.VideoChestAdAllowed && Chest != null && fight.BattleResult switch
    {
        FightResultType.Defeat => IsPast(user.PvpChestHelpOpenTime.Value) && Settings.HelpChestSteps.Contains(user.PvpChestHelpCounter.Value),
        FightResultType.Victory => IsPast(user.PvpChestWinOpenTime.Value),

        // After a draw, there is a chest only if neither of the two kinds was opened recently.
        _ => IsPast(user.PvpChestWinOpenTime.Value) && IsPast(user.PvpChestHelpOpenTime.Value),
    };

    public Lootboxes? Chest => IsWon ? Settings.WinnerChestId : Settings.HelpChestId;

    /// <param name="type">Decides whether the window has a button to continue without the chest.</param>
    /// <param name="onClose">Called when the player has received or declined the chest.</param>
    public void Offer(LootboxWindow.Type type, Action onClose) => ScreenType.Lootbox.Open(new LootboxWindowContext
    {
        Lootbox = Chest, IsShort = true, Type = type, IsAfterWon = IsWon,
        League = storage.FindLeagueByRating(user.RatingMax.Value), OnAfterClose = onClose,
    });

    private bool IsPast(DateTime time) => time < user.Time.UtcNow;
}
