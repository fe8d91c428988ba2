using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Month;

namespace Kesh.Server;

/// <summary>Tests which of the season's errands keep their places when new ones are handed out on Monday.</summary>
public sealed class ErrandTests : IDisposable
{
    private readonly TestPlayer _player = new(ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content")));

    /// <summary>Two errands with different places.</summary>
    private readonly Quest _first;
    private readonly Quest _second;

    public ErrandTests()
    {
        var errands = _player.Storage.Quests.Values.Where(static quest => !quest.Type!.IsDaily).DistinctBy(static quest => quest.SlotId).ToList();
        (_first, _second) = (errands[0], errands[1]);
        _first.Type!.Behaviour = _second.Type!.Behaviour = QuestTypes.BehaviourE.add;
    }

    public void Dispose() => _player.Dispose();

    /// <summary>One errand asks for 10 upgrades, the other to spend 3000 gold.</summary>
    /// <param name="left">Number of upgrades that the player can still make.</param>
    [Theory]
    [InlineData(0, false, false)]
    [InlineData(5, false, true)]
    [InlineData(50, true, true)]
    public void Errands_that_nobody_can_finish_make_room(int left, bool canUpgrade, bool canSpend)
    {
        _first.Target = new TargetQuests(_player.Storage, new Amf { ["statisticId"] = "CARD_UPGRADE", ["value"] = 10 });
        _second.Target = new TargetQuests(_player.Storage, new Amf { ["statisticId"] = "SPEND_GOLD", ["value"] = 3000 });
        foreach (var upgrade in _player.Storage.CardRaritys.Values.SelectMany(static rarity => rarity.Upgrades))
        {
            upgrade.Money = 1000;
        }

        CardCollection.Complete(_player.State, _player.Storage, left);
        Hold(status: 1);
        BeginNextWeek();
        Assert.Equal((canUpgrade, canSpend), (Has(_first), Has(_second)));
    }

    /// <summary>
    /// Only players who have bought the pass can take the rewards of these errands. Others would keep them forever.
    /// </summary>
    [Theory]
    [InlineData(0, 2)]
    [InlineData(1, 0)]
    public void Finished_errands_that_need_the_pass_take_no_place(int pass, int extra)
    {
        _first.IsPremium = _second.IsPremium = true;
        _player.State["skills"][Skill.BattlePassPremium] = pass;
        Hold(status: 2);
        var places = _first.Type!.SlotMax.Values;
        for (var week = 0; week < places.Max(); week++)
        {
            BeginNextWeek();
        }

        Assert.True(Has(_first) && Has(_second));
        Assert.Equal(places.Sum() + extra, _player.State["quests"].Content.Keys.Count(id => !_player.Storage.Quests[int.Parse(id)].Type!.IsDaily));
    }

    private bool Has(Quest errand) => _player.State["quests"].ContainsKey($"{errand.Id}");

    private void Hold(int status)
    {
        _player.State["quests"] = Amf.NewArray();
        foreach (var errand in new[] { _first, _second })
        {
            var goal = Quests.Targets.GoalOf(errand.Target);
            _player.State["quests"][$"{errand.Id}"] = new Amf { ["value"] = 0, ["goal"] = goal, ["rerolled"] = 0, ["status"] = status };
        }
    }

    private void BeginNextWeek()
    {
        _player.Clock.Now += TimeSpan.FromDays(7);
        _player.Ask("checkQuests");
    }
}
