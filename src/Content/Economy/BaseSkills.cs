namespace Kesh.Content.Economy;

/// <summary>
/// Start values of the players' counters. The server saves only the difference from them, so changing a value here also
/// changes the counters of existing players. The two league ratings are an exception: they are saved in full and start
/// at 0.
/// </summary>
[SettingsTemplate(53, "baseSkills")]
public sealed partial class BaseSkills : ContentEntity
{
    [Key("skills"), AtLeast(0), CodeOf<Skill>(nameof(Skill.Code))] internal Dictionary<string, int> _Skills;

    /// <summary>Each counter with its start value. The counter is null if no record has its code.</summary>
    public IEnumerable<(Skill? Skill, int Value)> Skills =>
        _Skills.Select(start => (Storage.Skills.Values.FirstOrDefault(skill => skill.Code == start.Key), start.Value));

    /// <summary>Returns the start value of the counter with this code.</summary>
    public int this[string code] => _Skills.GetValueOrDefault(code);
}
