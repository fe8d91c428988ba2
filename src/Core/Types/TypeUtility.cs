namespace Kesh.Core.Types;

/// <summary>Finds names and arguments of types.</summary>
public static class TypeUtility
{
    /// <summary>Returns the name without namespace and outer types. The type must not be generic.</summary>
    public static string GetName(Type type) => type.ToString().Split('.', '+')[^1];

    /// <summary>
    /// Returns the first type argument with which a type derives from a generic class, such as int for a subclass of
    /// <c>List&lt;int></c>. Returns null if the type doesn't derive from that class.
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
