namespace Kesh.Engine.Input;

/// <summary>The text that the player last copied, in the game or in another program.</summary>
public interface IClipboard
{
    string Text { get; set; }
}

/// <summary>A clipboard that works only inside the game, for stages without a window.</summary>
public sealed class MemoryClipboard : IClipboard
{
    public string Text { get; set; } = "";
}
