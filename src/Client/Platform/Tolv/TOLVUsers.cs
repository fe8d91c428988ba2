/*
 * Passes the player's id to the Java users object and reads the current user back as a TOLVUser.
 * TolvManager compares that user's id with the player's to decide whether to register a new one.
 */
namespace Kesh.Client.Platform.Tolv;

/// <summary>Tells the publisher's services who plays on this phone.</summary>
public abstract class TOLVUsers
{
    private static readonly ServiceInstance<TOLVUsers> Instance = new(static () => new TOLVUsersAndroid());

    public static TOLVUsers getInstance() => Instance.Get();

    public abstract void setUserId(string id);

    /// <summary>Returns a new id that no other player has.</summary>
    public abstract string generateUserIdentifier();

    public abstract TOLVUser? getCurrentUser();
}

public sealed record TOLVUser(string? UserId, long RegisterTime, long LoginTime);

internal sealed class TOLVUsersAndroid : TOLVUsers
{
    private readonly IJavaObject? _java = JavaBridge.Current.GetStatic("ru.vantel.tolvservice.TOLVUsers", "instance");

    public override void setUserId(string id) => _java?.Call("setUserId", id);

    /// <summary>
    /// Empty if there is no Java object or it gives no text, so callers must check before using it
    /// as an id.
    /// </summary>
    public override string generateUserIdentifier() => _java?.Text("generateUserIdentifier") ?? "";

    /// <summary>
    /// Null if Java returns no user object. A time that isn't a long becomes 0, and an id that
    /// isn't a string becomes null.
    /// </summary>
    public override TOLVUser? getCurrentUser() => _java?.Call("getCurrentUser") is IJavaObject user
        ? new TOLVUser(
            user.Call("objectForKey", "userId") as string, user.Call("registerTime") as long? ?? 0, user.Call("loginTime") as long? ?? 0)
        : null;
}
