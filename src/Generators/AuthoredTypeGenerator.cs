/*
 * Builds the source of the class AuthoredTypes while the project compiles. Initialize gathers two
 * inputs, the component classes and the marked properties, and reduces their symbols to strings.
 * Write turns both into one text: the classes become Find, and the properties become TrySet and
 * TryRead, whose bodies both come from WriteFields. The text is only added to the assembly that
 * declares the attribute itself.
 */
using System.Collections.Immutable;
using System.Text;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp.Syntax;

namespace Kesh.Generators;

/// <summary>
/// Generates a table of the components that screens can contain, and of their properties marked <c>[Authored]</c>. With
/// this table, components needn't be registered by hand or searched for at run time.
/// </summary>
[Generator]
public sealed class AuthoredTypeGenerator : IIncrementalGenerator
{
    private const string Attribute = "Kesh.Client.Ui.Markup.AuthoredAttribute";

    public void Initialize(IncrementalGeneratorInitializationContext context)
    {
        // The tuples hold strings instead of symbols, so that they compare by value and an edit
        // that changes none of them doesn't cause the table to be written again.
        var fields = context.SyntaxProvider.ForAttributeWithMetadataName(
            Attribute,
            static (node, _) => node is PropertyDeclarationSyntax,
            static (found, _) => (
                Type: NameOf(found.TargetSymbol.ContainingType),
                found.TargetSymbol.Name,
                Value: ((IPropertySymbol)found.TargetSymbol).Type.WithNullableAnnotation(NullableAnnotation.None)
                    .ToDisplayString(SymbolDisplayFormat.FullyQualifiedFormat)));
        // The first function looks only at syntax, because it runs for many nodes. It passes
        // classes directly inside a namespace, so nested ones never get into the table. A class
        // that isn't a component becomes default, whose null name the Where below filters out.
        var types = context.SyntaxProvider.CreateSyntaxProvider(
                static (node, _) => node is ClassDeclarationSyntax { Parent: BaseNamespaceDeclarationSyntax },
                static (found, stop) => found.SemanticModel.GetDeclaredSymbol(found.Node, stop) is INamedTypeSymbol
                {
                    IsAbstract: false, IsGenericType: false, IsStatic: false,
                } type && type.IsComponent() ? (type.Name, Type: NameOf(type)) : default)
            .Where(static type => type.Name != null);
        // Assembly looks only at the project's own types. A project that merely references the
        // attribute gets false here and thus no table.
        var hasScreens = context.CompilationProvider.Select(
            static (compilation, _) => compilation.Assembly.GetTypeByMetadataName(Attribute) != null);
        context.RegisterSourceOutput(
            types.Collect().Combine(fields.Collect()).Combine(hasScreens),
            static (output, all) =>
            {
                if (all.Right)
                {
                    output.AddSource("AuthoredTypes.g.cs", Write(all.Left.Left, all.Left.Right));
                }
            });
    }

    private static string NameOf(ISymbol type) => type.ToDisplayString(SymbolDisplayFormat.FullyQualifiedFormat);

    private static string Write(
        ImmutableArray<(string Name, string Type)> types, ImmutableArray<(string Type, string Name, string Value)> fields)
    {
        // The empty line at the end of this and the following texts gives them a final line break,
        // so that the next part starts on its own line.
        var code = new StringBuilder("""
            #nullable enable
            #pragma warning disable CS0612, CS0618 // Files can also name obsolete components.
            namespace Kesh.Client.Ui.Markup;

            internal static class AuthoredTypes
            {
                public static System.Type? Find(string name) => name switch
                {

            """);
        // A partial class arrives once per declaration, and two equal arms wouldn't compile, hence
        // Distinct. Components in different namespaces still need different names, as only the
        // short name is matched. The ordinal order keeps the text independent of the order of the
        // inputs.
        foreach (var (name, type) in types.Distinct().OrderBy(t => t.Type, System.StringComparer.Ordinal))
        {
            code.AppendLine($"        \"{name}\" => typeof({type}),");
        }

        code.Append("""
                    _ => null,
                };

                /// <summary>Sets a property. Returns false if the component has none with this name.</summary>
                public static bool TrySet(global::Kesh.Engine.Tree.Component component, string name, AuthoredValue value)
                {

            """);
        // For a float property Speed, this gives "target0.Speed = value.As<float>();".
        WriteFields(code, fields, "component is {0} {1}", "{0}.{1} = value.{2}();");
        code.Append("""
                    return false;
                }

                /// <summary>
                /// Reads a value like <see cref="TrySet"/>, but without setting it. Returns false if there is no such
                /// property.
                /// </summary>
                public static bool TryRead(System.Type type, string name, AuthoredValue value)
                {

            """);
        // Here there is only a type and no instance, so the value is converted and the result
        // dropped.
        WriteFields(code, fields, "type.IsAssignableTo(typeof({0}))", "value.{2}();");
        return code.Append("""
                    return false;
                }
            }

            """).ToString();
    }

    /// <summary>
    /// Writes one if per declaring type, not an else chain. A derived component thus also passes
    /// the test of its base class, and a name that one switch doesn't know falls through to the
    /// next and finally to "return false".
    /// </summary>
    private static void WriteFields(
        StringBuilder code, ImmutableArray<(string Type, string Name, string Value)> fields, string isOfType, string use)
    {
        var number = 0;
        foreach (var type in fields.GroupBy(f => f.Type).OrderBy(g => g.Key, System.StringComparer.Ordinal))
        {
            // A variable declared in the condition of an if stays in scope after it, so each needs
            // its own number.
            var target = "target" + number++;
            code.AppendLine($"        if ({string.Format(isOfType, type.Key, target)})")
                .AppendLine("        {").AppendLine("            switch (name)").AppendLine("            {");
            foreach (var field in type)
            {
                code.AppendLine($"                case \"{field.Name}\": {string.Format(use, target, field.Name, ReadingOf(field.Value))} return true;");
            }

            code.AppendLine("            }").AppendLine("        }");
        }
    }

    /// <summary>
    /// Chooses the method of AuthoredValue that reads the type. The substring keeps the closing
    /// bracket: IReadOnlyList&lt;int&gt;, written in full, becomes AsList&lt;int&gt;, and int
    /// becomes As&lt;int&gt;.
    /// </summary>
    private static string ReadingOf(string type)
    {
        const string list = "global::System.Collections.Generic.IReadOnlyList<";
        return type.StartsWith(list, System.StringComparison.Ordinal) ? "AsList<" + type.Substring(list.Length) : $"As<{type}>";
    }
}
