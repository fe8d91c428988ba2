namespace Kesh.Content.Economy;

/// <summary>What the players' counters start with. The server sends only what comes on top.</summary>
[SettingsTemplate(53, "baseSkills")]
public sealed partial class BaseSkills : ContentEntity
{
    /// <summary>Start values by the counter's code.</summary>
    [CodeOf<Skill>(nameof(Skill.Code))] public Dictionary<string, int> Skills;

    public int this[string code] => Skills.GetValueOrDefault(code);
}
