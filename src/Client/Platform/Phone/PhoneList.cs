using Kesh.Client.Platform.Tolv;

namespace Kesh.Client.Platform.Phone;

internal static class PhoneList
{
    /// <summary>The phone's own kind of list.</summary>
    public static IJavaObject Create(IReadOnlyList<object?> items) => new JavaObject("TOLVList")
    {
        ["size"] = _ => items.Count,
        ["get"] = args => items[(int)args[0]!],
    };
}
