using Kesh.Client.Platform.Tolv;

namespace Kesh.Client.Platform.Phone;

internal static class PhoneList
{
    /// <summary>Creates a stand-in for a Java list, which the game expects from the phone's services.</summary>
    public static IJavaObject Create(IReadOnlyList<object?> items) => new JavaObject("TOLVList")
    {
        ["size"] = _ => items.Count,
        ["get"] = args => items[(int)args[0]!],
    };
}
