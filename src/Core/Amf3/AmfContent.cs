using System.Collections;
using System.Diagnostics.CodeAnalysis;

namespace Kesh.Core.Amf3;

/// <summary>
/// The content of an array: children with keys, in the order in which they were added, and a list. As a dictionary, it
/// contains only the children with keys.
/// </summary>
public sealed class AmfContent : IReadOnlyDictionary<string, Amf>
{
    public int Count => Keyed.Count;

    public IEnumerable<string> Keys => this.Select(static entry => entry.Key);

    public IEnumerable<Amf> Values => this.Select(static entry => entry.Value);

    internal OrderedDictionary<string, Amf> Keyed { get; } = [];

    internal List<Amf> Dense { get; } = [];

    public Amf this[string key] => Keyed[key];

    public bool ContainsKey(string key) => Keyed.ContainsKey(key);

    public bool TryGetValue(string key, [MaybeNullWhen(false)] out Amf value) => Keyed.TryGetValue(key, out value);

    /// <summary>
    /// Enumerates the children with keys. Others may be added meanwhile, because reading a missing key adds it.
    /// </summary>
    public IEnumerator<KeyValuePair<string, Amf>> GetEnumerator()
    {
        for (var i = 0; i < Count; i++)
        {
            yield return Keyed.GetAt(i);
        }
    }

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}
