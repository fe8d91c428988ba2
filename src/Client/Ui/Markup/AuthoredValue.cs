using System.Numerics;
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Ui.Sounds;
using Kesh.Engine.Drawing;
using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.Ui.Markup;

/// <summary>
/// Converts the text of an attribute to the type of the property that it sets. For nodes and components, "#id" refers
/// to an element of the file.
/// </summary>
internal readonly struct AuthoredValue(ViewBuilder builder, MarkupElement element, string text)
{
    private static readonly Dictionary<Type, Func<ViewBuilder, MarkupElement, string, object>> Readers = new()
    {
        [typeof(string)] = (_, _, text) => text,
        [typeof(bool)] = (_, e, text) => e.ReadBool(text),
        [typeof(float)] = (_, e, text) => e.ReadNumber(text),
        [typeof(int)] = (_, e, text) => (int)e.ReadNumber(text),
        [typeof(Vector2)] = (_, e, text) => e.ReadPair(text),
        [typeof(Rgba)] = (builder, e, text) => Face.ReadPlainColor(builder, e, text),
        [typeof(Sprite)] = (builder, element, text) => builder.Picture(element, text),
        [typeof(Template)] = (builder, _, text) => builder.Library.GetItem(text),
        [typeof(AssetLink<SoundActionChainConfig>)] = SoundReader.ReadChain,
        [typeof(Node)] = (builder, e, text) => builder.Find(e, text.TrimStart('#')),
        [typeof(UiRect)] = (builder, e, text) => builder.Find(e, text.TrimStart('#')).Rect!,
    };

    /// <summary>
    /// Reads a value. Those of a list are separated by spaces, such as "#cards #emoji". In a preview, the result can be
    /// null.
    /// </summary>
    public object? Read(Type type)
    {
        if (Readers.TryGetValue(type, out var read))
        {
            return read(builder, element, text);
        }

        if (type.IsEnum)
        {
            return Enum.TryParse(type, text, ignoreCase: true, out var member) ? member : throw element.NoMember(type, text);
        }

        if (type.IsGenericType && type.GetGenericTypeDefinition() == typeof(IReadOnlyList<>))
        {
            var words = MarkupElement.Words(text);
            var list = Array.CreateInstance(type.GenericTypeArguments[0], words.Length);
            for (var i = 0; i < words.Length; i++)
            {
                list.SetValue(new AuthoredValue(builder, element, words[i]).Read(type.GenericTypeArguments[0]), i);
            }

            return list;
        }

        if (text.StartsWith('#'))
        {
            if (builder.Library.IsPreview)
            {
                // In a preview, only check that the id exists. The component may be a stand-in, which doesn't have the
                // expected type.
                builder.Find(element, text[1..]);
                return null;
            }

            foreach (var component in builder.Find(element, text[1..]).Components)
            {
                if (type.IsInstanceOfType(component))
                {
                    return component;
                }
            }
        }

        throw element.Fault($"\"{text}\" is no {type.Name}");
    }
}
