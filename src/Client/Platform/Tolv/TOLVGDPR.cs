namespace Kesh.Client.Platform.Tolv;

/// <summary>Shows the publisher's user agreement, and knows how the player's data may be used.</summary>
public abstract class TOLVGDPR
{
    private static readonly ServiceInstance<TOLVGDPR> Instance = new(static () => new TOLVGDPRAndroid());

    public enum TOLVCCPAUserPreference { TOLVCCPAUserPreferenceShare = 0, TOLVCCPAUserPreferenceNotSharing = 1 }

    /// <summary>Object that receives the player's answer to the agreement, on the main thread.</summary>
    public ITOLVGDPRDelegate? Delegate { get; set; }

    public static TOLVGDPR getInstance() => Instance.Get();

    /// <summary>
    /// Tells the phone to check the player's age before it shows the agreement. The simulated phone ignores this.
    /// </summary>
    public abstract void enableAutomaticCOPPAFlow(string appId, string appSecret);

    public abstract void showDefaultAgreement(string appId);

    /// <summary>Whether players can decide if their data is shared. Only some countries require this.</summary>
    public abstract bool shouldShowCCPAButton();

    public abstract void setUserChangedCCPAPrefrences(TOLVCCPAUserPreference preference);

    public abstract TOLVCCPAUserPreference getCurrentCCPAUserPrefrences();
}

public interface ITOLVGDPRDelegate
{
    void userHasAcceptedGDPR(bool withAdvertising);

    void errorShowingAgreement();
}

internal sealed class TOLVGDPRAndroid : TOLVGDPR
{
    private readonly IJavaObject? _java =
        JavaBridge.Current.CallStatic("ru.vantel.tolvservice.TOLVGDPR$TOLVGDPRFactory", "getTOLVGDPR") as IJavaObject;

    public TOLVGDPRAndroid() => _java?.Call(
        "setDelegate",
        new JavaObject("ru.vantel.tolvservice.TOLVGDPR$TOLVGDPRDelegate")
        {
            ["userHasAcceptedGDPR"] = args =>
            {
                var withAdvertising = args[0] is true;
                TOLVDoOnMainThread.Execute(() => Delegate?.userHasAcceptedGDPR(withAdvertising));
                return null;
            },
            ["errorShowingAgreement"] = _ =>
            {
                TOLVDoOnMainThread.Execute(() => Delegate?.errorShowingAgreement());
                return null;
            },
        });

    public override void enableAutomaticCOPPAFlow(string appId, string appSecret) =>
        _java?.Call("enableAutomaticCOPPAFlow", appId, appSecret);

    public override void showDefaultAgreement(string appId) =>
        _java?.Call("showDefaultAgreementAtActivity", JavaBridge.Current.CurrentActivity, appId);

    public override bool shouldShowCCPAButton() => _java?.Call("shouldShowCCPAButton", JavaBridge.Current.CurrentActivity) is true;

    public override void setUserChangedCCPAPrefrences(TOLVCCPAUserPreference preference) =>
        _java?.Call("setUserChangedCCPAPreferences", JavaBridge.Current.CurrentActivity, (int)preference);

    public override TOLVCCPAUserPreference getCurrentCCPAUserPrefrences() =>
        (TOLVCCPAUserPreference)(_java?.Call("getCurrentCCPAUserPreference", JavaBridge.Current.CurrentActivity) as int? ?? 0);
}
