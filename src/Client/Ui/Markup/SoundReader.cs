using Kesh.Client.Foundation.Assets;
using Kesh.Client.Ui.Feedback;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Sounds;
using Kesh.Runtime;

namespace Kesh.Client.Ui.Markup;

internal static class SoundReader
{
    /// <summary>Links to a chain of sounds by its name. The game loads it when it is first played; a preview looks at once.</summary>
    public static AssetLink<SoundActionChainConfig> ReadChain(ViewBuilder builder, MarkupElement element, string name)
    {
        var chain = new AssetLink<SoundActionChainConfig>(name);
        if (builder.Library.IsPreview && name != "" && chain.Asset == null)
        {
            Log.Error($"#ui# {element.Fault($"there is no sound \"{name}\"").Message}");
        }

        return chain;
    }

    /// <summary>Takes over the click sounds that a view gives its roles.</summary>
    public static void AddClicks<TRole>(ViewBuilder builder, ClickSounds<TRole> sounds, MarkupElement view, string name)
        where TRole : struct, Enum
    {
        foreach (var sound in view.Children)
        {
            if (sound.Name == name)
            {
                sounds.SoundOverrides.Add(new(
                    sound.ReadMember<TRole>(sound.Required("role")), ReadChain(builder, sound, sound.Required("chain"))));
            }
        }
    }

    /// <summary>Sounds that buttons bring along. The view's own come before them.</summary>
    public static void AddClicks(ViewBuilder builder, ButtonSoundOverrides sounds, IEnumerable<MarkupElement> buttons)
    {
        foreach (var button in buttons)
        {
            // Without a role nobody can tell it from the other buttons.
            if (button["role"] is { } role)
            {
                sounds.SoundOverrides.Add(new(button.ReadMember<ButtonRole>(role), ReadChain(builder, button, button["sound"]!)));
            }
        }
    }
}
