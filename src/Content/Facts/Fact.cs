namespace Kesh.Content.Facts;

/// <summary>
/// Settings that are delivered with the game instead of by the server. Most facts are JSON files in assets/facts. An id
/// is needed only if something else refers to the fact, such as a console command.
/// </summary>
public abstract class Fact
{
    public int Id { get; set; }
}
