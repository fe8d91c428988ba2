using Kesh.Client.Ui.Links;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Content.Facts;

namespace Kesh.Client.Meta.Features.Tutorial;

/// <summary>Finds the button that the tutorial's settings describe with the names of its window and its role.</summary>
public static class ButtonNameEx
{
    /// <exception cref="ArgumentException">The window or the role doesn't exist.</exception>
    public static ButtonSelector ToSelector(this ButtonName name) => new()
    {
        Screen = Enum.Parse<ScreenType>(name.Screen), Role = Enum.Parse<ButtonRole>(name.Role),
        WithId = name.Id != null, Id = name.Id ?? "", WithTag = name.Tag != null, Tag = name.Tag ?? "",
    };

    /// <summary>Returns the button in the open windows, or null.</summary>
    public static ScreenButtonInfo? Find(this ButtonName? name) => name == null ? null : Window.GetButtonInfo(name.ToSelector());
}
