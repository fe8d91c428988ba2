using System.Collections.Immutable;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.CSharp.Syntax;

namespace Kesh.Generators.Records;

/// <summary>
/// Generates the code for the records of the content: constructors, readers, accessors for references and unions,
/// schemas for the content compiler, and the accessors of templates in the store. src/Content/README.md explains how to
/// declare a record.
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
