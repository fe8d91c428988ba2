namespace Kesh.Core.Types;

/// <summary>Names and arguments of types, for tools.</summary>
public static class TypeUtility
{
    /// <summary>Without namespace and enclosing types.</summary>
    public static string GetName(Type type) => type.ToString().Split('.', '+')[^1];

    /// <summary>The first argument with which the type, or one of its bases, was built from the generic one.</summary>
    public static Type? GetTypeOfRawGeneric(Type generic, Type toCheck)
    {
        for (var type = toCheck; type != null && type != typeof(object); type = type.BaseType)
        {
            if (type.IsGenericType && type.GetGenericTypeDefinition() == generic)
            {
                return type.GetGenericArguments()[0];
            }
        }

        return null;
    }
}
