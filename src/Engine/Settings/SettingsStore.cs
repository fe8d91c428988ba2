/*
 * Keeps named settings as text in memory and mirrors them in one JSON file. The constructor reads
 * the file once, and after that all reads and writes go to the dictionary. The number methods
 * convert to and from text, and a changed value or a removal sets a flag. Flush, which Dispose
 * also calls, writes the whole dictionary if that flag is set.
 */
using System.Globalization;
using System.Text.Json;
using Kesh.Runtime;

namespace Kesh.Engine.Settings;

/// <summary>
/// Small values that outlive the program, by name. Changes reach the disk with <see cref="Flush"/>, whole or not at
/// all: a crash in the middle leaves the old file.
/// </summary>
public sealed class SettingsStore : IDisposable
{
    private readonly string _path;
    private readonly SortedDictionary<string, string> _values;
    /// <summary>
    /// Cleared only once the new file has replaced the old one, so a failed save stays pending.
    /// </summary>
    private bool _isChanged;

    public SettingsStore(string path)
    {
        _path = path;
        _values = Load(path);
    }

    public bool Has(string name) => _values.ContainsKey(name);

    /// <summary>The value, or the other one when there is none or it is no whole number.</summary>
    public int GetInt(string name, int otherwise = 0) =>
        _values.TryGetValue(name, out var text) && int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out var value)
            ? value
            : otherwise;

    public float GetFloat(string name, float otherwise = 0f) =>
        _values.TryGetValue(name, out var text) && float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out var value)
            ? value
            : otherwise;

    public string GetText(string name, string otherwise = "") => _values.GetValueOrDefault(name, otherwise);

    public void SetInt(string name, int value) => SetText(name, value.ToString(CultureInfo.InvariantCulture));

    /// <summary>
    /// "R" gives text that parses back to the same float, so storing an unchanged number isn't
    /// taken for a change.
    /// </summary>
    public void SetFloat(string name, float value) => SetText(name, value.ToString("R", CultureInfo.InvariantCulture));

    public void SetText(string name, string value)
    {
        if (!_values.TryGetValue(name, out var old) || old != value)
        {
            _values[name] = value;
            _isChanged = true;
        }
    }

    /// <summary>
    /// The operator keeps an earlier unsaved change even if this name doesn't exist.
    /// </summary>
    public void Delete(string name) => _isChanged |= _values.Remove(name);

    public void DeleteAll()
    {
        // Must come before Clear, which sets the count to 0.
        _isChanged |= _values.Count > 0;
        _values.Clear();
    }

    /// <summary>Writes changes now. A full or locked disk is logged, and the next flush tries again.</summary>
    public void Flush()
    {
        if (!_isChanged)
        {
            return;
        }

        var fresh = _path + ".new";
        try
        {
            // The full path gives a bare file name a directory; without it, CreateDirectory would
            // get an empty string and throw.
            Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(_path))!);
            using (var file = File.Create(fresh))
            {
                JsonSerializer.Serialize(file, _values);
                // The content must be on the disk before the move, or a crash could leave a broken
                // file under the real name.
                file.Flush(flushToDisk: true);
            }

            File.Move(fresh, _path, overwrite: true);
            _isChanged = false;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Error($"#app# Can't save the settings to {_path}: {error.Message}");
        }
    }

    public void Dispose() => Flush();

    private static SortedDictionary<string, string> Load(string path)
    {
        try
        {
            if (File.Exists(path))
            {
                using var file = File.OpenRead(path);
                var values = JsonSerializer.Deserialize<Dictionary<string, string>>(file);
                // A file that contains only null counts as empty.
                return new SortedDictionary<string, string>(values ?? [], StringComparer.Ordinal);
            }
        }
        catch (Exception error) when (error is JsonException or IOException or UnauthorizedAccessException)
        {
            Log.Error($"#app# Can't read the settings in {path}, starting with none: {error.Message}");
        }

        return new SortedDictionary<string, string>(StringComparer.Ordinal);
    }
}
