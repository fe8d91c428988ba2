/*
 * Holds scene names as constants, for code that names scenes by string.
 */
namespace Kesh.Client.Foundation.Scene;

public static class SceneNames
{
    public const string Loader = "Loader";
    public const string Base = "Base";
    public const string CoreGameplay = "CoreGameplay";
}
