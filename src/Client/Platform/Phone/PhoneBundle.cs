using Kesh.Client.Platform.Tolv;

namespace Kesh.Client.Platform.Phone;

internal static class PhoneBundle
{
    /// <summary>
    /// Creates a map that accepts all values but doesn't keep them, because nothing on this phone reads them.
    /// </summary>
    public static IJavaObject Create() => new JavaObject("android.os.Bundle")
    {
        ["putString"] = static _ => null,
        ["putInt"] = static _ => null,
        ["putBoolean"] = static _ => null,
        ["putFloat"] = static _ => null,
        ["putBundle"] = static _ => null,
    };
}
