namespace Kesh.Core.Types;

/// <summary>Finds names and arguments of types.</summary>
public static class TypeUtility
{
    /// <summary>Returns the name without namespace and outer types. The type must not be generic.</summary>
    public static string GetName(Type type) => type.ToString().Split('.', '+')[^1];

    /// <summary>
    /// For a type that derives from the generic class, returns the first type argument of that class. For example, this
    /// is int for a subclass of <c>List&lt;int></c>. For other types, returns null.
    /// </summary>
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
