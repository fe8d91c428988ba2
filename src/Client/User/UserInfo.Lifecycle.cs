using Kesh.Client.User.Quests;
using Kesh.Client.User.Snapshot;
using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Core.Chance;

namespace Kesh.Client.User;

/// <content>Initialization, binding of the content, and resets.</content>
public sealed partial class UserInfo
{
    private Storage? _storage;
    private long _newsOf;

    public Storage Storage => _storage ?? throw new InvalidOperationException("The player has no content yet.");

    /// <summary>Whether the content has been set. Before that, <see cref="Storage"/> throws.</summary>
    public bool HasStorage => _storage != null;

    public void Initialize()
    {
        LoadPrefs();
        BattlePassLastSeasonsRewards.Clear();
    }

    /// <summary>
    /// Sets the content. Currencies and counters become new objects, so observers must subscribe to them again.
    /// </summary>
    public void SetStorage(Storage storage)
    {
        if (_storage != storage || QuestTypeToId.Count == 0)
        {
            QuestTypeToId.Clear();
            foreach (var (id, type) in storage.QuestTypes)
            {
                QuestTypeToId[type.IsDaily ? QuestInfo.QuestTypeE.Daily : QuestInfo.QuestTypeE.Season] = id;
            }
        }

        _storage = storage;
        Money.Clear();
        MoneyRegeneration.Clear();
        AdventureCollection.Clear();
        ChallengeCollectionData.Init(storage, this);
        foreach (var (_, type) in storage.MoneyTypes)
        {
            Money[type.Code] = new(0);
            MoneyRegeneration[type.Code] = new();
        }

        Skills.Clear();
        foreach (var (_, skill) in storage.Skills)
        {
            Skills[skill.Code] = new(storage.BaseSkills[skill.Code]);
        }

        // Start with the avatars and frames that every player has, because the server may not send any for a new
        // player.
        AppearanceParts.TakeExpiries(AvailableAvatarsExpireDates, storage.Avatars.Values, Amf.NewArray());
        AppearanceParts.TakeExpiries(AvailableAvatarsFramesExpireDates, storage.AvatarFrames.Values, Amf.NewArray());

        if (storage.GameSettings.DefaultDailyRewardId is { } reward)
        {
            DailyRewardId.Value = reward.Id;
        }
    }

    /// <summary>Clears collections such as cards and quests. Single values stay.</summary>
    public void Clear()
    {
        Decks.Clear();
        AvailCards.Clear();
        Items.Clear();
        ChallengeCollectionData.Reset();
        BankLootboxesInProgress.Clear();
        LootboxCooldown.Clear();
        CardsUsage.Clear();
        MoneyEarned.Clear();
        MoneyRegeneration.Clear();
        Offers.Clear();
        Quests.Clear();
        Money.Clear();
        QuestTypeToId.Clear();
        AdventureCollection.Clear();
        BattlePassLastSeasonsRewards.Clear();
        MailBox.Clear();
        DailyOffers.Clear();
        CollectedBattlePassPremiumRewards.Clear();
        CollectedBattlePassRewards.Clear();
        CollectedRatingRewards.Clear();
        PurchasedBankItems.Clear();
        KeyValue.Clear();
        AdventureMode.Clear();
    }

    /// <summary>
    /// Called when a player logs in. Discards news that was meant for another player, such as a lost duel.
    /// </summary>
    public void KeepNewsOf(long id)
    {
        if (_newsOf != id)
        {
            (_newsOf, LastLeagueSeasonReward, LostBattle) = (id, null, null);
        }
    }

    /// <summary>
    /// Called when another player logs in. Resets several values of the previous player, because
    /// <see cref="SnapshotParts"/> has no defaults for them.
    /// </summary>
    public void ForgetUntold()
    {
        DailyOffersResetTime.Value = DateTime.MinValue;
        (AppRate, AppRateShown, AppRateTime) = (0, 0, DateTime.MinValue);
        CommunitiesStatuses.Clear();
        DuelVideoBonus.Forget();
        AdventureVideoBonus.Forget();
    }

    /// <summary>
    /// Turns the player into a new one with a random id and one empty deck. <see cref="SetStorage"/> must be called
    /// next.
    /// </summary>
    public void Reset()
    {
        Clear();
        Id.Value = SharedRandom.Range(1000, 10000);
        Nick.Value = $"Player{Id.Value}";
        WinCount.Value = 0;
        FightsCount.Value = 0;
        IsMusicOn.Value = true;
        IsSoundOn.Value = true;
        ForceNextFightWithBot.Value = false;
        WinStreak.Value = 0;
        DefeatStreak.Value = 0;
        TutorialPhaseIndex.Value = 0;
        Decks.Add(new DeckInfo());
        PrefsData = new PrefsData();
    }
}
