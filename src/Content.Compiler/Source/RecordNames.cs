using System.Globalization;
using System.Reflection;
using System.Text;
using System.Text.Json;
using Kesh.Content.Records;

namespace Kesh.Content.Compiler.Source;

/// <summary>
/// Replaces names of records in the text of a fact by their ids, because the game knows records only by id. The names
/// are the keys of dictionaries that are marked with <see cref="IdOfAttribute{TTarget}"/>.
/// </summary>
internal static class RecordNames
{
    /// <summary>
    /// Returns the text with ids, in which all lines are at their old places. Reports names that don't exist.
    /// </summary>
    public static string ToIds(string text, SourceNode root, Type kind, ContentSource source, Problems problems)
    {
        var names = new List<(SourceMember Name, int Id)>();
        foreach (var property in kind.GetProperties())
        {
            if (FindTemplate(property, source) is { } template && root[JsonNamingPolicy.CamelCase.ConvertName(property.Name)] is { } records)
            {
                foreach (var member in records.Members)
                {
                    var id = template.IdOf(member.Key);
                    names.Add((member, id ?? 0));
                    if (id == null)
                    {
                        problems.Add(member, $"There is no \"{member.Key}\" in {template.Identifier}{Problems.Suggest(member.Key, template.Names)}");
                    }
                }
            }
        }

        return names.Count == 0 ? text : Replace(text, names);
    }

    private static TemplateSource? FindTemplate(PropertyInfo property, ContentSource source)
    {
        var target = property.GetCustomAttributes()
            .Select(static attribute => attribute.GetType())
            .FirstOrDefault(static type => type.IsGenericType && type.GetGenericTypeDefinition() == typeof(IdOfAttribute<>))?.GetGenericArguments()[0];
        return target == null ? null : source.Templates.First(template => template.Type.Type == target);
    }

    private static string Replace(string text, List<(SourceMember Name, int Id)> names)
    {
        // Columns count bytes. Start with the last name, so that the places of the others stay valid.
        var lines = text.Split('\n').Select(Encoding.UTF8.GetBytes).ToArray();
        foreach (var (name, id) in names.OrderByDescending(static name => name.Name.Column))
        {
            var line = lines[name.Line - 1];
            var start = name.Column;
            var end = Array.IndexOf(line, (byte)'"', start);
            lines[name.Line - 1] = [.. line.AsSpan(0, start), .. Encoding.UTF8.GetBytes(id.ToString(CultureInfo.InvariantCulture)), .. line.AsSpan(end)];
        }

        return string.Join('\n', lines.Select(Encoding.UTF8.GetString));
    }
}
