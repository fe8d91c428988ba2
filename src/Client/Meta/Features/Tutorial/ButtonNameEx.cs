using Kesh.Client.Ui.Links;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Content.Facts;

namespace Kesh.Client.Meta.Features.Tutorial;

/// <summary>Facts name buttons by words, since they know no screens.</summary>
public static class ButtonNameEx
{
    /// <exception cref="ArgumentException">There is no such screen or role.</exception>
    public static ButtonSelector ToSelector(this ButtonName name) => new()
    {
        Screen = Enum.Parse<ScreenType>(name.Screen), Role = Enum.Parse<ButtonRole>(name.Role),
        WithId = name.Id != null, Id = name.Id ?? "", WithTag = name.Tag != null, Tag = name.Tag ?? "",
    };

    /// <summary>The button on the open screens, or none.</summary>
    public static ScreenButtonInfo? Find(this ButtonName? name) => name == null ? null : Window.GetButtonInfo(name.ToSelector());
}
