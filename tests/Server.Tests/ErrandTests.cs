using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Month;

namespace Kesh.Server;

/// <summary>Tests which of the season's errands keep their places when new ones are handed out on Monday.</summary>
public sealed class ErrandTests : IDisposable
{
    private const int Upgrade10Times = 27;
    private const int Spend3000Gold = 29;
    private const int ReachLeague4 = 24;
    private const int Hit3Columns = 25;

    private readonly TestPlayer _player = new(ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content")));

    public void Dispose() => _player.Dispose();

    /// <param name="left">Number of upgrades that the player can still make.</param>
    [Theory]
    [InlineData(0, false, false)]
    [InlineData(5, false, true)]
    [InlineData(50, true, true)]
    public void Errands_that_nobody_can_finish_make_room(int left, bool canUpgrade, bool canSpend)
    {
        CardCollection.Complete(_player.State, _player.Storage, left);
        Hold(status: 1, Upgrade10Times, Spend3000Gold);
        BeginNextWeek();
        Assert.Equal((canUpgrade, canSpend), (Has(Upgrade10Times), Has(Spend3000Gold)));
    }

    /// <summary>
    /// Only players who have bought the pass can take the rewards of these errands. Others would keep them forever.
    /// </summary>
    [Theory]
    [InlineData(0, 8)]
    [InlineData(1, 6)]
    public void Finished_errands_that_need_the_pass_take_no_place(int pass, int errands)
    {
        _player.State["skills"][Skill.BattlePassPremium] = pass;
        Hold(status: 2, ReachLeague4, Hit3Columns);
        BeginNextWeek();
        BeginNextWeek();
        Assert.True(Has(ReachLeague4) && Has(Hit3Columns));
        Assert.Equal(errands, _player.State["quests"].Content.Keys.Count(id => !_player.Storage.Quests[int.Parse(id)].Type!.IsDaily));
    }

    private bool Has(int errand) => _player.State["quests"].ContainsKey($"{errand}");

    private void Hold(int status, params int[] errands)
    {
        _player.State["quests"] = Amf.NewArray();
        foreach (var errand in errands)
        {
            var goal = Quests.Targets.GoalOf(_player.Storage.Quests[errand].Target);
            _player.State["quests"][$"{errand}"] = new Amf { ["value"] = 0, ["goal"] = goal, ["rerolled"] = 0, ["status"] = status };
        }
    }

    private void BeginNextWeek()
    {
        _player.Clock.Now += TimeSpan.FromDays(7);
        _player.Ask("checkQuests");
    }
}
