/*
 * Builds a tree of elements from XML, depth first: children are complete before their parent is
 * created, because a finished element never changes. Each element checks its children as soon as
 * it exists, and the root's own attributes are checked last. Mistakes in syntax and in content
 * both surface as MarkupException.
 */
using System.Xml;

namespace Kesh.Client.Ui.Markup;

/// <summary>
/// Reads a markup file, such as that of a window or item, and checks it with <see cref="MarkupSchema"/>.
/// </summary>
internal static class MarkupReader
{
    /// <summary>
    /// The root has depth 0, so 101 levels pass and the next one fails. This bounds the recursion.
    /// </summary>
    private const int DeepestNesting = 100;

    private static readonly XmlReaderSettings Settings = new()
    {
        DtdProcessing = DtdProcessing.Prohibit, IgnoreComments = true, IgnoreWhitespace = true, IgnoreProcessingInstructions = true,
    };

    /// <exception cref="MarkupException">The file has a mistake.</exception>
    public static MarkupElement Read(string file, TextReader text)
    {
        using var reader = XmlReader.Create(text, Settings);
        try
        {
            reader.MoveToContent();
            var root = Read(reader, file, 0);
            MarkupSchema.CheckRoot(root);
            return root;
        }
        catch (XmlException error)
        {
            throw new MarkupException(file, Math.Max(error.LineNumber, 1), error.Message);
        }
    }

    /// <summary>
    /// Expects the reader on a start tag and leaves it on the node after the element's end.
    /// </summary>
    private static MarkupElement Read(XmlReader reader, string file, int depth)
    {
        var (name, line) = (reader.LocalName, ((IXmlLineInfo)reader).LineNumber);
        if (depth > DeepestNesting)
        {
            throw new MarkupException(file, line, "too many elements inside each other");
        }

        var attributes = new List<KeyValuePair<string, string>>(reader.AttributeCount);
        while (reader.MoveToNextAttribute())
        {
            // Skip the attributes with which editors find the schema.
            if (reader.Prefix is not ("xmlns" or "xsi") && reader.LocalName != "xmlns")
            {
                attributes.Add(new(string.Intern(reader.LocalName), reader.Value));
            }
        }

        // Go back from the last attribute, where IsEmptyElement would be false even for an element
        // without content.
        reader.MoveToElement();
        var children = new List<MarkupElement>();
        if (!reader.IsEmptyElement)
        {
            reader.Read();
            while (reader.NodeType != XmlNodeType.EndElement)
            {
                if (reader.NodeType != XmlNodeType.Element)
                {
                    throw new MarkupException(file, ((IXmlLineInfo)reader).LineNumber, $"text stands loose in <{name}>: give it to an attribute");
                }

                children.Add(Read(reader, file, depth + 1));
            }
        }

        reader.Read();
        var element = new MarkupElement(string.Intern(name), file, line, [.. attributes], [.. children]);
        // The parent's name is needed to tell "state/image" from "image", so an element checks its
        // children, not itself.
        MarkupSchema.Check(element);
        return element;
    }
}
