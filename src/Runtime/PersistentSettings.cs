using System.Globalization;
using System.Text.Json;

namespace Kesh.Runtime;

/// <summary>
/// Small values that outlive the process, by key. Changes reach the file with <see cref="Save"/>, whole or not at all.
/// Main thread only.
/// </summary>
public sealed class PersistentSettings
{
    private readonly string? _file;
    private readonly Dictionary<string, string> _values = [];

    /// <summary>Without a file nothing is kept, which suits tests.</summary>
    public PersistentSettings(string? file = null)
    {
        _file = file;
        if (file == null || !File.Exists(file))
        {
            return;
        }

        try
        {
            _values = JsonSerializer.Deserialize<Dictionary<string, string>>(File.ReadAllBytes(file)) ?? [];
        }
        catch (JsonException error)
        {
            Log.Error($"#app# The settings can't be read and start anew: {error.Message}");
        }
    }

    public bool HasKey(string key) => _values.ContainsKey(key);

    public string GetString(string key, string defaultValue = "") => _values.GetValueOrDefault(key, defaultValue);

    public int GetInt(string key, int defaultValue = 0) =>
        int.TryParse(GetString(key), CultureInfo.InvariantCulture, out var value) ? value : defaultValue;

    public float GetFloat(string key, float defaultValue = 0) =>
        float.TryParse(GetString(key), CultureInfo.InvariantCulture, out var value) ? value : defaultValue;

    public void SetString(string key, string value) => _values[key] = value;

    public void SetInt(string key, int value) => _values[key] = value.ToString(CultureInfo.InvariantCulture);

    public void SetFloat(string key, float value) => _values[key] = value.ToString(CultureInfo.InvariantCulture);

    public void DeleteKey(string key) => _values.Remove(key);

    public void DeleteAll() => _values.Clear();

    public void Save()
    {
        if (_file == null)
        {
            return;
        }

        Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(_file))!);
        var next = _file + ".new";
        using (var stream = File.Create(next))
        {
            JsonSerializer.Serialize(stream, _values);
            stream.Flush(flushToDisk: true);
        }

        File.Move(next, _file, overwrite: true);
    }
}
