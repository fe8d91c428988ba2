using System.Collections.Immutable;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.Diagnostics;
using Microsoft.CodeAnalysis.Operations;

namespace Kesh.Generators;

/// <summary>
/// Checks that events are raised and subscribed to with the payload type that they declare. Without this check, code
/// with another type would compile, but could fail at run time.
/// </summary>
[DiagnosticAnalyzer(LanguageNames.CSharp)]
public sealed class EventPayloadAnalyzer : DiagnosticAnalyzer
{
    private static readonly DiagnosticDescriptor WrongPayload = new(
        "KESH001",
        "Wrong payload of an event",
        "{0} {1}, but here it goes {2}. Its enumeration says what it carries.",
        "Events",
        DiagnosticSeverity.Error,
        isEnabledByDefault: true);

    private static readonly SymbolDisplayFormat TypeName = SymbolDisplayFormat.MinimallyQualifiedFormat
        .RemoveMiscellaneousOptions(SymbolDisplayMiscellaneousOptions.IncludeNullableReferenceTypeModifier);

    public override ImmutableArray<DiagnosticDescriptor> SupportedDiagnostics { get; } =
        ImmutableArray.Create(WrongPayload);

    public override void Initialize(AnalysisContext context)
    {
        context.ConfigureGeneratedCodeAnalysis(GeneratedCodeAnalysisFlags.None);
        context.EnableConcurrentExecution();
        context.RegisterOperationAction(Check, OperationKind.Invocation);
    }

    private static void Check(OperationAnalysisContext context)
    {
        var call = (IInvocationOperation)context.Operation;
        var method = call.TargetMethod;
        if (method.ContainingType.ToDisplayString() != "Kesh.Core.Events.Streams"
            || method.Name is not ("Raise" or "RaiseLocal" or "Subscribe" or "Where" or "AsObservable")
            || (method.Name == "Where" && !method.IsGenericMethod)
            || call.Arguments.Length == 0
            || call.Arguments[0].Value is not IFieldReferenceOperation { Field: { IsConst: true } e })
        {
            return;
        }

        var types = e.GetAttributes().FirstOrDefault(a => a.AttributeClass?.Name == "CarriesAttribute")
            ?.ConstructorArguments[0].Values.Select(type => (string)type.Value!).ToArray() ?? [];
        var declared = Join(types);
        var used = Join(method.TypeArguments.Select(Name));

        // A subscriber to an event with two payloads can ignore the second one.
        if (declared != used && !(method.Name == "Subscribe" && types.Length == 2 && used == types[0]))
        {
            context.ReportDiagnostic(Diagnostic.Create(
                WrongPayload,
                call.Syntax.GetLocation(),
                $"{e.ContainingType.Name}.{e.Name}",
                declared == "" ? "is bare" : $"carries {declared}",
                used == "" ? "bare" : $"with {used}"));
        }
    }

    private static string Join(System.Collections.Generic.IEnumerable<string> types) =>
        string.Join(" and ", types);

    /// <summary>Returns the name as written in code, without the names of a tuple's elements.</summary>
    private static string Name(ITypeSymbol type) =>
        ((type as INamedTypeSymbol)?.TupleUnderlyingType ?? type).ToDisplayString(TypeName);
}
