using Kesh.Client.Platform.Tolv;
using Kesh.Client.Ui.Screens;

namespace Kesh.Client.Platform.Phone;

/// <summary>
/// The pages for support, feedback and other games. Each of them has a short text and a link to the game's website.
/// </summary>
internal sealed class PhonePages
{
    private IJavaObject? _showListener;

    public static IJavaObject Support { get; } = new JavaObject("TOLVHaldenSupport")
    {
        ["getHaldenSupport"] = static _ => Support,
        ["setWidgetTheme"] = static _ => null,

        // This phone has no support team behind it, so there is never a new answer.
        ["setTicketListener"] = static _ => null,
        ["checkTickets"] = static _ => null,
    };

    public IJavaObject Showcase => field ??= new JavaObject("TOLVShowcase")
    {
        ["setNewContentListener"] = static _ => null,
        ["clearCache"] = static _ => null,
        ["setShowListener"] = args => _showListener = (IJavaObject?)args[0],
        ["showContent"] = _ =>
        {
            var listener = _showListener;
            ScreenType.PhonePage.Open(new PageContext(PhonePageTopic.OtherGames, () => listener?.Call("onShowFinished")));
            return null;
        },
    };

    /// <param name="arguments">
    /// The window above which the dialog opens, the topic, the language, and a listener for the end of the dialog.
    /// </param>
    public static IJavaObject CreateDialog(object?[] arguments) => new JavaObject("TOLVHaldenSupportDialog")
    {
        ["showOnUIThread"] = _ =>
        {
            ScreenType.PhonePage.Open(new PageContext(
                arguments[1] is "feedback" ? PhonePageTopic.Feedback : PhonePageTopic.Support, () => ((IJavaObject)arguments[3]!).Call("onClose")));
            return null;
        },
    };
}
