using Kesh.Client.Platform.Tolv;

namespace Kesh.Client.Platform.Phone;

internal static class PhoneBundle
{
    /// <summary>Takes everything; nobody on this phone needs it back.</summary>
    public static IJavaObject Create() => new JavaObject("android.os.Bundle")
    {
        ["putString"] = static _ => null,
        ["putInt"] = static _ => null,
        ["putBoolean"] = static _ => null,
        ["putFloat"] = static _ => null,
        ["putBundle"] = static _ => null,
    };
}
