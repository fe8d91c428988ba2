/*
 * Leads one player from newcomer to riches and photographs the same windows at three levels of
 * progress. Draw raises the player with commands, calls DrawWindows after the first three levels,
 * and adds special cases in between and at the end. The game is shared by the whole run and
 * progress isn't taken back, so the order of the steps matters. The last cases write straight into
 * the player's quests, career and mail, and raise a sync event where an open window has to follow.
 */
using System.Globalization;
using Kesh.Client.Meta.Features.Mail;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User.Quests;
using Kesh.Content.Economy;
using Kesh.Core.Events;

namespace Kesh.Ui.Tool;

/// <summary>
/// Takes pictures of quests, the battle pass, the leagues and the mail, as a new, an average and a rich player sees
/// them.
/// </summary>
internal sealed class ProgressSheet(int width, int height, string language) : GameSheet(width, height, language)
{
    public static void Draw(string picture, string language, int width, int height)
    {
        using var sheet = new ProgressSheet(width, height, language);
        sheet.DrawWindows("a newcomer's");
        sheet.Run(
            "skip_stage_to 2", "complete_career_quest", "set_rating 900", "add_tokens 600", SetMoney(MoneyId.Gems, 1500), SetMoney(MoneyId.DoubleToken, 40));
        sheet.DrawWindows("a middling player's");
        sheet.DrawCareer();
        sheet.Run("set_rating 5200", "add_tokens 20000", SetMoney(MoneyId.Gems, 25000), SetMoney(MoneyId.DoubleToken, 20000));
        sheet.DrawWindows("a rich player's");
        // Seven digits in three currencies show whether the largest sums still fit on the home
        // screen.
        sheet.Run(SetMoney(MoneyId.Gems, 1000000), SetMoney(MoneyId.Gold, 1000000), SetMoney(MoneyId.DoubleToken, 1000000));
        sheet.Take("the richest one's home", 3f);
        sheet.DrawLastSeason();
        sheet.DrawRichLetter();
        // Has to come last, because it empties the quests and the mailbox and completes the
        // career.
        sheet.DrawMostAndNothing();
        sheet.Save(picture);
    }

    /// <summary>
    /// Builds a command with the currency as its number and the amount as plain digits. The
    /// invariant culture keeps the text independent of the machine's settings.
    /// </summary>
    private static string SetMoney(MoneyId money, int amount) => string.Create(CultureInfo.InvariantCulture, $"set_money {(int)money} {amount}");

    /// <summary>
    /// Goes through home, quests, pass, leagues and mail, and puts the given owner in front of the
    /// labels. Buttons are mostly touched by the scripted hand, so they must be on the screen, and
    /// each window is closed before the next one opens.
    /// </summary>
    private void DrawWindows(string whose)
    {
        Take($"{whose} home", 2f);
        var quests = Open(ScreenType.Quests);
        Take($"{whose} quests", 1f);
        foreach (var tab in new[] { ButtonRole.Seasonal, ButtonRole.Challenge, ButtonRole.Daily })
        {
            Painted.Touch(quests.GetButton(tab)!.Button.Node);
            Take($"{whose} quests: {tab}", 1.5f);
        }

        ScreenType.Quests.Close();
        var pass = Open(ScreenType.BattlePass);
        Take($"{whose} pass", 6f);
        // Reloads the list scrolled to position 1, its far end, which the first picture of the
        // pass may not reach.
        pass.GetScroller(ScrollerRole.Items)!.ReloadData(1f);
        Take($"{whose} pass: its end", 0.3f);
        ScreenType.BattlePass.Close();
        var ladder = Open(ScreenType.Leagues);
        Take($"{whose} leagues", 1f);
        var list = ladder.GetScroller(ScrollerRole.Items)!;
        // A row has a view to touch only while it is shown, so the season's row is brought to the
        // middle first, and the list gets 0.3 seconds to settle. The list must contain such a row,
        // otherwise the touch below throws.
        list.Scroller.JumpToDataIndex(list.Data.FindIndex(static row => row.Role == ScrollerItemRole.Season), 0.5f, 0.5f);
        Painted.Game.Step(0.3f);
        Painted.Touch(list.Data.Find(static row => row.Role == ScrollerItemRole.Season)!.View!.GetButton(ButtonRole.Info)!.Button.Node);
        Take($"{whose} leagues: the season", 1f);
        ScreenType.InfoBubble.Close();
        // Leaves the middle of the list again, for position 1 if it runs sideways and 0 if it runs
        // upright, before the info button of the season's panel is touched.
        list.ReloadData(list.Scroller.IsHorizontal ? 1f : 0f);
        Painted.Touch(ladder.GetInnerRef(InnerRefRole.SmallRawSeparator)!.GetButton(ButtonRole.Info)!.Button.Node);
        Take($"{whose} leagues: the season's panel", 1f);
        ScreenType.InfoBubble.Close();
        ScreenType.Leagues.Close();
        Show(ScreenType.SeasonLeagueChest, null, $"{whose} chest of the season");
        Show(ScreenType.BpLevelBuy, null, $"{whose} next stage");
        var mail = Open(ScreenType.MailList);
        Take($"{whose} mail", 1f);
        // Takes the first letter that is shown, so the mailbox must not be empty at any of the
        // three levels.
        var letter = mail.GetScroller(ScrollerRole.MailListScroller)!.Scroller.ShownCells[0].Node.Get<ReferenceView>()!;
        Painted.Touch(letter.GetButton(ButtonRole.OpenMessage)!.Button.Node);
        Take($"{whose} letter", 1f);
        ScreenType.MailMessage.Close();
        ScreenType.MailList.Close();
    }

    private void DrawLastSeason()
    {
        // The window is opened without a context, so the past reward must be in the player's data
        // beforehand.
        Painted.User.BattlePassLastSeasonsRewards.Add(12450);
        Show(ScreenType.BattlePassPremiumPopup, null, "what a past season left");
    }

    /// <summary>Takes a picture of a letter with very many rewards.</summary>
    private void DrawRichLetter()
    {
        // Changes a letter of the running game instead of building one, so at least one letter
        // with a gift must be there. Its first gift is added 42 more times: a letter with 2 gifts
        // ends up with 44.
        var letter = Painted.Scene.Get<MailController>().MailBox.First(static letter => letter.BonusList.Count > 0);
        letter.BonusList.AddRange(Enumerable.Repeat(letter.BonusList[0], 42));
        Show(ScreenType.MailMessage, new MailMessageContext(letter), "a letter with many gifts");
    }

    /// <summary>
    /// Takes pictures of as many quests as possible, of all kinds of rows, and of quests and mail when nothing is left.
    /// </summary>
    private void DrawMostAndNothing()
    {
        const int Most = 8;
        const int MostOfSeason = 6;
        var quests = Open(ScreenType.Quests);
        // Sorts by the length of the texts before splitting into daily and other quests. A lookup
        // keeps that order within its groups, so taking the first ones gives the longest texts,
        // which are the hardest to fit. A quest without a type counts as not daily.
        var records = User.Storage.Quests.Values.OrderByDescending(static quest => quest.Title.Length + quest.Description.Length).ToLookup(
            static quest => quest.Type is { IsDaily: true });
        ShowQuests([.. records[true].Take(Most)]);
        Take("eight quests");
        Painted.Touch(quests.GetButton(ButtonRole.Seasonal)!.Button.Node);
        // Puts the rows that look different into one picture: a quest with a video, the one with
        // the longest text, and those for the pass. The first two throw if there is no such quest.
        ShowQuests([
            records[false].First(static quest => quest.Target.DataIsADVIDEO), records[false].First(),
            .. records[false].Where(static quest => quest.IsPremium),
        ]);
        Take("quests with a video and for the pass");
        ShowQuests([.. records[false].Take(MostOfSeason)]);
        Take("six quests");
        Painted.Touch(quests.GetButton(ButtonRole.Daily)!.Button.Node);
        User.Quests.Clear();
        // The open window learns of the cleared quests through this event, so it has to come
        // before the picture.
        Streams.Raise(SyncEvent.QuestsUpdated);
        Take("no quests");
        Painted.Touch(quests.GetButton(ButtonRole.Challenge)!.Button.Node);
        Painted.Game.Step(1f);
        foreach (var state in new[] { StateRole.ChallengeCompleted, StateRole.ChallengePrevNotCompleted })
        {
            // Set by hand after the tab has had a second to open, because the player's career is
            // in neither state on demand.
            _ = quests.SetState(state);
            Take($"a stage: {state}");
        }

        // Completes the career only in the game's own data. The event after the loop then makes
        // the open tab show it.
        foreach (var stage in User.ChallengeCollectionData.ChallengeCollection.SelectMany(static challenge => challenge.StageCollection))
        {
            stage.IsCompleted = true;
        }

        Streams.Raise(SyncEvent.ChallengeUpdated);
        Take("the complete career", 2f);

        ScreenType.Quests.Close();
        Painted.Scene.Get<MailController>().MailBox.Clear();
        Show(ScreenType.MailList, null, "no mail");
    }

    /// <summary>
    /// Replaces the player's quests. One after the other is open, complete, finished, and open after a replacement.
    /// </summary>
    private void ShowQuests(Quest[] records)
    {
        // Open quests stand at 7999 of 8000, one short of the goal, so the progress shows long
        // numbers without being complete.
        const int Goal = 8000;
        User.Quests.Clear();
        foreach (var (i, record) in records.Index())
        {
            // The position in the list decides the state, in a cycle of four. Positions 0 and 3
            // are both open, and 0 / 3 = 0 but 3 / 3 = 1, so only the latter counts as replaced
            // once. Of eight quests, 3 and 7 are open after a replacement.
            var (status, rerolled) = (i % 4) switch
            {
                1 => (QuestInfo.QuestStatus.Complete, 0),
                2 => (QuestInfo.QuestStatus.Finished, 0),
                var kind => (QuestInfo.QuestStatus.Available, kind / 3),
            };
            var value = status == QuestInfo.QuestStatus.Available ? Goal - 1 : Goal;
            User.Quests.Add(record.Id, new QuestInfo(record) { Goal = Goal, Value = value, Status = status, Rerolled = rerolled });
        }

        Streams.Raise(SyncEvent.QuestsUpdated);
    }

    /// <summary>Takes pictures of stages of the career with many and with few tasks, and of the last one.</summary>
    private void DrawCareer()
    {
        // The stages must rise, because the same player moves on from one to the next. The command
        // runs before the window opens, and the label counts the stages already done: skipping to
        // 4 means 3 are complete.
        foreach (var stage in new[] { 4, 5, 7 })
        {
            Run($"skip_stage_to {stage}");
            var quests = Open(ScreenType.Quests);
            Painted.Touch(quests.GetButton(ButtonRole.Challenge)!.Button.Node);
            Take($"the career after {stage - 1} stages", 2f);
            ScreenType.Quests.Close();
        }
    }
}
