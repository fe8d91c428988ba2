/*
 * Shows a page whose topic decides the title, the text and the anchor on the website. OnOpen takes
 * all of this from the context and wires the buttons: Ok opens the browser and then closes the
 * window, Exit and Cancel just close it. The caller's callback is handed to OnAfterClose, not to a
 * single button.
 */
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Core.Text;

namespace Kesh.Client.Platform.Phone;

public enum PhonePageTopic { Support, Feedback, OtherGames }

/// <param name="OnClosed">Called once, when the page is closed.</param>
public sealed record PageContext(PhonePageTopic Topic, Action OnClosed);

/// <summary>A page of the phone, with a short text and a link to the game's website.</summary>
[UiScreen(ScreenType.PhonePage)]
public sealed class PageWindow(IAppLinks links, UserInfo userInfo) : Window
{
    protected override bool AnswersAtSceneEnd => true;

    protected override void OnOpen(object? context)
    {
        // A missing context, or one of another type, gives the support page with a callback that
        // does nothing.
        var page = context as PageContext ?? new PageContext(PhonePageTopic.Support, static () => { });
        var (title, text, anchor) = page.Topic switch
        {
            PhonePageTopic.Feedback => ("PhonePage_feedback", "PhonePage_feedback_text", "#feedback"),
            PhonePageTopic.OtherGames => ("PhonePage_games", "PhonePage_games_text", "#games"),
            _ => ("PhonePage_support", "PhonePage_support_text", "#support"),
        };
        SetText(TextRole.Title, Storage.GetPhrase(title));
        SetText(TextRole.Description, Storage.GetPhrase(text).F(userInfo.Id.Value));
        OnAfterClose = page.OnClosed;
        OnClick(ButtonRole.Ok, () =>
        {
            // Without a current platform the address shrinks to the anchor, for example "#games".
            links.OpenBrowser($"{Storage.GetCurrentPlatform()?.AppStoreURL}{anchor}");
            CloseSelf();
        });
        CloseOn(ButtonRole.Exit, ButtonRole.Cancel);
    }
}
