/*
 * Compiles the repository's real assets and fails if the content names pictures or sounds that
 * ShippedAssets finds to be new for the current version. The failure message lists them and gives
 * the command that settles it.
 */
using System.Runtime.CompilerServices;
using Kesh.Content.Compiler;
using Kesh.Core.App;

namespace Kesh.Content.Tests;

public sealed class ShippedAssetsTests
{
    [Fact]
    public void Games_of_the_current_version_have_all_pictures_and_sounds_that_the_content_names()
    {
        var root = FindRoot();
        var compiler = new ContentCompiler();
        // The compiler is handed on to FindNew, so a failed compilation stops the test here and
        // shows its own problems.
        Assert.True(compiler.Compile(Path.Combine(root, "assets")), string.Join('\n', compiler.Problems.All));
        var added = new ShippedAssets(root).FindNew(compiler);
        Assert.True(
            added.Count == 0,
            $"""
            The content names pictures or sounds that players with version {BuildConfig.Version} of the game may not have:
                {string.Join("\n    ", added)}
            Run this command, and commit what it changes:
                dotnet run --project src/Content.Compiler -- assets raise
            It raises the version, so that these players have to update the game, and lists the new names. If no player has this version yet,
            write "keep" instead of "raise".
            """);
    }

    /// <summary>
    /// The compiler fills in this source file's path, so the root is found from any working
    /// directory: two levels above tests/Content.Tests.
    /// </summary>
    private static string FindRoot([CallerFilePath] string file = "") => Path.GetFullPath(Path.Combine(Path.GetDirectoryName(file)!, "../.."));
}
