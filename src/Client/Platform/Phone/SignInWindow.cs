using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Net.Http;
using Kesh.Runtime;

namespace Kesh.Client.Platform.Phone;

/// <param name="Network">Creates accounts, and finds them by their codes.</param>
/// <param name="OnAnswer">Called once, with the account or, if the player hasn't signed in, with null.</param>
public sealed record SignInQuestion(PhoneNetwork Network, Action<PhoneAccount?> OnAnswer);

/// <summary>Lets the player sign in with a new code or with one that they already have.</summary>
[UiScreen(ScreenType.PhoneSignIn)]
public sealed class SignInWindow : Window
{
    private PhoneAccount? _account;
    private StateRole _page;

    /// <summary>Whether the player is done with the window; false if it closes because its scene ends.</summary>
    private bool _isLeft;

    protected override bool AnswersAtSceneEnd => true;

    private string Typed => GetTextInput(TextInputRole.Code)!.InputField.Text;

    protected override void OnOpen(object? context)
    {
        var question = context as SignInQuestion;
        (_account, _isLeft) = (null, false);
        GetTextInput(TextInputRole.Code)!.InputField.Text = "";
        OnAfterClose = () => question?.OnAnswer(_isLeft ? _account : null);
        OnClick(ButtonRole.New, () => Ask(() => question!.Network.Create()!));
        OnClick(ButtonRole.Enter, () => Show(StateRole.EnterCode));
        OnClick(ButtonRole.Back, () => Show(StateRole.Choice));
        OnClick(ButtonRole.Accept, () => Ask(() => question!.Network.Find(Typed)));
        OnClick(ButtonRole.Copy, CopyCode);

        // A player who has seen their new code is signed in, whichever way they leave the window.
        foreach (var way in new[] { ButtonRole.Ok, ButtonRole.Exit, ButtonRole.Cancel })
        {
            OnClick(way, Leave);
        }

        Show(StateRole.Choice);
    }

    private void Leave()
    {
        _isLeft = true;
        CloseSelf();
    }

    private void Show(StateRole page, string? phrase = null)
    {
        _page = page;
        _ = SetState(page);
        SetText(TextRole.Info, phrase == null ? "" : Refs.GetPhrase(phrase));
        GetText(TextRole.Info)!.SetActive(phrase != null);
        if (page == StateRole.EnterCode)
        {
            GetTextInput(TextInputRole.Code)!.InputField.Activate();
        }
    }

    private void Ask(Func<Task<PhoneAccount?>> ask)
    {
        if (_page == StateRole.EnterCode && string.IsNullOrWhiteSpace(Typed))
        {
            return;
        }

        Take(ask()).Forget("#phone# Signing in");
    }

    private async Task Take(Task<PhoneAccount?> answer)
    {
        var (closed, page) = (Closed, _page);
        _ = SetState(StateRole.Loading);
        PhoneAccount? account = null;
        string? phrase = null;
        try
        {
            account = await answer;
            phrase = account == null ? "PhoneSignIn_unknown" : null;
        }
        catch (HttpRequestFailed error)
        {
            Log.Warning($"#phone# {error.Message}");
            phrase = "PhoneSignIn_no_answer";
        }

        if (closed.IsCancellationRequested)
        {
            return;
        }

        if (phrase != null)
        {
            Show(page, phrase);
        }
        else if (page == StateRole.EnterCode)
        {
            _account = account;
            Leave();
        }
        else
        {
            _account = account;
            SetText(TextRole.Value, account!.Code);
            Show(StateRole.New);
        }
    }

    private void CopyCode()
    {
        Stage.Clipboard.Text = _account!.Code;
        _ = SetState(StateRole.FadeIn);
    }
}
