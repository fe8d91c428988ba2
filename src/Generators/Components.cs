/*
 * Recognizes components by comparing the full names of a class's base types with that of the
 * engine's base class.
 */
using Microsoft.CodeAnalysis;

namespace Kesh.Generators;

internal static class Components
{
    private const string Base = "Kesh.Engine.Tree.Component";

    public static bool IsComponent(this INamedTypeSymbol type)
    {
        // Starts above the type, so Component itself doesn't count.
        for (var above = type.BaseType; above != null; above = above.BaseType)
        {
            if (above.ToDisplayString() == Base)
            {
                return true;
            }
        }

        return false;
    }
}
