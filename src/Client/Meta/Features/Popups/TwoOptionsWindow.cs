using Kesh.Client.Platform.Social;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Core.Text;

namespace Kesh.Client.Meta.Features.Popups;

/// <summary>
/// Asks a question with two answers. <see cref="Context.StateRole"/> determines the question and which button means
/// yes.
/// </summary>
[UiScreen(ScreenType.PopupTwoOptions)]
public sealed class TwoOptionsWindow : Window
{
    private Context _context = new();

    public void OnOkClick()
    {
        _context.Callback?.Invoke();
        CloseSelf();
    }

    public void OnCloseClick() => CloseSelf();

    protected override void OnOpen(object? context)
    {
        _context = context as Context ?? new Context();
        CloseOn(ButtonRole.Cancel, ButtonRole.Exit);
        SetState(_context.StateRole);
        switch (_context.StateRole)
        {
            case StateRole.Exit:
                BindChoice(OnOkClick, OnCloseClick);
                SetText(TextRole.Description, Refs.GetPhrase(_context.Description ?? "PopupExit_Description"));
                break;
            case StateRole.SocialProfileMerge:
                BindChoice(OnCloseClick, OnOkClick);
                SetText(TextRole.Description, Refs.GetPhrase(_context.Description ?? "PopupMerge_Description").F(
                    PlayerText.Literal(_context.ProfileNameOne), PlayerText.Literal(_context.ProfileNameSecond)));
                break;
            case StateRole.SocialLogOut:
                BindChoice(OnOkClick, OnCloseClick);
                SetText(TextRole.Description, _context.SocNet == SocialNets.SignInWithApple
                    ? Refs.GetPhrase("PopupLogout_Description_siwa")
                    : Refs.GetPhrase("PopupLogout_Description").F(_context.SocNet.GetNetIdString()));
                break;
        }
    }

    private void BindChoice(Action left, Action right)
    {
        OnClick(ButtonRole.Left, left);
        OnClick(ButtonRole.Right, right);
    }

    public sealed class Context
    {
        public StateRole StateRole { get; set; }

        public SocialNets SocNet { get; set; }

        /// <summary>Called when the player confirms, before the window closes.</summary>
        public Action? Callback { get; set; }

        /// <summary>
        /// Code of the phrase that explains what the player gives up; null for the usual one. Not used for logging out.
        /// </summary>
        public string? Description { get; set; }

        /// <summary>Name of the profile with which the player continues.</summary>
        public string? ProfileNameOne { get; set; }

        public string? ProfileNameSecond { get; set; }
    }
}
