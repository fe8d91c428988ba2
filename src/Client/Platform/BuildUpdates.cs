using Kesh.Client.Foundation;
using Kesh.Runtime;

namespace Kesh.Client.Platform;

/// <summary>
/// Checks whether testers have the newest build. Because no builds are distributed, there is never a newer one.
/// </summary>
public sealed class BuildUpdates(PersistentSettings settings, GameOptions options)
{
    private const string IsOnPref = "AppCenterUpdate";

    /// <summary>
    /// Checks for a newer build if the developers' tools exist, unless a tester has switched this off.
    /// </summary>
    public void CheckAtStart()
    {
        if (options.IsDev && settings.GetInt(IsOnPref, 1) != 0)
        {
            Check();
        }
    }

    public void Check() => Log.Info("#app# There is no newer build");

    public void SetOn(bool isOn)
    {
        settings.SetInt(IsOnPref, isOn ? 1 : 0);
        settings.Save();
    }
}
