using Kesh.Content.Store;
using Kesh.Core.Amf3;
using Kesh.Core.App;
using Kesh.Runtime;

namespace Kesh.Content;

/// <summary>
/// The whole content in memory: 67 templates, each a dictionary of records by id or a single record of settings. Adding
/// a template again updates its records in place, so existing references see the new values. Only one thread at a time
/// may use it.
/// </summary>
/// <remarks>The generator writes the templates' accessors from the declarations of the record classes.</remarks>
public sealed partial class Storage
{
    /// <summary>All templates, in the order of the numbers in their declarations.</summary>
    public static IReadOnlyList<TypeInfo> Templates => Registry;

    /// <summary>
    /// The list of available templates. If <see cref="AddTemplate"/> is set too, each of them is loaded on first use.
    /// </summary>
    public ConfigFile? ConfigFile { get; set; }

    /// <summary>
    /// Reads one template of <see cref="ConfigFile"/> into the store. If this is null, nothing is loaded on first use.
    /// </summary>
    public Action<Storage, Store.FileInfo>? AddTemplate { get; set; }

    /// <summary>
    /// Makes the store load templates from a folder on first use. If the manifest is empty, nothing is loaded.
    /// </summary>
    public void UseFolder(string folder, byte[] manifest)
    {
        ConfigFile = new ConfigFile(manifest, FilePlace.Internal);
        AddTemplate = (storage, file) => storage.AddFileBinary(file.Name, File.ReadAllBytes(Path.Combine(folder, file.Path)));
    }

    /// <summary>
    /// Makes the store load templates from a folder on first use, with a manifest from the same folder.
    /// </summary>
    public void UseFolder(string folder, string manifest = "config_en.amf") =>
        UseFolder(folder, File.ReadAllBytes(Path.Combine(folder, manifest)));

    /// <summary>
    /// Increases whenever a template has been read. If it has changed, values that were derived from records may be
    /// outdated.
    /// </summary>
    public int Edition { get; private set; }

    public void AddFileBinary(string identifier, byte[] bytes) => AddFileBinary(identifier, Amf.Decode(bytes));

    /// <summary>
    /// Reads a template: adds new records and updates those that the store already has. It never removes a record.
    /// </summary>
    public void AddFileBinary(string identifier, Amf root)
    {
        if (FindTemplate(identifier) is not { } template)
        {
            LogDebug($"Storage type for file {identifier} not found");
            return;
        }

        try
        {
            template.Add(this, root);
        }
        finally
        {
            ForgetDerived(identifier);
            Edition++;
        }
    }

    public void LoadTemplate(string identifier)
    {
        if (ConfigFile?.GetTemplate(identifier) is { } file)
        {
            AddTemplate?.Invoke(this, file);
        }
    }

    /// <summary>
    /// Loads one template per step and yields the progress from 0 to 1. If a template can't be loaded, the handler gets
    /// the exception and there are no more steps.
    /// </summary>
    public IEnumerable<float> Preload(Action<Exception>? onError = null)
    {
        // Number of steps that count as done from the start.
        const int Before = 2;
        for (var i = 0; i < Registry.Length; i++)
        {
            try
            {
                Registry[i].Accessor(this);
            }
            catch (Exception error)
            {
                onError?.Invoke(error);
                yield break;
            }

            yield return (i + 1 + Before) / (float)(Registry.Length + Before);
        }
    }

    private static TypeInfo? FindTemplate(string identifier)
    {
        foreach (var template in Registry)
        {
            if (template.Identifier == identifier)
            {
                return template;
            }
        }

        return null;
    }

    private void LoadMissing(string identifier)
    {
        if (ConfigFile != null)
        {
            LoadTemplate(identifier);
        }
    }

    private void AddDictionary<T>(ref Dictionary<int, T>? slot, Amf root, string identifier, Func<Storage, Amf, T> create)
        where T : ContentEntity
    {
        var records = slot ??= new Dictionary<int, T>(root.AssocSize());
        if (root.AssocSize() == 0 && root.IndexedSize() > 0)
        {
            throw new InvalidCastException($"The template {identifier} must hold its records under names, not as a dense list");
        }

        foreach (var entry in root)
        {
            var id = entry.Value.GetInt("id", 0);
            if (records.TryGetValue(id, out var known))
            {
                known.UpdateData(this, entry.Value);
            }
            else
            {
                records[id] = CreateObject(entry.Value, identifier, id, create);
            }
        }
    }

    private void AddSettings<T>(ref T? slot, Amf root, string identifier, Func<Storage, Amf, T> create)
        where T : ContentEntity
    {
        if (slot is null)
        {
            slot = CreateObject(root, identifier, -1, create);
        }
        else
        {
            slot.UpdateData(this, root);
        }
    }

    private T CreateObject<T>(Amf data, string identifier, int id, Func<Storage, Amf, T> create)
    {
        try
        {
            return create(this, data);
        }
        catch (Exception error)
        {
            var entity = id == -1 ? "unknown" : id.ToString();
            Log.Error($"Storage.CreateObject exception [file: {identifier}, entityId: {entity}]\n{error.Message}", error);
            throw;
        }
    }

    /// <summary>Logs a line as an error, but only if <see cref="BuildConfig.IsDebugEnabled"/> returns true.</summary>
    private void LogDebug(string line)
    {
        if (BuildConfig.IsDebugEnabled())
        {
            Log.Error(line);
        }
    }
}
