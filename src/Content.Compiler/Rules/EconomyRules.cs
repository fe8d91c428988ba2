/*
 * Compares the records of the economy with one another and with the room that the game's windows
 * have. Check calls one method for each topic; they share only the storage, the report and the
 * constants, so none relies on an earlier one. Many rules walk a list while remembering the
 * previous value, to prove that numbers rise or follow without a gap. Others count what competes
 * for a place or collect the leagues that a list leaves out. A broken rule is reported and the
 * walk goes on, so one run can show several mistakes.
 */
using Kesh.Content.Economy;
using Kesh.Content.Records;

namespace Kesh.Content.Compiler.Rules;

/// <summary>
/// Checks quests, the battle pass, seasons, events, offers, letters, daily rewards, chests, currencies and avatars.
/// </summary>
internal static class EconomyRules
{
    /// <summary>
    /// The message in CheckCalendar spells this number out, so change both together.
    /// </summary>
    private const int CalendarDays = 7;

    /// <summary>Maximum number of offers and events that the home window shows.</summary>
    private const int HomePlaces = 4;

    /// <summary>Maximum number of tasks in a stage of an event that fit into a wide window.</summary>
    private const int EventTasks = 3;

    /// <summary>Maximum number of stages of an event whose tabs fit into a narrow window.</summary>
    private const int EventStages = 7;

    /// <summary>Maximum number of rewards for points that the window of an event can show.</summary>
    private const int EventRewards = 8;

    public static void Check(Storage storage, RuleReport report)
    {
        CheckQuestTypes(storage, report);
        CheckBattlePass(storage, report);
        CheckSeasons(storage, report);
        CheckEvents(storage, report);
        CheckLetters(storage, report);
        CheckCalendar(storage, report);
        CheckChests(storage, report);
        CheckOffers(storage, report);
        CheckHome(storage, report);
        CheckMoney(storage, report);
        CheckLooks(storage, report);
    }

    private static void CheckQuestTypes(Storage storage, RuleReport report)
    {
        var types = storage.QuestTypes.Values;
        // With exactly two types and one of them daily, the other must be the season's.
        report.ThatFile(types.Count == 2 && types.Count(type => type.IsDaily) == 1, "questTypes",
            "There must be one type of daily quests and one of the season's");
        // Quests without a type are left out here, which makes the access to the type below valid.
        foreach (var quest in storage.Quests.Values.Where(quest => quest.Type != null))
        {
            report.That(quest.Type!.SlotGenerate.ContainsKey(quest.SlotId), quest,
                $"Nobody would ever get this quest: its type draws none for the slot {quest.SlotId}");
        }
    }

    private static void CheckBattlePass(Storage storage, RuleReport report)
    {
        report.ThatFile(storage.BattlePassSettings.StageCost.Data.Money > 0, "battlePassSettings",
            "\"stageCost\" is above 0: a stage can be bought again and again");
        foreach (var season in storage.BattlePassSeasons.Values)
        {
            // A missing reward or currency gives null, which isn't the code of gold, so it is
            // reported as well.
            report.That(season.BonusLevelReward?.Data.MoneyType?.Code == (int)MoneyId.Gold, season,
                "\"bonusLevelReward\" must be gold: players get it with the gold for the rewards that they didn't take");
            // The lowest integer lets the first stage begin at 0 points. Each stage is then
            // compared with the one before it, even if that one failed: of 0, 100, 50, 70 only 50
            // is reported.
            var (reached, index) = (int.MinValue, 0);
            foreach (var stage in season.Stages)
            {
                report.That(stage.Index == ++index, stage, $"The stages count from 1, in order, as players see them: here it is {index}");
                report.That(stage.Points > reached, stage, "The points of the stages rise: by them the server names a reward");
                reached = stage.Points;
            }
        }
    }

    private static void CheckSeasons(Storage storage, RuleReport report)
    {
        // Use any leap year, because a season may start on 29 February.
        const int year = 2024;
        var before = DateTime.MinValue;
        foreach (var season in storage.SeasonSettings.Schedule)
        {
            var start = season.GetDate(year);
            // All dates are taken in the same year, so only day and month decide. Two seasons that
            // start on the same day fail, too.
            report.That(start > before, season, "The seasons stand in the order of the year: the game takes the last one that has begun");
            before = start;
        }

        foreach (var rewards in storage.SeasonRewards.Values)
        {
            // The count starts afresh for each record. Places 1 to 1, 2 to 3 and 4 to 10 pass; if
            // the third began at 5, it would be reported, because 4 belongs to nobody.
            var last = 0;
            foreach (var places in rewards.RatingRewards)
            {
                report.That(places.PlaceMin == last + 1 && places.PlaceMin <= places.PlaceMax, places,
                    $"The places follow one another from the best on, without a gap: \"placeMin\" is {last + 1}, and not above \"placeMax\"");
                last = places.PlaceMax;
            }
        }
    }

    private static void CheckEvents(Storage storage, RuleReport report)
    {
        foreach (var adventure in storage.Adventures.Values)
        {
            // Collects the rewards in this event's currency from all stages of its tasks. An id
            // without a task adds nothing here, and the set counts a reward once even if two
            // stages of the event name the same task.
            var points = adventure.Stages.SelectMany(static stage => stage.Tasks).Select(id => storage.AdventureTasks.GetValueOrDefault(id))
                .SelectMany(static task => task?.Stages ?? []).SelectMany(static stage => stage.Reward)
                .Select(static reward => reward.DataAsMoney).OfType<Bonus.BonusMoney>().Where(IsPoints).ToHashSet();
            var most = points.Sum(static money => money.Money);
            // Points from any other source make the sum of the tasks no upper limit, so the rule
            // about the last reward is then waived.
            var comesOtherwise = report.Records.All.OfType<Bonus.BonusMoney>().Any(money => IsPoints(money) && !points.Contains(money));
            // Starting at 0 means that a first reward at 0 points is reported.
            var reached = 0;
            foreach (var step in adventure.Progress)
            {
                report.That(step.Points > reached, step, "The points of an event's rewards rise");
                reached = step.Points;
            }

            report.That(adventure.MoneyType?.Code == (int)MoneyId.EventPoints, adventure,
                $"\"moneyType\" must be the points of events: players would lose all their {adventure.MoneyType?.Title}, because an event starts at 0");
            report.That(adventure.Progress.Count <= EventRewards, adventure,
                $"The event's window has only room for {EventRewards} rewards in \"progress\": nobody could take the others");
            report.That(adventure.Stages.Count <= EventStages, adventure,
                $"The event's window has only room for {EventStages} stages: make another event for the others");
            // The loop above leaves the points of the last step here, which are the highest if the
            // steps rise. When tasks give 300, a last reward at 300 passes and one at 400 fails.
            report.That(reached <= most || comesOtherwise, adventure,
                $"Nobody can get the last reward, at {reached}: all tasks of the event together give {most}");
            for (var i = 0; i < adventure.Stages.Count; i++)
            {
                report.That(adventure.Stages[i].Num == i + 1, adventure.Stages[i], $"The stages of an event count from 1, in order: here it is {i + 1}");
                // Stage i opens after i stage durations. If an event lasts 8 and a stage 4, the
                // stages open at 0, 4 and 8: the third is reported, because the event ends at that
                // very moment.
                report.That(adventure.StageDuration * i < adventure.Duration, adventure.Stages[i], "The event is over before this stage opens");
                report.That(adventure.Stages[i].Tasks.Count <= EventTasks, adventure.Stages[i],
                    $"The event's window has only room for {EventTasks} tasks: put the others into another stage");
            }

            // Declared inside the loop, so that it compares with the currency of the current
            // event.
            bool IsPoints(Bonus.BonusMoney money) => money.MoneyType == adventure.MoneyType;
        }

        foreach (var stages in storage.AdventureTasks.Values.Select(static task => task.Stages))
        {
            for (var i = 0; i < stages.Count; i++)
            {
                report.That(stages[i].Index == i + 1, stages[i],
                    $"The stages of a task count from 1, in order, or players can't claim their rewards: here \"index\" is {i + 1}");
            }
        }
    }

    private static void CheckLetters(Storage storage, RuleReport report)
    {
        foreach (var letter in storage.Mailings.Values.Where(static letter => letter.Type == Mailing.TypeE.news))
        {
            // Equal dates fail as well, since they leave no time in between.
            report.That(letter.DateStart < letter.DateEnd, letter, "News have a \"date_start\" and a later \"date_end\", else nobody gets them");
        }
    }

    private static void CheckCalendar(Storage storage, RuleReport report)
    {
        foreach (var calendar in storage.DailyRewards.Values)
        {
            var days = calendar.Rewards;
            // The count is tested first: on an empty list, asking for the last day would throw.
            report.That(days.Count == CalendarDays && days[^1].RewardsIsLootbox, calendar, "A calendar has 7 days, and the last gives a chest");
            foreach (var day in days)
            {
                // Only these three kinds of rewards have counts by league. The others give null,
                // which the rule below accepts.
                var counts = day.Rewards switch
                {
                    DailyRewards.RewardsChoiceItem.MoneyStruct money => money.Counts,
                    DailyRewards.RewardsChoiceItem.CardStruct card => card.Counts,
                    DailyRewards.RewardsChoiceItem.RandomCardStruct card => card.Counts,
                    _ => null,
                };
                // Each league needs a range of its own or a shared one; a single uncovered league
                // is enough for a report.
                report.That(counts is null || storage.Leagues.Values.All(league => counts.Exists(range => range.Covers(league))), day,
                    $"\"counts\" must cover every league from 1 to {storage.Leagues.Count}");
            }
        }
    }

    private static void CheckChests(Storage storage, RuleReport report)
    {
        foreach (var chest in storage.Lootboxes.Values)
        {
            var missing = NameMissing(chest.DropCards.Select(static line => line.LeagueId));
            report.That(missing == "", chest, $"\"dropCards\" needs a line for every league; missing: {missing}");
            foreach (var line in chest.DropCards)
            {
                // One certain content is enough. Cards with a chance of 0.9 don't count, because
                // they can fail to drop.
                report.That(line.Money.Exists(static money => money.Data.Money > 0)
                    || line.Bonus.Count > 0 || line.Cards.Exists(static cards => cards.Chance >= 1), line,
                    "The chest may be empty here: money, a bonus or cards with the \"chance\" 1 are always in it");
            }
        }

        foreach (var item in storage.MobileBankItems.Values)
        {
            // The index is null without a bundle, -1 without a chest and 0 if the chest comes
            // first; all three pass. Only a first chest at 1 or later is reported.
            report.That(item.BonusBuy?.Elements.FindIndex(element => element.Data.DataIsLootbox && element.Data.Data != null) is not > 0, item,
                "The chest must be the first element of the bundle: screens show only that one");
            if (item.Behaviour == MobileBankItems.BehaviourE.replace && item.GetLootbox() is { } chest)
            {
                // An entry with the count 0 is dropped before the comparison, so its league is
                // named as missing, as if it had no entry.
                var missing = NameMissing(chest.NumberReplacements.Where(static entry => entry.Count > 0).Select(static entry => entry.League));
                report.That(missing == "", chest,
                    $"Buyers replace cards in this chest, so \"numberReplacements\" needs every league; missing: {missing}");
            }
        }

        // Leagues that the list names are removed from all leagues, and the names of the rest are
        // joined. Callers therefore read an empty text as "none is missing".
        string NameMissing(IEnumerable<Leagues?> leagues) =>
            string.Join(", ", storage.Leagues.Values.Except(leagues).Select(league => report.Records.NameOf(league!)));
    }

    private static void CheckOffers(Storage storage, RuleReport report)
    {
        foreach (var offer in storage.Offers.Values)
        {
            var parts = new[] { offer.TypeAsAd != null, offer.PriceAsAd != null, offer.StructVisualTypeChoice == "video" };
            // The three flags must be equal: all true is an offer for videos, all false an
            // ordinary one. Any mixture has two distinct values and fails.
            report.That(parts.Distinct().Count() == 1, offer,
                "An offer for watching videos has the type \"ad\", the price \"ad\" and the visual type \"video\", all three");
        }
    }

    /// <summary>
    /// Checks that home always has room for the event and the offer for videos. The bank shows all other offers, too.
    /// </summary>
    private static void CheckHome(Storage storage, RuleReport report)
    {
        // Daily offers and the steps of chains are never on the home window.
        var offers = storage.Offers.Values.Where(static offer => !offer.TypeIsBankDaily && !offer.NoGive).ToList();
        foreach (var adventure in storage.Adventures.Values)
        {
            // An offer with the same priority counts as a rival, because a tie doesn't guarantee
            // the event its place.
            CheckPlace(adventure, offers.Count(offer => offer.Priority >= adventure.Priority));
        }

        // There is only one event at a time.
        var events = Math.Min(1, storage.Adventures.Count);
        foreach (var video in offers.Where(static offer => offer.TypeIsAd))
        {
            // The event takes up a place here whatever its priority is. Other offers for videos
            // are rivals like any other offer, but the offer itself is left out.
            CheckPlace(video, events + offers.Count(offer => offer != video && offer.Priority >= video.Priority));
        }

        // Three rivals leave the last of the four places free; with four, the record could be
        // pushed out.
        void CheckPlace(ContentEntity record, int rivals) => report.That(rivals < HomePlaces, record,
            $"Home could hide this, and nothing else leads to it: it shows the {HomePlaces} highest priorities, and {rivals} others aren't lower");
    }

    private static void CheckMoney(Storage storage, RuleReport report)
    {
        foreach (var money in storage.MoneyTypes.Values)
        {
            // Only these two currencies have rules here; all others pass untouched.
            switch ((MoneyId)money.Code)
            {
                case MoneyId.Token:
                    report.That(money.BehaviourAsRegenerating?.CapSkill?.Code == Skill.BattlePassScoresCap, money,
                        $"The token is \"regenerating\" with the \"capSkill\" {Skill.BattlePassScoresCap}");
                    CheckStart(money.BehaviourAsRegenerating?.CapSkill, money.Behaviour);
                    break;
                case MoneyId.Keys:
                    report.That(money.BehaviourAsDailyLimit?.LimitSkill != null, money,
                        "Keys have a \"dailyLimit\" with a \"limitSkill\" that holds the limit");
                    CheckStart(money.BehaviourAsDailyLimit?.LimitSkill, money.Behaviour);
                    break;
            }
        }

        // A missing skill or behaviour is skipped, because the rule before each call has already
        // reported it.
        void CheckStart(Skill? skill, ContentEntity? behaviour)
        {
            if (skill != null && behaviour != null)
            {
                report.That(storage.BaseSkills[skill.Code] > 0, behaviour,
                    $"baseSkills must start {skill.Code} above 0, else players never get any of this currency");
            }
        }
    }

    private static void CheckLooks(Storage storage, RuleReport report)
    {
        const string Otherwise = "One record at least must be \"isBase\": everybody starts with it";
        // An empty collection has no base record either, so it is reported, too.
        report.ThatFile(storage.Avatars.Values.Any(avatar => avatar.IsBase), "avatars", Otherwise);
        report.ThatFile(storage.AvatarFrames.Values.Any(frame => frame.IsBase), "avatarFrames", Otherwise);
    }
}
