using System.Text.Json;
using Kesh.Content.Facts;

namespace Kesh.Content.Compiler;

/// <summary>The facts go into the package as they are; here they are only read once to see that they can be.</summary>
public static class FactFiles
{
    public static void Check(string folder, Problems problems)
    {
        var facts = new DB();
        foreach (var path in In(folder))
        {
            try
            {
                if (DB.Read(Path.GetFileName(path), File.ReadAllText(path)) is { } fact)
                {
                    facts.Add(fact);
                }
            }
            catch (JsonException error)
            {
                var (line, column) = ((int)(error.LineNumber ?? 0) + 1, (int)(error.BytePositionInLine ?? 0) + 1);
                problems.Add(new Problem(path, line, column, error.Message.Split(" Path:")[0]));
            }
            catch (InvalidDataException error)
            {
                problems.Add(new Problem(path, 1, 1, error.Message));
            }
        }
    }

    public static void Copy(string folder, string target)
    {
        Directory.CreateDirectory(target);
        foreach (var path in In(folder))
        {
            File.Copy(path, Path.Combine(target, Path.GetFileName(path)), overwrite: true);
        }
    }

    private static IEnumerable<string> In(string folder) =>
        Directory.Exists(folder) ? Directory.EnumerateFiles(folder, "*.json").Order(StringComparer.Ordinal) : [];
}
