namespace Kesh.Client.Platform.Tolv.Authentication;

public enum TOLVAuthenticationNetwork { GoogleGames = 7, SignInWithApple = 12, Brennic = 14 }

/// <summary>Data about the player that the game requests at a login.</summary>
public enum TOLVAuthenticationScope { SIWAFullName = 0 }

/// <summary>The result of a login.</summary>
public sealed record TOLVAuthenticationCredential(
    string UserIdentifier, TOLVAuthenticationUser? User, TOLVAuthenticationAccessToken AccessToken, TOLVAuthenticationNetwork SocialId);

/// <summary>Secret token that gives access to the account. It must never be logged.</summary>
public sealed record TOLVAuthenticationAccessToken(string AccessToken, TOLVAuthenticationNetwork SocialId)
{
    public override string ToString() => $"a token of {SocialId}";
}

public sealed record TOLVAuthenticationUser(string UserId, string NickName, TOLVAuthenticationNetwork SocialId);
