/*
 * Replaces each "like" in a tree of nodes by the content that it refers to, changing the tree in
 * place. Resolve handles the records of a dictionary by name and everything else only by position
 * within lists. A record's pattern is resolved before the record itself, so chains of copies work
 * in any order of the file. Merge and its helpers build new nodes and leave the pattern as it is,
 * though the copy shares the nodes that it doesn't change.
 */
using System.Globalization;

namespace Kesh.Content.Compiler.Source;

/// <summary>
/// Resolves the key "like", by which a record or a list's element copies another one. The copy differs only in the keys
/// that the author has written.
/// </summary>
/// <remarks>
/// To change single elements of a copied list, the author gives their positions, from 1: { "2": { "count": 5 } }.
/// </remarks>
internal sealed class Inheritance(Problems problems)
{
    private const string Like = "like";
    /// <summary>
    /// Keys that tell the kind of a record; Merge compares their texts.
    /// </summary>
    private static readonly string[] Tags = ["choice", "statisticId"];

    /// <summary>
    /// Names already begun in the current template. They are unique only there, so Resolve clears
    /// the set for each dictionary.
    /// </summary>
    private readonly HashSet<string> _resolved = [];
    /// <summary>
    /// The records now being resolved, each waiting for the one above it. A "like" that names one
    /// of them would close a circle.
    /// </summary>
    private readonly Stack<string> _path = [];

    /// <summary>Adds everything that the records of one template inherit.</summary>
    public void Resolve(SourceNode root, bool isDictionary)
    {
        if (isDictionary)
        {
            _resolved.Clear();
            // The names are copied first, because ResolveRecord replaces entries of root.Members
            // during the loop.
            foreach (var name in root.Members.Select(member => member.Key).ToList())
            {
                ResolveRecord(root, name);
            }
        }
        else
        {
            ResolveLists(root);
        }
    }

    private void ResolveRecord(SourceNode root, string name)
    {
        if (!_resolved.Add(name))
        {
            return;
        }

        _path.Push(name);
        var at = root.Members.FindIndex(member => member.Key == name);
        var record = root.Members[at].Value;
        if (record[Like] is { } like)
        {
            if (like.Kind != SourceKind.Text || root[like.Text] is null)
            {
                var names = root.Members.Select(member => member.Key);
                problems.Add(like, $"\"like\" names another record of this file, not {like.Describe()}{Problems.Suggest(like.Text, names)}");
            }
            else if (_path.Contains(like.Text))
            {
                // Must be tested before the recursive call, which would return silently for a name
                // already begun. If a is like b and b is like a, the problem is reported at b,
                // which keeps its own keys; a then still copies b.
                problems.Add(like, $"\"{name}\" would be like itself");
            }
            else
            {
                ResolveRecord(root, like.Text);
                // The pattern is looked up again, since the call above may have replaced its node.
                // Its "id" isn't inherited: two records with one id would clash.
                record = Merge(root[like.Text]!, record, "id");
                root.Members[at] = root.Members[at] with { Value = record };
            }

            // Needed after a problem, and when Merge returns the changes untouched because the
            // tags differ.
            record.Members.RemoveAll(member => member.Key == Like);
        }

        ResolveLists(record);
        _path.Pop();
    }

    /// <summary>In a list, "like" is the position of an earlier element, from 1.</summary>
    private void ResolveLists(SourceNode node)
    {
        for (var i = 0; i < node.Items.Count; i++)
        {
            if (node.Items[i][Like] is { } like)
            {
                // Only earlier elements are allowed, and these are already resolved, so no circle
                // can arise. The third element has i = 2 and may name 1 or 2.
                if (like is { Kind: SourceKind.Number, Number: >= 1 } && like.Number <= i && like.Number % 1 == 0)
                {
                    node.Items[i] = Merge(node.Items[(int)like.Number - 1], node.Items[i]);
                }
                else
                {
                    problems.Add(like, $"In a list \"like\" is the place of an element before, from 1 to {i}, not {like.Describe()}");
                }

                node.Items[i].Members.RemoveAll(member => member.Key == Like);
            }

            ResolveLists(node.Items[i]);
        }

        node.Members.ForEach(member => ResolveLists(member.Value));
    }

    private SourceNode Merge(SourceNode pattern, SourceNode changes, string? ownKey = null)
    {
        // If the tags differ, the new record is of another kind than the one that it copies. It then inherits nothing.
        if (Array.Exists(Tags, tag => pattern[tag] is { } one && changes[tag] is { } other && one.Text != other.Text))
        {
            return changes;
        }

        var result = new SourceNode(SourceKind.Object, changes.File, changes.Line, changes.Column);
        // A key written as null has a node of its own, so it counts as a change and replaces the
        // inherited value.
        foreach (var member in pattern.Members.Where(member => member.Key != ownKey && changes[member.Key] is null))
        {
            result.Members.Add(member);
        }

        foreach (var member in changes.Members.Where(member => member.Key != Like))
        {
            result.Members.Add(pattern[member.Key] is { } inherited ? member with { Value = Change(inherited, member.Value) } : member);
        }

        return result;
    }

    /// <summary>
    /// Objects merge key by key: { "x": 1, "y": 2 } changed by { "y": 3 } keeps x. An object
    /// written over a list changes single places, while a list written over a list replaces it
    /// whole.
    /// </summary>
    private SourceNode Change(SourceNode inherited, SourceNode change) => (inherited.Kind, change.Kind) switch
    {
        (SourceKind.Object, SourceKind.Object) => Merge(inherited, change),
        (SourceKind.List, SourceKind.Object) => ChangePlaces(inherited, change),
        _ => change,
    };

    private SourceNode ChangePlaces(SourceNode inherited, SourceNode changes)
    {
        var result = new SourceNode(SourceKind.List, changes.File, changes.Line, changes.Column);
        // Copies the list, so that replacing an element doesn't alter the pattern.
        result.Items.AddRange(inherited.Items);
        foreach (var change in changes.Members)
        {
            // Accepts digits only, without sign or spaces. Places can be changed but not added:
            // for a list of 3, "4" is a problem.
            if (int.TryParse(change.Key, NumberStyles.None, CultureInfo.InvariantCulture, out var place) && place >= 1 && place <= result.Items.Count)
            {
                result.Items[place - 1] = Change(result.Items[place - 1], change.Value);
            }
            else
            {
                problems.Add(change, $"The inherited list has the places 1 to {result.Items.Count}, not \"{change.Key}\"");
            }
        }

        return result;
    }
}
