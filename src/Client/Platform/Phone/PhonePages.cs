using Kesh.Client.Platform.Tolv;
using Kesh.Client.Ui.Screens;

namespace Kesh.Client.Platform.Phone;

/// <summary>Help, opinions and other games: a few words each, and the way to the game's page, where everything else stands.</summary>
internal sealed class PhonePages
{
    private IJavaObject? _showListener;

    public static IJavaObject Support { get; } = new JavaObject("TOLVHaldenSupport")
    {
        ["getHaldenSupport"] = static _ => Support,
        ["setWidgetTheme"] = static _ => null,

        // Nobody answers here, so there is never a new answer.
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

    /// <param name="arguments">The window above which it opens, the topic, the language, and who wants to know of its end.</param>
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
