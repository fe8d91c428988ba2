namespace Kesh.Content.Battle;

[SettingsTemplate(59, "botSettings")]
public sealed partial class BotSettings : ContentEntity
{
    public int PCardValue;
    public int PBuffValue;
    public int PBuff2Value;
    public int PRoundCommonValue;
    public int PRoundMaxValue;

    /// <summary>Names for bots, one in each line.</summary>
    public string BotNicks;

    private List<string>? _nicks;

    /// <summary>
    /// The names from <see cref="BotNicks"/>. The list is shared, so a caller that removes names must copy it first.
    /// </summary>
    public IReadOnlyList<string> Nicks => _nicks ??= [.. (BotNicks ?? "").Split('\n', StringSplitOptions.RemoveEmptyEntries)];

    partial void AfterUpdate() => _nicks = null;
}
