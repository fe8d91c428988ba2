namespace Kesh.Client.Platform;

/// <summary>Opens other apps and web pages.</summary>
public interface IAppLinks
{
    bool HasApp(string packageName);

    /// <summary>Returns false if the app isn't installed or doesn't accept the address.</summary>
    bool TryOpenApp(string packageName, string address);

    /// <summary>Returns false if the address isn't a web page.</summary>
    bool OpenBrowser(string address);
}
