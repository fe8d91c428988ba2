namespace Kesh.Content.Economy;

/// <summary>What avatars and their frames share.</summary>
public interface IAvatarPart
{
    int Id { get; }

    string Title { get; }

    string Description { get; }

    int Ord { get; }

    /// <summary>Everybody has it.</summary>
    bool IsBase { get; }

    string Path { get; }

    /// <summary>How long a player keeps it; zero is for ever.</summary>
    TimeSpan Duration { get; }
}
