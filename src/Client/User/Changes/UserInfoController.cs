/*
 * Connects interface, network and sync events to handlers that edit one shared UserInfo. A handler
 * typically checks the request against the player's own data, changes that data, and then raises
 * an event or sends a command. Cards need special care, because the collection, the decks and a
 * window can each hold an object for the same card. The subscriptions live from the constructor
 * until Dispose, which then saves the preferences.
 */
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.User.Commands;
using Kesh.Client.User.Rewards;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Content.Economy;
using Kesh.Content.Facts;
using Kesh.Core.Collections;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.User.Changes;

/// <summary>
/// Carries out what the player does in windows: changes the player's data at once and, for some actions, sends the
/// server a command.
/// </summary>
/// <remarks>
/// If the server refuses a command, nothing is undone here. The server's next snapshot corrects the data.
/// </remarks>
public sealed class UserInfoController : IDisposable
{
    private readonly CompositeDisposable _disposable = [];
    private readonly UserInfo _userInfo;
    private readonly TutorialManager _tutorialManager;
    private readonly GameSettings _gameSettings;
    private readonly Storage _storage;
    private readonly ServerTime _time;
    /// <summary>
    /// Stays false until the first season event has been handled. It holds back only the request to
    /// the server; the local reset can happen on the first event too.
    /// </summary>
    private bool _isBattlePassSeasonInited;

    public UserInfoController(
        UserInfo userInfo, TutorialManager tutorialManager, GameSettings gameSettings, Storage storage, ServerTime time)
    {
        (_userInfo, _tutorialManager, _gameSettings, _storage, _time) = (userInfo, tutorialManager, gameSettings, storage, time);
        // The fields are assigned before this, because subscribing to a reactive property such as
        // Tokens can run its handler at once, and that handler uses _userInfo.
        Streams.AddRange(
            _disposable,
            Streams.Subscribe<int>(UiEvent.ClientHandlerGetFreeLootbox, OnGetFreeLootbox),
            Streams.Subscribe<int>(UiEvent.ClientHandlerAddUserGold, value => userInfo.Gold.Value += value),
            Streams.Subscribe<MoneyCount>(UiEvent.ClientHandlerAddUserMoney, userInfo.AddMoney),
            Streams.Subscribe<Bonus>(UiEvent.ClientHandlerAddUserBonus, userInfo.GiveBonus),
            Streams.Subscribe<BonusInfo>(UiEvent.ClientHandlerAddUserBonusInfo, userInfo.GiveBonusInfo),
            Streams.Subscribe<List<BonusInfo>>(UiEvent.ClientHandlerAddUserBonusList, userInfo.GiveBonusInfoList),
            Streams.Subscribe<DataClickInfo>(UiEvent.ClientHandlerGetBattlePassReward, OnGetBattlePassReward),
            Streams.Subscribe<int>(UiEvent.ClientHandlerAddUserBattlePassScoreIgnoreCap, OnAddScoreIgnoreCap),
            Streams.Subscribe<int>(UiEvent.ClientHandlerGetLeagueReward, OnGetLeagueReward),
            Streams.Subscribe<CardInfo>(UiEvent.ClientHandlerAddUserCard, OnAddUserCard),
            Streams.Subscribe<ItemInfo>(UiEvent.ClientHandlerAddUserItem, userInfo.AddItem),
            Streams.Subscribe(UiEvent.ClientHandlerDailyBonusCollected, () => userInfo.DailyRewardsTime.Value = time.UtcNow),
            Streams.Subscribe(UiEvent.ClientHandlerCheckFightDailyVideo, OnCheckFightDailyVideo),
            Streams.Subscribe(UiEvent.ResetUser, OnResetUser),
            Streams.Subscribe(UiEvent.SaveUserPrefs, userInfo.SavePrefs),
            Streams.Subscribe<GridCellReplaceInfo>(UiEvent.UserReplaceCard, OnUserReplaceCard),
            Streams.Subscribe<GridCellReplaceInfo>(UiEvent.UserReplaceEmoji, OnReplaceEmoji),
            Streams.Subscribe<CardUpgradeData>(UiEvent.UpgradeCard, OnUpgradeCard),
            Streams.Subscribe<FinishCondition>(UiEvent.TutorialNextPhase, HandleTutorialProgress),
            Streams.NetPlayer.Subscribe(OnNetPlayerEvent),
            userInfo.Tokens.Subscribe(OnTokensChanged));
        Watch();
        _disposable.Add(Streams.Subscribe<DateTime>(SyncEvent.BattlePassChanged, OnBattlePassSeasonChanged));
    }

    public void Dispose()
    {
        // Subscriptions end first, so that no handler of this object runs after the final save.
        _disposable.Dispose();
        _userInfo.SavePrefs();
    }

    /// <summary>Shows the player's values in the developers' tools.</summary>
    private void Watch()
    {
        var user = _userInfo;
        foreach (var (name, value) in new[]
        {
            ("Id", user.Id), ("Rating", user.Rating), ("RatingMax", user.RatingMax), ("Gold", user.Gold), ("Gems", user.Gems),
            ("Tokens", user.Tokens), ("EventPoints", user.EventPoints), ("BattlePassScores", user.BattlePassScores),
            ("BattlePassScoresCap", user.BattlePassScoresCap), ("BotId", user.BotId),
        })
        {
            _disposable.Add(value.Subscribe(now => Log.Watch($"UserInfo.{name}", now)));
        }

        // The league follows the highest rating, so losing rating doesn't change it. Without a
        // matching league, the title shown is null.
        _disposable.Add(user.RatingMax.Subscribe(now => Log.Watch("League", _storage.FindLeagueByRating(now)?.Title)));
    }

    private void OnGetFreeLootbox(int lootboxId)
    {
        // An unknown lootbox id is ignored, and no event is raised.
        if (_storage.Lootboxes.TryGetValue(lootboxId, out var lootbox))
        {
            // Stores the moment when the cooldown ends, not its length, and counts from the
            // server's time. With a time stamp of 1000 and a duration of 600, the entry is the
            // time for stamp 1600.
            _userInfo.LootboxCooldown[lootboxId] =
                DateTimeUtils.CreateFromUnixTime(_time.UtcNow.GetUnixTimeStampUtc() + lootbox.Duration);
            Streams.Raise(UiEvent.LootboxCooldownUpdated);
        }
    }

    /// <summary>Marks the reward as taken, but doesn't give its contents to the player.</summary>
    private void OnGetBattlePassReward(DataClickInfo info)
    {
        // CurrentPoints starts as the points that the stage requires, not the player's own points.
        // BpStageData looks up the same number, so the reward of a stage at 300 points is marked
        // by 300, in either the premium or the free list.
        Mark(
            info.Data.IsPremium ? _userInfo.CollectedBattlePassPremiumRewards : _userInfo.CollectedBattlePassRewards,
            info.Data.Parent.CurrentPoints.Value);
        Streams.Raise(SyncEvent.CollectedBattlePassRewardsUpdated);
    }

    /// <summary>
    /// Adds a reward to the list of taken rewards, unless it is already there. After a lost connection, a snapshot may
    /// have added it before the reply arrives.
    /// </summary>
    private static void Mark(ReactiveCollection<int> collected, int reward)
    {
        if (!collected.Contains(reward))
        {
            collected.Add(reward);
        }
    }

    private void OnAddScoreIgnoreCap(int value)
    {
        _userInfo.BattlePassScores.Value += value;
        // Takes the same amount from the tokens, but never more than there are: with 30 tokens and
        // a value of 50, the scores grow by 50 and the tokens drop to 0.
        _userInfo.Tokens.Value -= Math.Min(_userInfo.Tokens.Value, value);
    }

    private void OnGetLeagueReward(int rating)
    {
        // The rating that the reward needs serves as its key. As with the battle pass, this only
        // records the reward.
        Mark(_userInfo.CollectedRatingRewards, rating);
        Streams.Raise(SyncEvent.CollectedRatingRewardsUpdated);
    }

    /// <summary>
    /// Adds copies of a card. If the player didn't own the card, it also joins the active deck if there is room. Cards
    /// from rewards are added with <see cref="UserInfo.AddCard"/> instead.
    /// </summary>
    private void OnAddUserCard(CardInfo card)
    {
        if (_userInfo.FindCard(card.CardId) is { } owned)
        {
            // Only the number of copies grows. The level of the incoming card is ignored, so an
            // upgraded card keeps its level.
            owned.Count += card.Count;
        }
        else
        {
            // The event's object itself is kept, not a clone. If it also joins the deck below,
            // both lists share it, and a change to one shows in the other.
            _userInfo.AvailCards.Add(card);
            if (_userInfo.Deck.Cards.Count < _gameSettings.DeckSize)
            {
                _userInfo.Deck.Cards.Add(card);
            }
        }

        Streams.Raise(SyncEvent.CardsUpdated);
    }

    private void OnCheckFightDailyVideo()
    {
        _userInfo.DuelVideoBonus.Check();
        _userInfo.AdventureVideoBonus.Check();
    }

    private void OnResetUser()
    {
        // The save comes last, so that the stored preferences are those of the reset user.
        _userInfo.Reset();
        _userInfo.SetStorage(_storage);
        _userInfo.SavePrefs();
    }

    private void OnUserReplaceCard(GridCellReplaceInfo data)
    {
        // Takes the player's own card instead of the one in the request, whose level or count may
        // differ. A card that the player doesn't own is skipped silently.
        if (_userInfo.FindCard(data.Replace.Id) is not { } card)
        {
            return;
        }

        var deck = _userInfo.Deck.Cards;
        var place = deck.FindIndex(known => known.CardId == data.Find.Id);
        if (place < 0)
        {
            Log.Error($"Cannot find in deck card with id {data.Find.Id}");
            return;
        }

        // Replaces the card in its place, so the other cards keep their positions.
        deck[place] = card;
        // Sends the ids of the whole deck in order, so it must come after the replacement. The
        // tutorial moves on only when the server accepts the deck.
        new SetUserDeckCommand(_userInfo.DeckIndex.Value, [.. deck.Select(static known => known.CardId)])
        {
            OnSuccess = static _ => Streams.Raise(UiEvent.TutorialNextPhase, FinishCondition.ReplaceDeckCard),
        }.Send();
        Streams.Raise(SyncEvent.CardsUpdated);
    }

    private void OnReplaceEmoji(GridCellReplaceInfo data)
    {
        if (_userInfo.AvailableEmoji.Find(known => known.Id == data.Replace.Id) is not { } emoji)
        {
            return;
        }

        var place = _userInfo.EmojiDeck.FindIndex(known => known.Id == data.Find.Id);
        if (place < 0)
        {
            Log.Error($"Cannot find in deck emoji with id {data.Find.Id}");
            return;
        }

        _userInfo.EmojiDeck[place] = emoji;
        // Sends just the changed slot, counted from 0, whereas the card deck is sent as a whole.
        new EmojiSetSlotCommand(emoji.Id, place).Send();
        Streams.Raise(SyncEvent.EmojiUpdated);
    }

    /// <summary>
    /// Pays for one level and raises it locally before the server replies. OnUpgrade hears false at
    /// once if the card is missing, not owned or can't be upgraded; otherwise it waits for the
    /// server's answer.
    /// </summary>
    private void OnUpgradeCard(CardUpgradeData data)
    {
        // Look up the player's own card, because the card from the window may have an outdated number of copies.
        if (data.CardInfo is not { } asked || _userInfo.FindCard(asked.CardId) is not { } card || !_userInfo.CanUpgrade(card))
        {
            data.OnUpgrade?.Invoke(false);
            return;
        }

        // Both costs depend on the current level, so read them before the level rises. For a card
        // at level index 2, they are the price of going from 2 to 3.
        var (gold, cards) = (card.GetUpgradeGoldCost(), card.GetUpgradeCardCost());
        _userInfo.Gold.Value -= gold;
        card.Count -= cards;
        card.LevelIndex++;

        // Decks and the window may hold separate objects for this card. Copying the final values,
        // instead of subtracting the cost again, keeps the result right even if one of them is the
        // same object as card.
        foreach (var held in _userInfo.Decks.SelectMany(static deck => deck.Cards).Append(asked))
        {
            if (held.CardId == card.CardId)
            {
                (held.LevelIndex, held.Count) = (card.LevelIndex, card.Count);
            }
        }

        _userInfo.SavePrefs();
        new CardUpgradeCommand(card.CardId)
        {
            OnSuccess = reply =>
            {
                Log.Info($"{reply}");
                Streams.Raise(UiEvent.TutorialNextPhase, FinishCondition.UpgradeAnyCard);
                data.OnUpgrade?.Invoke(true);
            },
            OnError = error =>
            {
                Log.Error(error);
                data.OnUpgrade?.Invoke(false);
            },
        }.Send();
    }

    private void HandleTutorialProgress(FinishCondition condition)
    {
        // Events for other conditions are ignored. This lets callers raise TutorialNextPhase after
        // every matching action, such as each upgrade, without knowing the current phase.
        if (!_tutorialManager.TryGetTutorialPhase(out var phase) || phase.FinishCondition != condition)
        {
            return;
        }

        // Raised while the index still points to the finished phase.
        Streams.Raise(UiEvent.TutorialNextPhaseChanging, condition);
        _userInfo.TutorialPhaseIndex.Value++;
        // Sends the index after the increment: finishing phase 4 sends 5. CachedCommands can
        // restore this command if the game stops before the server answers.
        new SetTutorialPhaseCommand(_userInfo.TutorialPhaseIndex.Value).Send();
    }

    private void OnNetPlayerEvent(NetPlayerEventParam message)
    {
        if (message.Type == NetPlayerEvent.BattleFinish)
        {
            // The forced bot battle is used up by any battle that finishes, whatever its result.
            _userInfo.ForceNextFightWithBot.Value = false;
        }
    }

    /// <summary>When the player runs out of tokens, allows the hint about it to appear again.</summary>
    private void OnTokensChanged(int value)
    {
        // StorageHasBeenNotEmpty makes the hint return once per emptying. For the values 5, 0, 0,
        // the 5 sets it, the first 0 clears it together with the shown mark, and the second 0
        // leaves both alone. A start at 0 thus doesn't bring back a hint that was already shown.
        var prefs = _userInfo.PrefsData;
        if (value != 0)
        {
            prefs.StorageHasBeenNotEmpty = true;
        }
        else if (prefs.StorageHasBeenNotEmpty)
        {
            prefs.StorageHasBeenNotEmpty = false;
            prefs.StorageEmptyWarningShown = false;
        }

        _userInfo.SavePrefs();
    }

    /// <summary>
    /// Resets the battle pass when a new season begins, and requests the new state from the server. The first call
    /// doesn't request it, because the login has just delivered it.
    /// </summary>
    private void OnBattlePassSeasonChanged(DateTime start)
    {
        // A start equal to the stored one means the season is already known, so nothing is reset.
        if (start > _userInfo.BattlePassLastSeasonTime.Value)
        {
            _userInfo.HasPremium.Value = 0;
            _userInfo.CollectedBattlePassRewards.Clear();
            _userInfo.CollectedBattlePassPremiumRewards.Clear();
            if (_isBattlePassSeasonInited)
            {
                // The reply's data goes out as an UpdateUserInfo event and isn't applied here.
                new BattlePassCheckSeasonCommand
                {
                    OnSuccess = static reply => Streams.Raise(SyncEvent.UpdateUserInfo, reply["data"]),
                }.Send();
            }

            _userInfo.BattlePassScores.Value = 0;
        }

        _isBattlePassSeasonInited = true;
    }
}
