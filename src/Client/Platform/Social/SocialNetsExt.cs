namespace Kesh.Client.Platform.Social;

/// <summary>What belongs to each network.</summary>
public static class SocialNetsExt
{
    private static readonly string[] Names = ["Stub", "GooglePlay", "Mobile", "Brennic", "Apple ID"];

    /// <summary>The name that players know.</summary>
    public static string GetNetIdQX(this SocialNets net) => (uint)net < (uint)Names.Length ? Names[(int)net] : "";
}
