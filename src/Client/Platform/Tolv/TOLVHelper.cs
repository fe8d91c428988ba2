namespace Kesh.Client.Platform.Tolv;

/// <summary>Converts data between the phone and the game.</summary>
internal static class TOLVHelper
{
    private const string Domain = "ru.vantel.tolvservice";

    /// <summary>Returns null if there was no error.</summary>
    public static TOLVError? ToError(object? error) => error is not IJavaObject java
        ? null
        : new TOLVError(java.Call("getErrorCode") as int? ?? 0, java.Text("getErrorText"), java.Call("getDomain") as string ?? Domain);

    /// <summary>Calls a method that returns a text. If the result is null, returns an empty string.</summary>
    public static string Text(this IJavaObject java, string method, params object?[] arguments) =>
        java.Call(method, arguments) as string ?? "";

    /// <summary>Returns the items of a Java list.</summary>
    public static IEnumerable<object?> ToList(object? list)
    {
        for (var i = 0; list is IJavaObject java && java.Call("size") is int size && i < size; i++)
        {
            yield return java.Call("get", i);
        }
    }

    /// <summary>
    /// Creates a map for the phone. Only values of the types string, int, float and bool are supported; others are left
    /// out.
    /// </summary>
    public static TOLVAndroidBundle ToBundle(IEnumerable<KeyValuePair<string, object?>> values)
    {
        var bundle = new TOLVAndroidBundle();
        foreach (var (key, value) in values)
        {
            switch (value)
            {
                case string text:
                    bundle.PutString(key, text);
                    break;
                case int number:
                    bundle.PutInt(key, number);
                    break;
                case float number:
                    bundle.PutFloat(key, number);
                    break;
                case bool flag:
                    bundle.PutBoolean(key, flag);
                    break;
            }
        }

        return bundle;
    }
}
