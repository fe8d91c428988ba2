using Kesh.Core.Amf3;

namespace Kesh.Server.Accounts;

/// <summary>What the content says about players, as far as the server itself must know it.</summary>
public interface IPlayerRules
{
    /// <summary>The state of a new player.</summary>
    Amf Create(long uid, DateTimeOffset time);

    /// <summary>Books what the time since the last command brought; tells how a season ended, if one did.</summary>
    Amf? Refresh(Amf state, DateTimeOffset now);
}
