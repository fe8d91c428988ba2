/*
 * Fills a table of click sounds from the markup of a view: each direct child with the given name
 * adds one override, which ties a role to a sound chain. Other children are skipped.
 */
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Platform.Sounds;
using Kesh.Client.Ui.Feedback;

namespace Kesh.Client.Ui.Markup;

internal static class ClickSoundMaker
{
    /// <summary>Takes over the click sounds that a view gives its roles.</summary>
    public static void Add<TRole>(ClickSounds<TRole> sounds, MarkupElement view, string name)
        where TRole : struct, Enum
    {
        foreach (var sound in view.Children)
        {
            if (sound.Name == name)
            {
                sounds.SoundOverrides.Add(new(
                    sound.ReadMember<TRole>(sound.Required("role")), new AssetLink<SoundActionChainConfig>(sound.Required("chain"))));
            }
        }
    }
}
