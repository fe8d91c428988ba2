namespace Kesh.Client.Platform;

/// <summary>Leads players out of the game: into other applications or to pages of the web.</summary>
public interface IAppLinks
{
    bool HasApp(string packageName);

    /// <summary>False when the application isn't there or doesn't take the address.</summary>
    bool TryOpenApp(string packageName, string address);

    /// <summary>False when the address is no page of the web.</summary>
    bool OpenBrowser(string address);
}
