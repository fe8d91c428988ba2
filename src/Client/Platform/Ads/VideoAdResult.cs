namespace Kesh.Client.Platform.Ads;

/// <summary>How a rewarded video ended.</summary>
public enum VideoAdResult
{
    Error = 0,
    NotAvailable = 1,
    UserCancel = 2,
    Rewarded = 3,
}
