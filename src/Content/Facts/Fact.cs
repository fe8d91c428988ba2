namespace Kesh.Content.Facts;

/// <summary>
/// Settings that come with the game and not from the server, each a JSON file of assets/facts. The id is how commands
/// name a fact; most need none.
/// </summary>
public abstract class Fact
{
    public int Id { get; set; }
}
