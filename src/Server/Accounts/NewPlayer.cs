using Kesh.Core.Amf3;

namespace Kesh.Server.Accounts;

/// <summary>What a player starts with.</summary>
public static class NewPlayer
{
    public static Amf Create(long uid) => new()
    {
        ["uid"] = (int)uid,
        ["name"] = $"Player {uid}",
    };
}
