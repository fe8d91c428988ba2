namespace Kesh.Core.Types;

/// <summary>Finds names and arguments of types.</summary>
public static class TypeUtility
{
    /// <summary>Returns the name without namespace and outer types. The type must not be generic.</summary>
    public static string GetName(Type type) => type.ToString().Split('.', '+')[^1];

    /// <summary>
    /// Looks for a generic class among a type and its base classes, and returns the class's first type argument; null
    /// if the class isn't found. For example, this is int for <c>List&lt;int></c> and its subclasses.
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
