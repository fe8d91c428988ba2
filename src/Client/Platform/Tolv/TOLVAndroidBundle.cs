/*
 * Wraps an Android Bundle and forwards each typed Put method to the Java object, which callers
 * then pass on through Java. TOLVHelper.ToBundle chooses the method by the value's type.
 */
namespace Kesh.Client.Platform.Tolv;

/// <summary>A dictionary that can be passed to the phone's services.</summary>
public sealed class TOLVAndroidBundle
{
    public IJavaObject Java { get; } = JavaBridge.Current.New("android.os.Bundle");

    /// <summary>
    /// Stores null as an empty string, so the key is present either way.
    /// </summary>
    public void PutString(string key, string? value) => Java.Call("putString", key, value ?? "");

    public void PutInt(string key, int value) => Java.Call("putInt", key, value);

    public void PutBoolean(string key, bool value) => Java.Call("putBoolean", key, value);

    public void PutFloat(string key, float value) => Java.Call("putFloat", key, value);

    public void PutBundle(string key, TOLVAndroidBundle value) => Java.Call("putBundle", key, value.Java);
}
