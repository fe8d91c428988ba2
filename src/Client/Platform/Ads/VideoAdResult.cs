/*
 * Tells how a video ad ended; an unset value means Error.
 */
namespace Kesh.Client.Platform.Ads;

public enum VideoAdResult
{
    Error = 0,
    NotAvailable = 1,
    UserCancel = 2,
    Rewarded = 3,
}
