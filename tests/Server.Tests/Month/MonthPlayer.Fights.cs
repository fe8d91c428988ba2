/*
 * Plays one fight of a given type, from choosing the deck to booking the income in the diary.
 * Fight prepares the server, lets _matches decide the results, and sends each one with the details
 * that Report makes up. Get books the whole income under the type of the fight, and only then can
 * LeaveOutStamps and BookTreasure correct those sums. SetDeck runs before each fight, because new
 * cards, upgrades and quests can change which cards belong in the deck.
 */
using Kesh.Content.Battle;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;

namespace Kesh.Server.Month;

/// <content>The player's fights.</content>
internal sealed partial class MonthPlayer
{
    /// <summary>Number of fights that belong to the tutorial.</summary>
    private const int Lessons = 1;

    /// <summary>Number of the first league whose battlefields have obstacles.</summary>
    private const int FirstLeagueWithObstacles = 3;

    /// <summary>Typical number of modifiers in an adventure run.</summary>
    private const int ModifiersOfRun = 3;

    /// <summary>Returns an opponent for each match of an adventure run. They get stronger during the run.</summary>
    public IEnumerable<Bot> FindAdventureBots()
    {
        var settings = _storage.AdventureSettings;
        var bots = _storage.Bots.Values.Where(static bot => bot.TypeIsAdventure).OrderBy(static bot => bot.TypeAsAdventure!.Difficulty!.Level).ToList();
        // If the difficulty grows after 3 matches, matches 0 to 2 get level 0 and matches 3 to 5
        // get level 1. A setting of 0 keeps the whole run at level 0. A level without a bot of its
        // own gets the last bot of the sorted list, which is the hardest.
        return Enumerable.Range(0, settings.MaxMatches)
            .Select(match => settings.IncDifficultyAfterMatches > 0 ? match / settings.IncDifficultyAfterMatches : 0)
            .Select(level => bots.Find(bot => bot.TypeAsAdventure!.Difficulty!.Level == level) ?? bots[^1]);
    }

    private void Fight(string type)
    {
        // An adventure needs a minimum number of owned cards. With fewer, the evening goes on with
        // a duel, and the diary books it as a duel too, because the type changes before anything
        // uses it.
        if (type == "adventure" && Player.CardIds.Count() < _storage.AdventureSettings.MinDeckSize)
        {
            type = "duel";
        }

        SetDeck();
        var map = 0;
        if (type == "adventure")
        {
            // The first map that the player still has goes into the run. Without one, the id stays
            // 0, and WorthOfTreasure then looks for an item with that id.
            map = Map("items").Content.Where(item => item.Value.IntValue() > 0 && IsMap(item.Key)).Select(static item => int.Parse(item.Key)).FirstOrDefault();
            Ask("adventureStart", ("itemId", map));
        }

        Bot? opponent = null;
        if (type == "duel")
        {
            Ask("matchingStart");
            // The server names the opponent in an event, not in a direct answer. First throws if
            // the search for an opponent hasn't succeeded, so the simulation stops here instead of
            // playing against nobody.
            var match = Messages.SelectMany(static message => message["ev"].ToList()).First(static told => told.GetString("ec") == "matchingSuccess")["data"];
            opponent = _storage.Bots[match["players"]["1"].GetInt("botId")];
        }

        var number = 0;
        // DrawnMatches yields its matches lazily, so the body below runs completely before the
        // next match of an adventure is drawn. A lost match ends the run.
        foreach (var match in _matches.Play(type, this, opponent))
        {
            Pass(type, match.Seconds);
            // The league and the lesson check are read before the result is sent, because the
            // result can change the rating and the number of fights.
            var league = League.Ord;
            var isLesson = State.GetInt("fightsCount") < Lessons && type == "duel";
            var fight = new (string, Amf)[] { ("type", type), ("botId", match.BotId), ("opponentRating", Player.Rating), ("deckIndex", 1) };
            Ask("fightStarted", fight);
            // The tutorial's duel counts as won whatever _matches says. Only IsWon changes; the
            // rounds stay as they were played.
            var result = match with { IsWon = match.IsWon || isLesson };
            // The worth is 0 here because the promised value is added below, split between the
            // fight and its map.
            Get(type, 0, "fightFinish", [.. fight, .. Report(result), ("fightNumber", ++number)]);
            LeaveOutStamps(type);
            BookTreasure(type);
            Diary[type].Promised += WorthOfFight(type, result);
            Diary["maps"].Promised += WorthOfTreasure(map, result);
            if (type == "duel")
            {
                // The league is the one in which the duel began, even if the result has moved the
                // player to another.
                Count(league, match.IsWon || isLesson);
                if (!isLesson)
                {
                    // The lesson is left out, since its result says nothing about the player's
                    // chances.
                    Diary.Duels.Add(match.IsWon);
                }
            }

            if (type == "adventure")
            {
                // Other fights get this from PlayDay, which collects before each fight. A run has
                // several matches, so the player also collects between them.
                TakeAll();
            }
        }

        if (type == "duel")
        {
            var isLost = State.GetInt("defeatStreak") > 0;
            // After a win the player can watch a video for a chest each time. After a defeat the
            // help chest is offered only when its counter stands at one of the configured steps.
            if (!isLost || _storage.VideoSettings.HelpChestSteps.Contains(State.GetInt("pvpChestHelpCounter")))
            {
                Watch(
                    isLost ? "PVPChestHelp" : "PVPChestWin",
                    Worth(isLost ? _storage.VideoSettings.HelpChestId : _storage.VideoSettings.WinnerChestId));
            }
        }

        bool IsMap(string id) => _storage.Items.GetValueOrDefault(int.Parse(id))?.Type is Item.TreasureMapItem;
    }

    /// <summary>
    /// Leaves out the points that a duel has made of the player's stamps, because they aren't a reward.
    /// </summary>
    private void LeaveOutStamps(string type)
    {
        var result = Messages.SelectMany(static message => message["ev"].ToList()).First(static told => told.GetString("ec") == "fightResult")["data"];
        // Get has already booked all new points. If the score rose by 50 and 20 of that came from
        // the doubler, 30 points are taken off and the 20 stay as a reward.
        Diary[type].Points -= result.GetInt("battleScoreDiff") - result.GetInt("bpScoreDoubler");
    }

    /// <summary>
    /// Books the rewards of a map as income from maps, because a fight without a map doesn't give them.
    /// </summary>
    private void BookTreasure(string type)
    {
        if (Messages.SelectMany(static message => message["ev"].ToList())
            .FirstOrDefault(static told => told["data"].ContainsKey("treasureMapBonus")) is not { } result)
        {
            return;
        }

        var (fight, maps) = (Diary[type], Diary["maps"]);
        // Get has counted the fight only, so the use of the map is counted here. Each case below
        // takes an amount from the fight and adds the same amount to the maps, which leaves the
        // total of the day unchanged.
        maps.Times++;
        foreach (var entry in result["data"]["treasureMapBonus"].ToList())
        {
            var amount = entry.GetInt("money");
            switch (entry.GetString("choice"), entry.GetInt("moneyType"))
            {
                case ("money", (int)MoneyId.Gold):
                    (fight.Gold, maps.Gold) = (fight.Gold - amount, maps.Gold + amount);
                    break;
                case ("money", (int)MoneyId.Gems):
                    (fight.Gems, maps.Gems) = (fight.Gems - amount, maps.Gems + amount);
                    break;
                // These tokens move as points, because Points adds them to the score of the battle
                // pass.
                case ("money", (int)MoneyId.DoubleToken):
                    (fight.Points, maps.Points) = (fight.Points - amount, maps.Points + amount);
                    break;
                case ("skill" or "battlePassPoints", _):
                    (fight.Points, maps.Points) = (fight.Points - entry.GetInt("value"), maps.Points + entry.GetInt("value"));
                    break;
                case ("card", _):
                    // Uses the same price per rarity as Holdings, so that exactly the value that
                    // Get booked for these cards moves.
                    var worth = entry.GetInt("count") * Diary.PriceOf($"{_storage.Cards[entry.GetInt("cardId")].Rarity!.Rarity}");
                    (fight.Cards, maps.Cards) = (fight.Cards - worth, maps.Cards + worth);
                    break;
            }
        }
    }

    /// <summary>
    /// Returns most of what the game reports about a match for quests. Who won the rounds and lost how many fighters is
    /// real. The other numbers are typical for a player with a mixed deck.
    /// </summary>
    private (string, Amf)[] Report(Match match)
    {
        var (rounds, damage, squad) = (new List<Amf>(), new List<Amf>(), new List<Amf>());
        var deck = Player.GetDeck().ToList();
        foreach (var (round, (isWon, losses)) in match.Rounds.Index())
        {
            rounds.Add(new Amf { ["winner"] = isWon ? Player.Uid : 2, ["enemyLeftCastleHp"] = isWon ? 0 : 500 });
            squad.Add(new Amf { ["self"] = 1, ["unitId"] = deck[0], ["buffCount"] = 1, ["summonRoundIndex"] = round });
            // Later rounds are busier: four rounds get 3, 4, 5 and 6 passes. Each pass adds a
            // killed unit and a hit on the castle by the same random card of the deck.
            for (var i = 0; i < 3 + round; i++)
            {
                var by = deck[_random.Next(deck.Count)];
                damage.Add(new Amf { ["unitId"] = by, ["killedUnitId"] = 1, ["isMelee"] = _random.Next(2), ["damage"] = 150, ["roundIndex"] = round });
                damage.Add(new Amf { ["unitId"] = by, ["damagedCastle"] = 1, ["damage"] = 150, ["roundIndex"] = round, ["col"] = i });
            }

            // Adds one entry per lost fighter, so a round without losses reports no dead at all.
            damage.AddRange(Enumerable.Range(0, losses).Select(_ => new Amf { ["dead"] = 1, ["roundIndex"] = round }));
        }

        // From this league on, the report also contains one destroyed obstacle. It is left out if
        // the content has no card of that type.
        if (League.Ord >= FirstLeagueWithObstacles && _storage.Cards.Values.FirstOrDefault(static card => card.CardType == CardType.Device) is { } obstacle)
        {
            damage.Add(new Amf { ["unitId"] = deck[0], ["killedUnitId"] = obstacle.Id, ["damage"] = 150 });
        }

        var modifiers = new Amf();
        // GetItems can draw the same modifier twice. The ids are keys, so the report may then name
        // fewer than three modifiers.
        foreach (var modifier in _random.GetItems(_storage.AdventureModifiers.Keys.ToArray(), ModifiersOfRun))
        {
            modifiers[$"{modifier}"] = 0;
        }

        return
        [
            ("battleResult", match.IsWon ? 1 : 2), ("winRoundCount", match.Rounds.Count(static round => round.IsWon)), ("roundsCount", match.Rounds.Count),
            ("roundInfo", Amf.Parse(rounds)), ("squadDamage", Amf.Parse(damage)), ("lastSquad", Amf.Parse(squad)), ("modifiers", modifiers),
            ("stunnedBuffCount", match.Rounds.Count), ("slowedBuffCount", match.Rounds.Count * 2),
            ("heals", Amf.Parse(match.Rounds.Select(static _ => Amf.Parse(100)).ToList())), ("battleTotalDuration", (int)_played),
        ];
    }

    private void Count(int league, bool isWon)
    {
        Diary.Today.Duels++;
        Diary.Today.WonDuels += isWon ? 1 : 0;
        // Times already includes the duel that has just ended. If FirstDuels were 5, the total
        // would have to reach 7 before a duel counts as a real one.
        if (Diary.Sum("duel").Times > Lessons + _storage.GameSettings.FirstDuels)
        {
            // A league without an entry begins with (0, 0).
            var (played, won) = Diary.Today.RealDuels.GetValueOrDefault(league);
            Diary.Today.RealDuels[league] = (played + 1, won + (isWon ? 1 : 0));
        }
    }

    /// <summary>
    /// Returns a type of fight that the player hasn't played today, because the best type may have changed. If there is
    /// none, returns the type that has paid best in the last week.
    /// </summary>
    private string FindBestFight() =>
        Diary.Fights.FirstOrDefault(fight => Diary[fight].Times == 0) ?? Diary.Fights.MaxBy(fight => Diary.PerMinute(fight, days: 7))!;

    private void SetDeck()
    {
        var cards = Cards.ConvertAll(static card => card.Card);
        // Quests whose reward is waiting are already fulfilled, so their cards need no place in
        // the deck.
        var asked = Map("quests").Content.Where(entry => Habits.PicksAskedCards && entry.Value.GetInt("status") < RewardWaits)
            .SelectMany(entry => FindAsked(_storage.Quests[int.Parse(entry.Key)].Target.Data, cards));
        // Asked cards come first and the others follow from best to worst. Distinct keeps the
        // first occurrence, so each asked card pushes out the weakest card at the end when the
        // deck is full.
        var deck = asked.Concat(cards).Distinct().Take(_storage.GameSettings.DeckSize).Select(static card => Amf.Parse(card.Id)).ToList();
        Ask("setUserDeck", ("deckIndex", 1), ("deck", Amf.Parse(deck)));
    }

    /// <summary>Returns the cards that a quest asks players to use.</summary>
    private static IEnumerable<Cards> FindAsked(object? target, List<Cards> owned) => target switch
    {
        TargetQuests.StructHaveCardInFight { CardId: { } card } => [card],
        TargetQuests.StructHaveCardInFight { CardRarity: { } rarity } asked => owned.Where(card => card.Rarity == rarity).Take(asked.Quantity),
        TargetQuests.StructCardLevel { CardId: { } card } => [card],
        _ => [],
    };
}
