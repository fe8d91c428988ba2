using Kesh.Client.Battle.Match.Results;
using Kesh.Client.Meta.Rewards.Chests;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Content.Economy;

namespace Kesh.Client.Battle.Screens;

/// <summary>A chest for a video after a fight: one for winners now and then, one for those who lose again and again.</summary>
public sealed class FightVideoChest(AppContext app, UserInfo user, Storage storage, FightRewardsContext fight)
{
    private VideoSettings Settings => storage.VideoSettings;

    private bool IsLost => fight.BattleResult == FightResultType.Defeat;

    public bool CanBeWatched => app.IsAdAvail.Value && fight.VideoChestAdAllowed && Chest != null && fight.BattleResult switch
    {
        FightResultType.Defeat => IsPast(user.PvpChestHelpOpenTime.Value) && Settings.HelpChestSteps.Contains(user.PvpChestHelpCounter.Value),
        FightResultType.Victory => IsPast(user.PvpChestWinOpenTime.Value),

        // It comes as often as the winners' chest, but it is the other one.
        _ => IsPast(user.PvpChestWinOpenTime.Value) && IsPast(user.PvpChestHelpOpenTime.Value),
    };

    public Lootboxes? Chest => IsLost ? Settings.HelpChestId : Settings.WinnerChestId;

    /// <param name="type">With or without a button to go on without it.</param>
    /// <param name="onClose">Runs when the player has his chest, or wants none.</param>
    public void Offer(LootboxWindow.Type type, Action onClose)
    {
        var isWon = fight.BattleResult == FightResultType.Victory;
        ScreenType.Lootbox.Open(new LootboxWindowContext
        {
            Lootbox = isWon ? Settings.WinnerChestId : Settings.HelpChestId, IsShort = true, Type = type, IsAfterWon = isWon,
            League = storage.FindLeagueByRating(user.RatingMax.Value), OnAfterClose = onClose,
        });
    }

    private bool IsPast(DateTime time) => time < user.Time.UtcNow;
}
