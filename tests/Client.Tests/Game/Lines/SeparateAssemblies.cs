using System.Reflection;
using System.Runtime.Loader;
using Kesh.Testing;

namespace Kesh.Client.Tests.Game.Lines;

/// <summary>
/// Loads the game's assemblies once more, so that this copy has its own static classes. All other assemblies are
/// shared.
/// </summary>
public sealed class SeparateAssemblies(string name) : AssemblyLoadContext(name, isCollectible: true)
{
    private static readonly string Shared = typeof(ISeparateGame).Assembly.GetName().Name!;

    public ISeparateGame Create(Type game, SeparateGameSetup setup)
    {
        var type = LoadFromAssemblyName(game.Assembly.GetName()).GetType(game.FullName!, throwOnError: true)!;
        return (ISeparateGame)Activator.CreateInstance(type, setup)!;
    }

    protected override Assembly? Load(AssemblyName assemblyName) =>
        assemblyName.Name is { } file && file.StartsWith("Kesh.", StringComparison.Ordinal) && file != Shared
            ? LoadFromAssemblyPath(Path.Combine(System.AppContext.BaseDirectory, $"{file}.dll"))
            : null;
}
