using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Net.Http;
using Kesh.Runtime;

namespace Kesh.Client.Platform.Phone;

/// <param name="Network">Creates accounts, and finds them by their codes.</param>
/// <param name="OnAnswer">
/// Called once, with the account or, if the player hasn't signed in, with null. The window may still be open then, to
/// show the code of a new account.
/// </param>
public sealed record SignInQuestion(PhoneNetwork Network, Action<PhoneAccount?> OnAnswer);

/// <summary>Lets the player sign in with a new code or with one that they already have.</summary>
[UiScreen(ScreenType.PhoneSignIn)]
public sealed class SignInWindow : Window
{
    private PhoneAccount? _account;
    private StateRole _page;

    /// <summary>Receives the account; null once it has been called.</summary>
    private Action<PhoneAccount?>? _onAnswer;

    protected override bool AnswersAtSceneEnd => true;

    private string Typed => GetTextInput(TextInputRole.Code)!.InputField.Text;

    protected override void OnOpen(object? context)
    {
        var question = context as SignInQuestion;
        (_account, _onAnswer) = (null, question?.OnAnswer);
        GetTextInput(TextInputRole.Code)!.InputField.Text = "";
        OnAfterClose = Answer;
        OnClick(ButtonRole.New, () => Ask(() => question!.Network.Create()!));
        OnClick(ButtonRole.Enter, () => Show(StateRole.EnterCode));
        OnClick(ButtonRole.Back, () => Show(StateRole.Choice));
        OnClick(ButtonRole.Accept, SendCode);
        Refs.OnEnter(TextInputRole.Code, _ => SendCode());
        OnClick(ButtonRole.Copy, CopyCode);
        foreach (var way in new[] { ButtonRole.Ok, ButtonRole.Exit, ButtonRole.Cancel })
        {
            OnClick(way, CloseSelf);
        }

        Show(StateRole.Choice);

        void SendCode() => Ask(() => question!.Network.Find(Typed));
    }

    private void Answer()
    {
        var answer = _onAnswer;
        _onAnswer = null;
        answer?.Invoke(_account);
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
            // The Enter key has taken the focus away, but the player still has to type the code.
            GetTextInput(TextInputRole.Code)!.InputField.Activate();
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
            CloseSelf();
        }
        else
        {
            _account = account;
            SetText(TextRole.Value, account!.Code);
            Show(StateRole.New);

            // Don't wait until the window closes. The player may write the code down and then close the whole game, and
            // the code must lead to their account by then.
            Answer();
        }
    }

    private void CopyCode()
    {
        Stage.Clipboard.Text = _account!.Code;
        _ = SetState(StateRole.FadeIn);
    }
}
