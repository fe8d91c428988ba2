/*
 * Checks that the analyzer reports an event bus call as KESH001 if its payload differs from the
 * one its event carries. Both theories pass their line to Holds, which puts it into a small
 * program, compiles that in memory against the references below and compares the errors found.
 */
using System.Collections.Immutable;
using Kesh.Core.Events;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.Diagnostics;

namespace Kesh.Generators;

/// <summary>
/// Tests how the analyzer checks the payloads of events. Each case is a single line of code, which is compiled with the
/// real event bus.
/// </summary>
public sealed class EventPayloadAnalyzerTests
{
    /// <summary>
    /// The runtime lists its assemblies as one string of paths. The event bus is appended because
    /// the cases call it, and Distinct drops it if the list already has it.
    /// </summary>
    private static readonly ImmutableArray<MetadataReference> References =
    [
        .. ((string)AppContext.GetData("TRUSTED_PLATFORM_ASSEMBLIES")!)
            .Split(Path.PathSeparator)
            .Append(typeof(Streams).Assembly.Location)
            .Distinct()
            .Select(file => MetadataReference.CreateFromFile(file)),
    ];

    [Theory]
    [InlineData("Streams.Raise(UiEvent.ShowNotification, \"text\");")]
    [InlineData("Streams.Raise(UiEvent.SaveUserPrefs);")]
    [InlineData("Streams.Subscribe<bool>(UiEvent.AppFocusChanged, _ => { });")]
    [InlineData("Streams.Subscribe<(int Quest, Action Done)>(UiEvent.TakeQuest, _ => { });")]
    [InlineData("Streams.Where<bool>(UiEvent.AppFocusChanged, focus => focus);")]
    [InlineData("Streams.AsObservable(UiEvent.SaveUserPrefs);")]
    public Task An_event_accepts_the_payload_that_it_carries(string line) => Holds(line, isWrong: false);

    /// <summary>
    /// The type must match exactly: even object is refused for an event that carries a string.
    /// Leaving out a payload that the event carries is as wrong as adding one to an event without
    /// any.
    /// </summary>
    [Theory]
    [InlineData("Streams.Raise(UiEvent.ShowNotification, 5);")]
    [InlineData("Streams.Raise(UiEvent.ShowNotification);")]
    [InlineData("Streams.Raise(UiEvent.SaveUserPrefs, true);")]
    [InlineData("Streams.Subscribe(UiEvent.AppFocusChanged, () => { });")]
    [InlineData("Streams.Subscribe<object>(UiEvent.ShowNotification, _ => { });")]
    [InlineData("Streams.Where<int>(UiEvent.AppFocusChanged, _ => true);")]
    [InlineData("Streams.RaiseLocal(NetMasterEvent.FightNotReady, \"5\");")]
    [InlineData("Streams.AsObservable(UiEvent.AppFocusChanged);")]
    public Task Any_other_payload_is_a_compile_error(string line) => Holds(line, isWrong: true);

    private static async Task Holds(string line, bool isWrong)
    {
        var code = CSharpSyntaxTree.ParseText(
            $$"""
            using System;
            using Kesh.Core.Events;

            static class Game
            {
                static void Run()
                {
                    {{line}}
                }
            }
            """);
        var compilation = CSharpCompilation.Create(
            "Game", [code], References, new CSharpCompilationOptions(OutputKind.DynamicallyLinkedLibrary));
        // This returns the compiler's own errors too, so a case with a typing mistake fails under
        // another id instead of passing unnoticed. Warnings are filtered out below.
        var found = await compilation.WithAnalyzers([new EventPayloadAnalyzer()]).GetAllDiagnosticsAsync();

        Assert.Equal(
            isWrong ? ["KESH001"] : [],
            found.Where(diagnostic => diagnostic.Severity == DiagnosticSeverity.Error).Select(diagnostic => diagnostic.Id));
    }
}
