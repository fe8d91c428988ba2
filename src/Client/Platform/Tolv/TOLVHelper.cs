namespace Kesh.Client.Platform.Tolv;

/// <summary>Turns what the phone hands over into what the game reads.</summary>
internal static class TOLVHelper
{
    private const string Domain = "ru.vantel.tolvservice";

    /// <summary>Null for no error.</summary>
    public static TOLVError? ToError(object? error) => error is not IJavaObject java
        ? null
        : new TOLVError(java.Call("getErrorCode") as int? ?? 0, java.Text("getErrorText"), java.Call("getDomain") as string ?? Domain);

    /// <summary>An empty text where the phone has none.</summary>
    public static string Text(this IJavaObject java, string method, params object?[] arguments) =>
        java.Call(method, arguments) as string ?? "";

    /// <summary>What one of the phone's own lists holds.</summary>
    public static IEnumerable<object?> ToList(object? list)
    {
        for (var i = 0; list is IJavaObject java && java.Call("size") is int size && i < size; i++)
        {
            yield return java.Call("get", i);
        }
    }

    /// <summary>Only texts, whole numbers, floats and booleans travel; other values are left out.</summary>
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
