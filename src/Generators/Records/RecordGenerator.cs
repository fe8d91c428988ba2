using System.Collections.Immutable;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.CSharp.Syntax;

namespace Kesh.Generators.Records;

/// <summary>
/// Writes what follows from the declaration of a configuration record: its constructor and reader, the accessors of
/// its references and unions, its schema for the content compiler, and the store's accessor of its template.
/// How to declare a record stands in src/Content/README.md.
/// </summary>
[Generator]
public sealed class RecordGenerator : IIncrementalGenerator
{
    public void Initialize(IncrementalGeneratorInitializationContext context)
    {
        var records = context.SyntaxProvider.CreateSyntaxProvider(
            static (node, _) => IsRecord(node),
            static (found, _) => Generate((INamedTypeSymbol)found.SemanticModel.GetDeclaredSymbol(found.Node)!));

        context.RegisterSourceOutput(records, static (output, record) => output.AddSource(record.File, record.Source));
        context.RegisterSourceOutput(
            records.Where(static record => record.Template.Identifier != "").Select(static (record, _) => record.Template).Collect(),
            static (output, templates) => WriteStore(output, templates));
    }

    private static bool IsRecord(SyntaxNode node) =>
        node is ClassDeclarationSyntax { BaseList: { } bases } type
        && type.Modifiers.Any(SyntaxKind.PartialKeyword)
        && bases.Types.Any(static b => b.Type is IdentifierNameSyntax { Identifier.Text: "ContentEntity" or "ChoiceItem" });

    private static (string File, string Source, TemplateModel Template) Generate(INamedTypeSymbol type)
    {
        var record = new RecordModel(type);
        return (record.FileName, new RecordWriter(record).Write(), record.Template);
    }

    private static void WriteStore(SourceProductionContext output, ImmutableArray<TemplateModel> templates)
    {
        if (!templates.IsEmpty)
        {
            output.AddSource("Storage.g.cs", StoreWriter.Write(templates.OrderBy(static t => t.Number).ToList()));
        }
    }
}
