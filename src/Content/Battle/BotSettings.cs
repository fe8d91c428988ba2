namespace Kesh.Content.Battle;

[SettingsTemplate(59, "botSettings")]
public sealed partial class BotSettings : ContentEntity
{
    public int PCardValue;
    public int PBuffValue;
    public int PBuff2Value;
    public int PRoundCommonValue;
    public int PRoundMaxValue;

    /// <summary>One name a line.</summary>
    public string BotNicks;

    private List<string>? _nicks;

    /// <summary>Shared: whoever takes names out works on a copy.</summary>
    public IReadOnlyList<string> Nicks => _nicks ??= [.. (BotNicks ?? "").Split('\n', StringSplitOptions.RemoveEmptyEntries)];

    partial void AfterUpdate() => _nicks = null;
}
