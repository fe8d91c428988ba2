using Kesh.Client.Ui.Roles;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.Diagnostics;

namespace Kesh.Generators;

public sealed class StableNumberAnalyzerTests
{
    [Theory]
    [InlineData("Ui.Roles", "ToggleRole { Unknown, Music, Chest = -696914899 }", null)]
    [InlineData("Ui.Roles", "ButtonRole { Unknown, Pick = 53, Skip = 7777 }", null)]
    [InlineData("Ui.Screens", "WindowPart { First = 100, Second }", null)]
    [InlineData("Ui.Roles", "ToggleRole { Unknown, Music, Chest }", "Chest")]
    [InlineData("Ui.Roles", "ToggleRole { Unknown, Music, Chest = -1 }", "Chest")]
    [InlineData("Ui.Roles", "ColorRole { Unknown, Chest = 99 }", "Chest")]
    [InlineData("Ui.Screens", "ScreenType { BattleIntro = 33, TestPayments = 36, Chest = 38 }", "Chest")]
    public async Task ANewMemberTakesTheNumberOfItsName(string place, string kind, string? wrong)
    {
        var compilation = CSharpCompilation.Create(
            "Game",
            [CSharpSyntaxTree.ParseText($"namespace Kesh.Client.{place}; public enum {kind}")],
            [MetadataReference.CreateFromFile(typeof(object).Assembly.Location)],
            new CSharpCompilationOptions(OutputKind.DynamicallyLinkedLibrary));
        var found = await compilation.WithAnalyzers([new StableNumberAnalyzer()]).GetAllDiagnosticsAsync();

        Assert.Equal(
            wrong == null ? [] : [$"write {wrong} = {StableName.Hash(wrong)}"],
            found.Select(static fault => fault.GetMessage().Split("If it is new, ")[^1].Split(';')[0]));
    }
}
