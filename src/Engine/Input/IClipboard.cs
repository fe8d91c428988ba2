namespace Kesh.Engine.Input;

/// <summary>The text that the player copied last, here or in another program.</summary>
public interface IClipboard
{
    string Text { get; set; }
}

/// <summary>A clipboard that ends with the program, for tests and machines without one.</summary>
public sealed class MemoryClipboard : IClipboard
{
    public string Text { get; set; } = "";
}
