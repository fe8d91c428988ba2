using System.Globalization;
using Kesh.Content.Compiler.Packing;
using Kesh.Content.Store;

namespace Kesh.Content.Compiler;

/// <summary>
/// The command line. "build OUT" checks the authored content and packs it into a folder. "show TEMPLATE [ID or name]
/// [LANGUAGE]" prints a template, or one of its records, as the game reads it. "assets raise" raises the game's version
/// and lists the pictures and sounds that every game of this version has. "assets keep" only renews the list.
/// </summary>
internal static class Program
{
    private static int Main(string[] arguments)
    {
        var compiler = new ContentCompiler();
        var assets = FindAssets();
        var isSound = compiler.Compile(assets);
        foreach (var problem in compiler.Problems.Shorten())
        {
            Console.Error.WriteLine(problem);
        }

        if (!isSound)
        {
            return 1;
        }

        switch (arguments)
        {
            case ["build", var folder]:
                PackageWriter.Write(folder, compiler.Packed);
                compiler.Facts!.Write(Path.Combine(folder, "facts"));
                Console.WriteLine("Content packed");
                return 0;
            case ["show", var template, .. var rest]:
                return Show(compiler, template, rest);
            case ["assets", ("raise" or "keep") and var what]:
                Console.WriteLine($"Listed the assets of version {new ShippedAssets(Path.GetDirectoryName(assets)!).Renew(compiler, what == "raise")}");
                return 0;
            default:
                Console.Error.WriteLine("build OUT | show TEMPLATE [ID or name] [LANGUAGE] | assets raise | assets keep");
                return 2;
        }
    }

    private static int Show(ContentCompiler compiler, string identifier, string[] rest)
    {
        var type = Storage.Templates.FirstOrDefault(template => template.Identifier == identifier);
        if (type is null)
        {
            var known = Storage.Templates.Select(template => template.Identifier);
            Console.Error.WriteLine($"There is no template \"{identifier}\"{Problems.Suggest(identifier, known)}");
            return 1;
        }

        var language = rest is [_, var wanted] ? wanted : Languages.First;
        if (!compiler.Packed.ContainsKey(language))
        {
            Console.Error.WriteLine($"Players can't choose the language \"{language}\"{Problems.SuggestAmong(language, compiler.Packed.Keys)}");
            return 1;
        }

        var storage = compiler.Load(language);
        if (type.Find is not { } find || rest.Length == 0)
        {
            Console.WriteLine(RecordText.Of(type.Slot(storage)));
            return 0;
        }

        var id = int.TryParse(rest[0], CultureInfo.InvariantCulture, out var number) ? number : compiler.Source![identifier].IdOf(rest[0]);
        var record = id is { } found ? find(storage, found) : null;
        Console.WriteLine(record is null ? $"There is no {rest[0]} in {identifier}" : RecordText.Of(record));
        return record is null ? 1 : 0;
    }

    /// <summary>Returns the folder "assets" of the repository that contains the current folder.</summary>
    private static string FindAssets()
    {
        for (var folder = new DirectoryInfo(Environment.CurrentDirectory); folder != null; folder = folder.Parent)
        {
            if (File.Exists(Path.Combine(folder.FullName, "Kesh.slnx")))
            {
                return Path.Combine(folder.FullName, "assets");
            }
        }

        throw new DirectoryNotFoundException("Call this inside the repository");
    }
}
