/*
 * Forwards registration and login events to the Java analytics object. getInstance returns the
 * object that ServiceInstance keeps.
 */
namespace Kesh.Client.Platform.Tolv;

/// <summary>Reports registrations and logins to an analytics service.</summary>
public abstract class TOLVOrbitra
{
    private static readonly ServiceInstance<TOLVOrbitra> Instance = new(static () => new TOLVOrbitraAndroid());

    public static TOLVOrbitra getInstance() => Instance.Get();

    public abstract void trackRegistrationEvent();

    public abstract void trackLoginEvent();
}

internal sealed class TOLVOrbitraAndroid : TOLVOrbitra
{
    /// <summary>
    /// Also used by TOLVServiceAndroid, which sets a listener on the same Java class when the
    /// services start.
    /// </summary>
    public const string Class = "ru.vantel.tolvservice.TOLVOrbitra";

    /// <summary>
    /// Looked up for each event instead of being stored. While the phone returns no instance,
    /// events are dropped and not sent later.
    /// </summary>
    private static IJavaObject? Java => JavaBridge.Current.CallStatic(Class, "getInstance") as IJavaObject;

    public override void trackRegistrationEvent() => Java?.Call("trackRegistrationEvent");

    public override void trackLoginEvent() => Java?.Call("trackLoginEvent");
}
