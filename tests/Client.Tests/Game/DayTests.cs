/*
 * Collects one reward after another through the local function Gets, which compares snapshots from
 * Everything to prove that each step really changed the player. The last snapshot must equal the
 * one taken after the game and the server have both been restarted. The order matters: the bonus
 * window comes first because it opens at the start, and the duels come before the quest, which
 * needs one that is already complete.
 */
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Meta.Features.Mail;
using Kesh.Client.Meta.Features.Quests;
using Kesh.Client.Meta.Home.Counters;
using Kesh.Client.Meta.Rewards.Chests;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User.Quests;
using Kesh.Client.User.Rewards;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Server;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// Collects different kinds of rewards in one day. All of them must still be there after a restart of the game and the
/// server.
/// </summary>
public sealed class DayTests : GameFixture
{
    [Fact]
    public void All_rewards_of_a_day_remain_after_a_restart_of_the_game_and_the_server()
    {
        // Stamps that come back by themselves would look like a reward.
        ChangeContent("en/moneyTypes.amf", static currencies =>
        {
            foreach (var currency in currencies.Content.Values)
            {
                currency["behaviour"] = new Amf { ["choice"] = "static" };
            }
        });
        PutMoneyIntoLetters();
        Tweaks.Instance.AutoPlay = true;
        StartGame();
        WaitFor(ScreenType.DailyBonus);
        Gets("the bonus of the day", () =>
        {
            var day = WaitFor(ScreenType.DailyBonus).GetContainer(ContainerRole.Common)!.Instances[0].Get<ReferenceView>()!;
            StepSeconds(0.5f);
            Click(day.GetButton(ButtonRole.Select)!, ButtonRole.Select);

            // All coins have arrived when the window closes.
            Until(static () => !ScreenType.DailyBonus.IsOpened(), "the end of the bonus");
            Assert.False(GetInScene<GoldWrapper>().IsWaiting);
        });
        // Starts at 1 for the duel of WinDuel, and CompleteErrand returns how many more were
        // fought. If it returns 2, three fights and three wins are expected, so a lost duel fails
        // the test.
        var duels = 1;
        Gets("a duel", WinDuel);
        Gets("more duels", () => duels += CompleteErrand());
        Assert.Equal((duels, duels), (User.FightsCount.Value, User.WinCount.Value));
        Gets("a chest for a video", () =>
        {
            var chest = User.Storage.VideoSettings.WinnerChestId!;
            ScreenType.Lootbox.Open(new LootboxWindowContext { Lootbox = chest, Type = LootboxWindow.Type.VideoChestOneButton, IsAfterWon = true });
            Press(ScreenType.Lootbox, ButtonRole.Video);
            LookAtRewards();
        });
        Gets("a quest", () =>
        {
            var quest = User.Quests.Values.First(quest => quest is { Status: QuestInfo.QuestStatus.Complete, QuestStatic.IsPremium: false });
            // The action in the tuple is run by the receiver of the event and reports that the
            // quests are up to date. The quest then either becomes Finished or leaves the player's
            // list, and the wait accepts both.
            Streams.Raise(UiEvent.TakeQuest, (quest.Id, (Action?)(static () => Streams.Raise(UiEvent.QuestsUpdateComplete))));
            Until(() => quest.Status == QuestInfo.QuestStatus.Finished || !User.Quests.ContainsValue(quest), "the quest's end");
        });
        var task = User.ChallengeCollectionData.ChallengeCollection[0].StageCollection[0].TaskCollection[0];
        RunCommands("complete_career_quest");
        // The command's effect doesn't come at once, and the reward may be asked for only when the
        // task is complete.
        Until(() => task.IsCompleted, "the task's end");
        Gets("a task of a challenge", () => Streams.Raise(UiEvent.ChallengeFinishTask, new ChallengeFinishTaskInfo(task, Give)));
        Gets("a letter", () =>
        {
            var mail = GetInScene<MailController>();
            // First throws if no letter has a bonus, so this step depends on PutMoneyIntoLetters
            // before the start.
            mail.TakeReward(mail.MailBox.First(static letter => letter.BonusList.Count > 0), null);
        });

        var last = Everything();
        Assert.Empty(Errors);
        EndGame();
        KillServer();
        StartServer();
        StartAtHome();
        Assert.Equal(last, Everything());

        void Gets(string what, Action act)
        {
            // The snapshot is taken before the action, so that a reward which arrives at once is
            // noticed too. The three seconds at the end let late changes settle; otherwise they
            // would count for the next reward, or be missing from the last snapshot.
            var before = Everything();
            act();
            WaitFor(ScreenType.Home);
            Until(() => Everything() != before, what);
            StepSeconds(3);
        }
    }

    /// <summary>Skips the windows after a battle, so that the game returns home by itself.</summary>
    protected override GameOptions ChangeGame(GameOptions options) => options with { IsUnwatched = true };

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true };

    /// <summary>
    /// Serves as the callback of the challenge's task: it receives the bonuses and passes them on
    /// to be added to the player.
    /// </summary>
    private static void Give(List<BonusInfo> bonuses) => Streams.Raise(UiEvent.ClientHandlerAddUserBonusList, bonuses);
}
