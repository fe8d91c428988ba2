namespace Kesh.Client.Foundation.Scene;

/// <summary>The scenes of the game.</summary>
public static class SceneNames
{
    public const string Loader = "Loader";
    public const string Base = "Base";
    public const string CoreGameplay = "CoreGameplay";
}
