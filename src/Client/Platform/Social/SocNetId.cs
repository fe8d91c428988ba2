using System.Text.Json.Nodes;

namespace Kesh.Client.Platform.Social;

/// <summary>Tokens that prove to the server which account the player has in a network, such as Google Play.</summary>
public sealed record SocNetId(SocialNets SocialNet, params IReadOnlyList<(string Name, string Value)> Tokens)
{
    public string SocNet => SocialNet.GetNetIdServer();

    public static SocNetId MobileId(string deviceId) =>
        new(SocialNets.MobileDevice, ("device_id", deviceId), ("unique_user_key", deviceId));

    /// <summary>Returns null for the device itself and for unknown networks.</summary>
    public static SocNetId? Create(SocialAuthInfo info) => info.SocNet is SocialNets.GooglePlay or SocialNets.Brennic or SocialNets.SignInWithApple
        ? new(info.SocNet, (info.SocNet.GetServerFirstTokenId(), info.SocNet.GetFirstToken(info)))
        : null;

    public JsonObject ToJson() => new(Tokens.Select(static token => KeyValuePair.Create<string, JsonNode?>(token.Name, token.Value)));

    public override string ToString() => SocNet;
}
