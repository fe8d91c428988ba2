using System.Globalization;
using Kesh.Client.Meta.Features.Popups;
using Kesh.Client.Platform.Social;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Tools;
using Kesh.Client.User;
using Kesh.Core.Time;

namespace Kesh.Client.Meta.Features.Settings;

/// <summary>
/// Opens when the user signs in to an account that already belongs to another player. Asks whether to continue with
/// that player or with the current one.
/// </summary>
[UiScreen(ScreenType.AccountSelect), MayLack(StateRole.SocialProfileMerge)]
public sealed class AccountSelectWindow(UserInfo userInfo) : Window
{
    protected override void OnOpen(object? context)
    {
        var question = context as Context ?? throw new ArgumentException("Nobody to choose from.", nameof(context));
        var (other, net) = (question.SocialUserInfo, question.SocialNet);
        Fill(InnerRefRole.Left, other.Nick, other.CastleLevel, other.Rating, DateTimeUtils.CreateFromUnixTime(other.RegisterTime));
        Fill(InnerRefRole.Right, userInfo.Nick.Value, userInfo.CastleLevel.Value, userInfo.Rating.Value, userInfo.RegisterTime.Value);
        GetInnerRef(InnerRefRole.Profile)?.SetState(net.GetStateRole());
        SetTextValues(TextRole.Description, net.GetNetIdString());

        // The user must confirm the choice. The phrase explains what it means for the player who isn't chosen.
        OnClick(ButtonRole.Left, () => Confirm(
            other.UserId, other.Nick, userInfo.Nick.Value, question.HasOwn ? "PopupMerge_Description" : "PopupMerge_Description_forever"));
        OnClick(ButtonRole.Right, () => Confirm(userInfo.Id.Value, userInfo.Nick.Value, other.Nick, "PopupMerge_Description_stay"));
        OnClick(ButtonRole.Cancel, Skip);
        OnClick(ButtonRole.Exit, Skip);

        void Skip()
        {
            question.OnSkipCallback?.Invoke();
            CloseSelf();
        }

        void Confirm(int chosen, string? name, string? otherName, string phrase) => ScreenType.PopupTwoOptions.Open(new TwoOptionsWindow.Context
        {
            StateRole = StateRole.SocialProfileMerge,
            SocNet = net,
            ProfileNameOne = name,
            ProfileNameSecond = otherName,
            Description = phrase,
            Callback = () =>
            {
                CloseSelf();
                question.Callback?.Invoke(chosen);
            },
        });
    }

    private void Fill(InnerRefRole role, string? name, int level, int rating, DateTime registered)
    {
        var view = GetInnerRef(role)!;
        view.SetText(TextRole.Name, name);
        view.SetText(TextRole.Level, $"{level}");
        view.SetAmount(TextRole.Rating, rating);
        view.SetText(TextRole.Time, registered.ToString("dd'.'MM'.'yy", CultureInfo.InvariantCulture));
    }

    public sealed class Context
    {
        public required SocialUserInfo SocialUserInfo { get; init; }

        public SocialNets SocialNet { get; init; }

        /// <summary>
        /// Whether the current player has another account of <see cref="SocialNet"/>. If not, there may be no way back
        /// to this player.
        /// </summary>
        public bool HasOwn { get; init; }

        /// <summary>Called with the id of the chosen player.</summary>
        public Action<int>? Callback { get; init; }

        /// <summary>Called when the user closes the window without choosing.</summary>
        public Action? OnSkipCallback { get; init; }
    }
}
