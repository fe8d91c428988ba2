namespace Kesh.Content.Facts;

/// <summary>
/// Settings that are delivered with the game instead of by the server. Each is a JSON file in assets/facts. Some
/// console commands find a fact by its id; most facts don't need one.
/// </summary>
public abstract class Fact
{
    public int Id { get; set; }
}
