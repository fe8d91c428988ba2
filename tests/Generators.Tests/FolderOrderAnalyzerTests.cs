/*
 * Checks that code in one folder of the client uses only folders that come before it, where the
 * folder is read from the namespace. Each case compiles one small class per folder and a caller,
 * then compares the ids that the analyzer reports.
 */
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.Diagnostics;

namespace Kesh.Generators.Tests;

public sealed class FolderOrderAnalyzerTests
{
    /// <summary>
    /// A namespace further down counts as its folder, so Meta.Bank may use what Meta may. An
    /// unknown folder is reported as KESH004 even if it uses no other.
    /// </summary>
    [Theory]
    [InlineData("Meta.Bank", "", "Client.Ui.Shown.Show()", null)]
    [InlineData("App", "", "Client.DevTools.Shown.Show()", null)]
    [InlineData("Ui", "", "Client.Meta.Shown.Show()", "KESH002")]
    [InlineData("DevTools", "", "Client.App.Shown.Show()", "KESH002")]
    [InlineData("Records", "using Kesh.Client.Battle;", "5.Count()", "KESH002")] // the call names no type
    [InlineData("Battle", "using Kesh.Client.Records;", "5.Count()", null)]
    [InlineData("Sundries", "", "1.ToString()", "KESH004")]
    public async Task Each_folder_may_use_only_those_before_it(string user, string line, string call, string? expected)
    {
        string[] folders = ["Ui", "Records", "Meta", "Battle", "DevTools", "App"];
        // Every folder has the same Count extension, so the using line alone decides which one
        // 5.Count() means.
        var code = folders.Select(folder =>
            $"namespace Kesh.Client.{folder}; public static class Shown {{ public static void Show() {{ }} public static int Count(this int n) => n; }}")
            .Append($"{line} namespace Kesh.Client.{user}; static class Here {{ static void Run() => {call}; }}")
            .Select(static text => CSharpSyntaxTree.ParseText(text));
        var compilation = CSharpCompilation.Create(
            "Kesh.Client", code, [MetadataReference.CreateFromFile(typeof(object).Assembly.Location)],
            new CSharpCompilationOptions(OutputKind.DynamicallyLinkedLibrary));
        // The analyzer's results below leave out compiler errors, so a call that binds to nothing
        // would otherwise look like a permitted one.
        Assert.DoesNotContain(compilation.GetDiagnostics(TestContext.Current.CancellationToken), found => found.Severity == DiagnosticSeverity.Error);

        var found = await compilation.WithAnalyzers([new FolderOrderAnalyzer()]).GetAnalyzerDiagnosticsAsync();

        Assert.Equal(expected == null ? [] : [expected], found.Select(static diagnostic => diagnostic.Id).Distinct());
    }
}
