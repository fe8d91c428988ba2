using Kesh.Content.Store;
using Kesh.Core.Amf3;
using Kesh.Core.App;
using Kesh.Runtime;

namespace Kesh.Content;

/// <summary>
/// All configuration in memory: 67 templates, each a dictionary of records by id or one record of settings. Adding a
/// template again updates its records in place, so whoever holds one sees the new values.
/// Belongs to one thread at a time.
/// </summary>
/// <remarks>The accessors of the templates are written from the declarations of the record classes.</remarks>
public sealed partial class Storage
{
    /// <summary>Every template, in the order in which they are loaded.</summary>
    public static IReadOnlyList<TypeInfo> Templates => Registry;

    /// <summary>With a manifest set, a template is loaded when it is first asked for.</summary>
    public ConfigFile? ConfigFile { get; set; }

    /// <summary>Reads one template of the manifest into the store; needed for loading on first use.</summary>
    public Action<Storage, Store.FileInfo>? AddTemplate { get; set; }

    /// <summary>Reads templates from a packed folder when they are first asked for; an empty manifest names none.</summary>
    public void UseFolder(string folder, byte[] manifest)
    {
        ConfigFile = new ConfigFile(manifest, FilePlace.Internal);
        AddTemplate = (storage, file) => storage.AddFileBinary(file.Name, File.ReadAllBytes(Path.Combine(folder, file.Path)));
    }

    /// <summary>The same with the manifest that lies in the folder.</summary>
    public void UseFolder(string folder, string manifest = "config_en.amf") =>
        UseFolder(folder, File.ReadAllBytes(Path.Combine(folder, manifest)));

    /// <summary>Number that rises whenever a template has been read. Anything made from the records before then may be outdated.</summary>
    public int Edition { get; private set; }

    public void AddFileBinary(string identifier, byte[] bytes) => AddFileBinary(identifier, Amf.Decode(bytes));

    /// <summary>Adds a template, or reads it anew into the records that are there. No record is ever removed.</summary>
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
    /// Touches one template a step, which loads it where that is still to do, and yields the progress, 1 at the end.
    /// A failure goes to the handler and ends the steps.
    /// </summary>
    public IEnumerable<float> Preload(Action<Exception>? onError = null)
    {
        // The two accessors before the templates count as steps already done.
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

    /// <summary>For developers: templates that aren't known and paths that lead nowhere.</summary>
    private void LogDebug(string line)
    {
        if (BuildConfig.IsDebugEnabled())
        {
            Log.Error(line);
        }
    }
}
