using Kesh.Content;
using Kesh.Simulation.Definitions;

namespace Kesh.Simulation.Modes;

/// <summary>
/// Rules of an adventure run, a series of battles against bots. The preparation has no time limit, each side has its
/// own number of lives, and modifiers cast talents.
/// </summary>
public sealed class AdventureRules(Storage storage, FightRulesConf conf) : FightRules(storage, conf)
{
    public override FightMode FightMode => FightMode.Adventure;

    public override int FullPlayerLives => Storage.AdventureSettings.CountLifes;

    public override int FullOpponentLives =>
        Conf.Bot?.Type is Bot.AdventureBot { Lifes: > 0 } bot ? bot.Lifes : base.FullOpponentLives;

    protected override string? BotName => Conf.Bot?.Type is Bot.AdventureBot { Name: { } name } ? name.Title : base.BotName;

    public override float GetPrepareDuration(int round) => FightSpeed.Endless;

    public override float GetUiPrepareDuration(int round) => FightSpeed.Endless;

    public override IEnumerable<TalentDef> GetModifierTalents(FightContent content) =>
        from entry in Conf.Modifiers
        let index = entry.Modifier.FindRankIndex(entry.Rank)
        where index >= 0
        from id in entry.Modifier.Ranks[index].Talents
        where content.Talents.ContainsKey(id)
        select content.Talents[id];
}
