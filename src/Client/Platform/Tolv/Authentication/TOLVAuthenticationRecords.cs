namespace Kesh.Client.Platform.Tolv.Authentication;

public enum TOLVAuthenticationNetwork { GoogleGames = 7, SignInWithApple = 12, Brennic = 14 }

/// <summary>What the game asks to know of the player.</summary>
public enum TOLVAuthenticationScope { SIWAFullName = 0 }

/// <summary>The outcome of a login.</summary>
public sealed record TOLVAuthenticationCredential(
    string UserIdentifier, TOLVAuthenticationUser? User, TOLVAuthenticationAccessToken AccessToken, TOLVAuthenticationNetwork SocialId);

/// <summary>Opens the account, so it is never logged.</summary>
public sealed record TOLVAuthenticationAccessToken(string AccessToken, TOLVAuthenticationNetwork SocialId)
{
    public override string ToString() => $"a token of {SocialId}";
}

public sealed record TOLVAuthenticationUser(string UserId, string NickName, TOLVAuthenticationNetwork SocialId);
