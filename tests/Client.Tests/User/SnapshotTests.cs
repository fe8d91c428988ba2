/*
 * Checks what UserInfo makes of the snapshots that the server sends about a player: which values
 * it takes over, which it resets for another player, and how it goes on refilling money between
 * two messages. Tell raises UpdateUserInfo with an Amf tree, and the tests read User straight
 * afterwards, so a snapshot must have been applied when Tell returns. _online holds the account,
 * the content and the clock, which Pass moves on for the tests of refills.
 */
using System.Reflection;
using Kesh.Client.User;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Runtime;
using Kesh.Testing;
using R3;

namespace Kesh.Client.Tests.User;

public sealed class SnapshotTests : IDisposable
{
    private readonly OnlinePlayer _online = new();

    private UserInfo User => _online.User;

    public void Dispose() => _online.Dispose();

    [Fact]
    public void A_login_loads_the_players_whole_state()
    {
        Assert.Equal(_online.State.GetInt("uid"), User.Id.Value);
        Assert.Equal(_online.Storage.GameSettings.DeckSize, User.Deck.Cards.Count);
        Assert.All(User.Deck.Cards, card => Assert.Contains(card, User.AvailCards));
        Assert.Equal(_online.Account.GetMoney((int)MoneyId.Gold), User.Gold.Value);
        Assert.NotEmpty(User.Quests);
        Assert.NotNull(User.Avatar.Value);
        Assert.True(User.IsHardTutorialComplete);
        Assert.True(User.IsMarkedAsViewed(User.Deck.Cards[0].CardId));
    }

    [Fact]
    public void No_data_of_the_previous_player_remains_for_the_next_one()
    {
        // Encoding and decoding gives a separate copy, so that the new uid doesn't end up in the
        // account's own state.
        var newcomer = Amf.Decode(_online.State.Encode());
        newcomer["uid"] = User.Id.Value + 1;
        Tell(new Amf
        {
            ["winStreak"] = 5, ["flawlessFightsCount"] = 6, ["dailyRewardsTime"] = 2e9, ["chestAdResetTime"] = 2e9, ["pvpVideoCounter"] = 3,
            ["appRateTime"] = 2e9, ["appRate"] = 5, ["communityRewards"] = new Amf { ["1"] = 3 },
        });
        var told = Describe();
        // This must hold before anything is reset. If these values had never arrived, the
        // comparison with zeros at the end would pass for the wrong reason.
        Assert.Equal((5, 6, 3, 5, CommunityRewardStatus.Taken), (told.Wins, told.Flawless, told.Videos, told.Stars, told.Gift));

        // The server sends more data about the same player, first without the player's id and then with it. Neither
        // message may reset the other values.
        Tell(new Amf { ["castleLevel"] = 2 });
        Tell(new Amf { ["uid"] = User.Id.Value, ["castleLevel"] = 3 });
        Assert.Equal(told, Describe());

        Tell(newcomer);
        Assert.Equal((0, 0, 0, 0, CommunityRewardStatus.New, DateTime.MinValue, DateTime.MinValue), Describe());

        (int Wins, int Flawless, int Videos, int Stars, CommunityRewardStatus Gift, DateTime Bonus, DateTime Chest) Describe() => (
            User.WinStreak.Value, User.FlawlessFightsCount.Value, User.DuelVideoBonus.Counter.CurrentValue, User.AppRate,
            User.CommunitiesStatuses.GetValueOrDefault(1), User.DailyRewardsTime.Value, User.ChestAdResetTime.Value);
    }

    /// <summary>
    /// When another player logs in, every ReactiveProperty of UserInfo except the id must have the same value as on a
    /// new device. The test also finds properties that are added later.
    /// </summary>
    [Fact]
    public void Every_single_value_is_reset_for_the_next_player()
    {
        var newcomer = new UserInfo(_online.Time, new PersistentSettings());
        newcomer.SetStorage(_online.Storage);
        // The declared type must be exactly ReactiveProperty<>, so a property of another type,
        // such as ReadOnlyReactiveProperty<>, isn't collected. The id is left out because the two
        // players have different ones.
        var values = typeof(UserInfo).GetProperties().Where(static property => property.PropertyType is { IsGenericType: true } type
            && type.GetGenericTypeDefinition() == typeof(ReactiveProperty<>) && property.Name != nameof(UserInfo.Id)).ToList();
        foreach (var value in values)
        {
            switch (value.GetValue(User))
            {
                case ReactiveProperty<int> number:
                    number.Value += 7;
                    break;
                case ReactiveProperty<bool> flag:
                    // The flag is set against the newcomer's value, not flipped from its own. If
                    // the user had true and the newcomer false, a flip would give false, and a
                    // missing reset would go unnoticed.
                    flag.Value = !(bool)Read(newcomer, value)!;
                    break;
                case ReactiveProperty<DateTime> time:
                    time.Value = _online.Time.UtcNow;
                    break;
                case ReactiveProperty<string> text:
                    text.Value = "x";
                    break;
                case ReactiveProperty<IAvatarPart?> look:
                    look.Value = _online.Storage.GetAvatar(0);
                    break;
                default:
                    // A property of a new kind must fail here. If it were skipped, it would stay
                    // untouched, and the comparison below could pass although nothing resets it.
                    Assert.Fail($"{value.Name} is of a kind that this test doesn't know");
                    break;
            }
        }

        User.Clear();
        User.SetStorage(_online.Storage);
        // The message contains only an id, so the values compared next can't come from the
        // server's data and must stem from the reset.
        Tell(new Amf { ["uid"] = User.Id.Value + 1 });
        // Each entry has the form "Name: value", so that a failure shows which property kept the
        // old player's value.
        Assert.Equal(Describe(newcomer), Describe(User));

        string[] Describe(UserInfo user) => [.. values.Select(value => $"{value.Name}: {Read(user, value)}")];

        static object? Read(UserInfo user, PropertyInfo value) => value.PropertyType.GetProperty("Value")!.GetValue(value.GetValue(user));
    }

    [Fact]
    public void New_data_about_a_card_also_applies_to_the_decks_that_contain_it()
    {
        var id = User.Deck.Cards[1].CardId;
        Tell(new Amf { ["cards"] = new Amf { [$"{id}"] = new Amf { ["count"] = 5, ["level"] = 3 } } });
        Assert.Equal((5, 3), (User.Deck.Cards[1].Count, User.Deck.Cards[1].LevelIndex));
        // Equal numbers wouldn't be enough: the deck must hold the very object of the card
        // collection, so that a later change reaches both.
        Assert.Same(User.AvailCards[0], User.Deck.Cards[1]);
    }

    /// <summary>
    /// The game reads a new list of taken rewards. If it emptied the old list first, open windows would react as if no
    /// reward had been taken.
    /// </summary>
    [Fact]
    public void Taken_rewards_stay_taken_while_a_new_state_is_read()
    {
        Tell(Taken(10, 20));
        var changes = 0;
        // The first list is told before the subscription, so its additions aren't counted. Inside
        // the callback, 10 must be there at every change, which wouldn't be so if the list were
        // emptied and filled again.
        using var watch = User.CollectedBattlePassRewards.Changes.Subscribe(_ =>
        {
            changes++;
            Assert.Contains(10, User.CollectedBattlePassRewards);
        });
        Tell(Taken(10, 20));
        Assert.Equal(0, changes);
        // From 10 and 20 to 10 and 30 takes two changes, one removal and one addition. Telling the
        // same list again, as above, must cause none.
        Tell(Taken(10, 30));
        Assert.Equal((2, "10 30"), (changes, string.Join(' ', User.CollectedBattlePassRewards.Order())));

        static Amf Taken(params int[] points)
        {
            var free = Amf.NewArray();
            Array.ForEach(points, stage => free[$"{stage}"] = 1);
            return new Amf { ["battlePassRewardCollected"] = new Amf { ["free"] = free, ["premium"] = Amf.NewArray() } };
        }
    }

    [Fact]
    public void Unknown_ids_are_ignored()
    {
        var unknown = new Amf { ["99999"] = 1 };
        Tell(new Amf
        {
            ["money"] = unknown, ["moneyEarned"] = unknown, ["items"] = unknown, ["emoji"] = unknown, ["quests"] = unknown, ["offers"] = unknown,
            ["bankChests"] = unknown, ["adventures"] = unknown, ["challenges"] = unknown, ["mail"] = unknown,
            ["regeneration"] = new Amf { ["money"] = unknown },
            ["cards"] = unknown, ["decks"] = new Amf { ["1"] = new Amf { ["1"] = 99999 } }, ["castleLevel"] = 7,
        });
        // The message replaces these lists, and its unknown entries are dropped, so nothing is
        // left. The castle level shows that the valid part of the same message still counts.
        Assert.Empty(User.Quests);
        Assert.Empty(User.Deck.Cards);
        Assert.Equal(7, User.CastleLevel.Value);
    }

    [Fact]
    public void A_refill_continues_between_snapshots_and_stops_at_the_maximum()
    {
        var type = _online.Storage.MoneyTypes.Values.First(type => type.Behaviour is MoneyType.Regenerative);
        var refill = (MoneyType.Regenerative)type.Behaviour!;
        var (cap, amount) = (User.GetSkill(refill.CapSkill!.Code), User.Money[type.Code]);
        // The cap holds two full parts and a last one of 1. If a part is 5, the cap is 11, and the
        // amounts are 0, 5, 10 and 11, reached after three periods.
        cap.Value = (refill.ValueRegen * 2) + 1;
        var start = (_online.Time.UtcNow - DateTime.UnixEpoch).TotalSeconds;
        Tell(new Amf
        {
            ["money"] = new Amf { [$"{type.Code}"] = 0 },
            ["regeneration"] = new Amf { ["money"] = new Amf { [$"{type.Code}"] = start } },
        });
        var period = TimeSpan.FromSeconds(refill.SecondsToRegen);

        // The last part takes a full period, too.
        Assert.Equal(DateTime.UnixEpoch.AddSeconds(start) + (3 * period), User.MoneyRegeneration[type.Code].RecoveryFinishTime.Value);
        _online.Pass(period / 2);
        Assert.Equal(0, amount.Value);
        _online.Pass(period);
        Assert.Equal(refill.ValueRegen, amount.Value);

        // The home screen shows how much comes next. Now that is only what is missing.
        _online.Pass(period);
        Assert.Equal(1, User.MoneyRegeneration[type.Code].NextAppendValue.Value);
        _online.Pass(period * 20);
        // The second long wait shows that the amount stays at the cap. With nothing left to add,
        // the next amount is 0 and its time is DateTime.MinValue.
        _online.Pass(period * 20);
        Assert.Equal(cap.Value, amount.Value);
        Assert.Equal((0, DateTime.MinValue), (User.MoneyRegeneration[type.Code].NextAppendValue.Value, User.MoneyRegeneration[type.Code].NextAppendTime.Value));
    }

    [Fact]
    public void The_last_part_of_a_refill_takes_a_full_period_however_often_the_server_sends_the_state()
    {
        var type = _online.Storage.MoneyTypes.Values.First(type => type.Behaviour is MoneyType.Regenerative);
        var refill = (MoneyType.Regenerative)type.Behaviour!;
        // The cap is one part, and the amount told below is 1 less. If a part is 5, the player has
        // 4 of 5, and the last refill brings only 1.
        User.GetSkill(refill.CapSkill!.Code).Value = refill.ValueRegen;
        var start = (_online.Time.UtcNow - DateTime.UnixEpoch).TotalSeconds;
        for (var i = 0; i < 2; i++)
        {
            Tell(new Amf
            {
                ["money"] = new Amf { [$"{type.Code}"] = refill.ValueRegen - 1 },
                ["regeneration"] = new Amf { ["money"] = new Amf { [$"{type.Code}"] = start } },
            });
        }

        var period = TimeSpan.FromSeconds(refill.SecondsToRegen);
        // After 0.9 periods nothing may have come, and after 1.1 the money is full. The same
        // snapshot told twice may thus neither bring the last part forward nor put it off.
        _online.Pass(period * 0.9);
        Assert.Equal(refill.ValueRegen - 1, User.Money[type.Code].Value);
        _online.Pass(period * 0.2);
        Assert.Equal(refill.ValueRegen, User.Money[type.Code].Value);
    }

    [Fact]
    public void A_player_with_all_cards_is_read_within_five_milliseconds_and_allocates_nothing_at_rest()
    {
        _online.Arrange(player =>
        {
            foreach (var (id, card) in _online.Storage.Cards)
            {
                if (card.ShowInDeck)
                {
                    player.AddCards(id, 10);
                }
            }
        });
        // The snapshot is decoded outside the measured function, so the limit covers only what
        // Tell sets off.
        var snapshot = Amf.Decode(_online.State.Encode());
        var milliseconds = Steady.FindLeast(
            () =>
            {
                var start = CpuClock.Milliseconds;
                Tell(snapshot);
                return CpuClock.Milliseconds - start;
            },
            enough: 5);
        Assert.InRange(milliseconds, 0, 5);
        Assert.Equal(0, Allocations.OfSteady(_online.Tick));
    }

    private static void Tell(Amf snapshot) => Streams.Raise(SyncEvent.UpdateUserInfo, snapshot);
}
