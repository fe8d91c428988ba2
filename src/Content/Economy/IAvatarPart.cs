namespace Kesh.Content.Economy;

/// <summary>What pictures and frames for profiles have in common.</summary>
public interface IAvatarPart
{
    int Id { get; }

    string Title { get; }

    string Description { get; }

    int Ord { get; }

    /// <summary>Whether every player owns the picture or frame.</summary>
    bool IsBase { get; }

    string Path { get; }

    /// <summary>Time for which a player keeps the picture or frame; zero if they keep it for ever.</summary>
    TimeSpan Duration { get; }
}
