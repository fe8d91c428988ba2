/*
 * Checks that a new member of certain enums is given the number computed from its name. Each case
 * compiles one enum and compares the analyzer's advice with StableName.Hash, so the expected
 * number isn't written down twice.
 */
using Kesh.Client.Ui.Roles;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.Diagnostics;

namespace Kesh.Generators;

public sealed class StableNumberAnalyzerTests
{
    /// <summary>
    /// Members such as Pick = 53 keep their small numbers, and WindowPart isn't checked at all.
    /// Chest is wrong with a number of its own choice as well as with one counted on from the
    /// member before, such as 16 after Frame = 15.
    /// </summary>
    [Theory]
    [InlineData("namespace Kesh.Client.Ui.Roles;", "ToggleRole { Unknown, Music, Chest = -696914899 }", null)]
    [InlineData("namespace Kesh.Client.Ui.Roles;", "ButtonRole { Unknown, Pick = 53, Skip = 7777 }", null)]
    [InlineData("", "WindowPart { First = 100, Second }", null)]
    [InlineData("namespace Kesh.Client.Ui.Roles;", "ToggleRole { Unknown, Music, Chest }", "Chest")]
    [InlineData("namespace Kesh.Client.Ui.Roles;", "ToggleRole { Unknown, Music, Chest = -1 }", "Chest")]
    [InlineData("namespace Kesh.Client.Ui.Roles;", "ColorRole { Unknown, Chest = 99 }", "Chest")]
    [InlineData("namespace Kesh.Client.Ui.Roles;", "ToggleRole { Unknown, Music, Chest = 1 }", "Chest")]
    [InlineData("namespace Kesh.Client.Ui.Roles;", "ImageRole { Unknown, Frame = 15, Chest, Bubble = 18 }", "Chest")]
    [InlineData("", "ScreenType { BattleIntro = 33, TestPayments = 36, Chest = 38 }", "Chest")]
    public async Task A_new_member_must_have_the_number_of_its_name(string place, string kind, string? wrong)
    {
        var compilation = CSharpCompilation.Create(
            "Game",
            [CSharpSyntaxTree.ParseText($"{place} public enum {kind}")],
            [MetadataReference.CreateFromFile(typeof(object).Assembly.Location)],
            new CSharpCompilationOptions(OutputKind.DynamicallyLinkedLibrary));
        var found = await compilation.WithAnalyzers([new StableNumberAnalyzer()]).GetAllDiagnosticsAsync();

        // Only the advice is cut out of the message, from "If it is new, " to the semicolon. Any
        // other diagnostic would add an entry and fail the case.
        Assert.Equal(
            wrong == null ? [] : [$"write {wrong} = {StableName.Hash(wrong)}"],
            found.Select(static fault => fault.GetMessage().Split("If it is new, ")[^1].Split(';')[0]));
    }
}
