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
    private readonly Dictionary<string, string> _values;
    private bool _isChanged;

    /// <summary>Without a file nothing is kept, which suits tests.</summary>
    public PersistentSettings(string? file = null)
    {
        _file = file;
        _values = Load(file);
    }

    public bool HasKey(string key) => _values.ContainsKey(key);

    public string GetString(string key, string defaultValue = "") => _values.GetValueOrDefault(key, defaultValue);

    /// <summary>The default also stands in for what is no whole number.</summary>
    public int GetInt(string key, int defaultValue = 0) =>
        int.TryParse(GetString(key), CultureInfo.InvariantCulture, out var value) ? value : defaultValue;

    public float GetFloat(string key, float defaultValue = 0) =>
        float.TryParse(GetString(key), CultureInfo.InvariantCulture, out var value) ? value : defaultValue;

    public void SetString(string key, string value)
    {
        if (!_values.TryGetValue(key, out var old) || old != value)
        {
            _values[key] = value;
            _isChanged = true;
        }
    }

    public void SetInt(string key, int value) => SetString(key, value.ToString(CultureInfo.InvariantCulture));

    public void SetFloat(string key, float value) => SetString(key, value.ToString(CultureInfo.InvariantCulture));

    public void DeleteKey(string key) => _isChanged |= _values.Remove(key);

    public void DeleteAll()
    {
        _isChanged |= _values.Count > 0;
        _values.Clear();
    }

    /// <summary>
    /// For what is made once and kept for ever. When two processes begin with the same new file at the same moment, what the
    /// quicker one has kept counts for both.
    /// </summary>
    public string GetOrKeep(string key, Func<string> make)
    {
        if (GetString(key).Length == 0)
        {
            SetString(key, make());
            if (_file != null && !File.Exists(_file))
            {
                KeepFirst(_file);
            }

            if (Load(_file).GetValueOrDefault(key) is { Length: > 0 } kept)
            {
                _values[key] = kept;
            }
        }

        Save();
        return GetString(key);
    }

    /// <summary>Writes changes now. A full or locked disk is logged, and the next call tries again.</summary>
    public void Save()
    {
        if (_file == null || !_isChanged)
        {
            return;
        }

        var next = _file + ".new";
        try
        {
            DamagedFile.MakeRoom(Path.GetFullPath(_file));
            using (var stream = File.Create(next))
            {
                JsonSerializer.Serialize(stream, _values);
                stream.Flush(flushToDisk: true);
            }

            File.Move(next, _file, overwrite: true);
            _isChanged = false;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Error($"#app# Can't save the settings to {_file}: {error.Message}");
        }
    }

    /// <summary>Leaves a file alone that another process has written meanwhile.</summary>
    private void KeepFirst(string file)
    {
        var first = $"{file}.{Environment.ProcessId}-{Environment.CurrentManagedThreadId}";
        try
        {
            DamagedFile.MakeRoom(Path.GetFullPath(file));
            File.WriteAllBytes(first, JsonSerializer.SerializeToUtf8Bytes(_values));
            File.Move(first, file, overwrite: false);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // Its values are read next. Without any the usual way of saving says what is wrong.
            if (File.Exists(first))
            {
                File.Delete(first);
            }
        }
    }

    private static Dictionary<string, string> Load(string? file)
    {
        try
        {
            if (File.Exists(file))
            {
                return JsonSerializer.Deserialize<Dictionary<string, string>>(File.ReadAllBytes(file)) ?? [];
            }
        }
        catch (JsonException error)
        {
            DamagedFile.PutAside(file!, error.Message);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Error($"#app# Can't read the settings in {file}, starting with none: {error.Message}");
        }

        return [];
    }
}
