/*
 * Answers the game's questions about consent and age, mostly with fixed replies. Showing the
 * agreement reports acceptance at once to the listener from setDelegate, so that must be set
 * first; without it nothing is reported. Only the CCPA preference is saved in the settings.
 */
using Kesh.Client.Platform.Tolv;
using Kesh.Runtime;

namespace Kesh.Client.Platform.Phone;

/// <summary>
/// Accepts the user agreement without asking the player, because the simulated phone gives no data to other companies.
/// </summary>
internal sealed class PhoneConsent(PersistentSettings settings)
{
    private const string Sharing = "ccpa";
    private IJavaObject? _listener;

    public IJavaObject Agreement => field ??= new JavaObject("TOLVGDPR")
    {
        ["setDelegate"] = args => _listener = (IJavaObject?)args[0],
        ["enableAutomaticCOPPAFlow"] = static _ => null,
        ["showDefaultAgreementAtActivity"] = _ => _listener?.Call("userHasAcceptedGDPR", false),
        ["shouldShowCCPAButton"] = static _ => false,
        ["setUserChangedCCPAPreferences"] = args =>
        {
            settings.SetInt(Sharing, (int)args[1]!);
            settings.Save();
            return null;
        },
        ["getCurrentCCPAUserPreference"] = _ => settings.GetInt(Sharing),
    };

    /// <summary>
    /// getParameters returns the gate itself, so settings made on the "parameters" end up at the
    /// handlers below.
    /// </summary>
    public IJavaObject AgeGate => field ??= new JavaObject("TOLVCOPPA")
    {
        ["getParameters"] = _ => AgeGate,
        ["setRestrictEnabled"] = static _ => null,
        ["setEmailFile"] = static _ => null,
    };
}
