using System.Globalization;
using System.Text.Json;

namespace Kesh.Runtime;

/// <summary>
/// Small values that are kept on the disk by key. <see cref="Save"/> writes changes on another thread, completely or
/// not at all, and keeps the changes of other processes. Call the methods on the main thread only.
/// </summary>
public sealed class PersistentSettings
{
    /// <summary>Time between attempts to lock the file, in milliseconds.</summary>
    private const int PauseBetweenLooks = 5;

    /// <summary>
    /// Maximum number of attempts to lock the file. Together they take at least five seconds. Attempts are counted
    /// instead of time, because the machine may sleep in between.
    /// </summary>
    private const int MaxAttempts = 1000;

    private readonly string? _file;
    private readonly Lock _gate = new();
    private readonly Dictionary<string, string> _values;

    /// <summary>Changes that no write has picked up yet; null for deleted values.</summary>
    private Dictionary<string, string?> _changes = [];

    /// <summary>
    /// Whether all values were deleted and the file still has to be cleared. The <see cref="_changes"/> were made after
    /// that.
    /// </summary>
    private bool _isCleared;

    /// <summary>Whether a write is waiting to start. It will include later changes.</summary>
    private bool _isWriteDue;

    /// <summary>
    /// Loads the values from the file. Without a file, as in tests, all values are lost when the process ends.
    /// </summary>
    public PersistentSettings(string? file = null)
    {
        _file = file;
        _values = Load(file);
    }

    /// <summary>
    /// A task that ends when the latest saved changes are on the disk, or when writing them has failed.
    /// </summary>
    public Task Saved { get; private set; } = Task.CompletedTask;

    public bool HasKey(string key) => _values.ContainsKey(key);

    public IReadOnlyList<string> FindKeys(string start) =>
        [.. _values.Keys.Where(key => key.StartsWith(start, StringComparison.Ordinal)).Order(StringComparer.Ordinal)];

    public string GetString(string key, string defaultValue = "") => _values.GetValueOrDefault(key, defaultValue);

    /// <summary>Returns the default if the value is missing or isn't a whole number.</summary>
    public int GetInt(string key, int defaultValue = 0) =>
        int.TryParse(GetString(key), CultureInfo.InvariantCulture, out var value) ? value : defaultValue;

    public float GetFloat(string key, float defaultValue = 0) =>
        float.TryParse(GetString(key), CultureInfo.InvariantCulture, out var value) ? value : defaultValue;

    public void SetString(string key, string value)
    {
        lock (_gate)
        {
            if (!_values.TryGetValue(key, out var old) || old != value)
            {
                _values[key] = value;
                _changes[key] = value;
            }
        }
    }

    public void SetInt(string key, int value) => SetString(key, value.ToString(CultureInfo.InvariantCulture));

    public void SetFloat(string key, float value) => SetString(key, value.ToString(CultureInfo.InvariantCulture));

    public void DeleteKey(string key)
    {
        lock (_gate)
        {
            if (_values.Remove(key))
            {
                _changes[key] = null;
            }
        }
    }

    public void DeleteAll()
    {
        lock (_gate)
        {
            _values.Clear();
            _changes.Clear();
            _isCleared = true;
        }
    }

    /// <summary>
    /// Returns the value, or creates and saves it if it is missing. If two processes create it at the same time, both
    /// get the one that was saved first.
    /// </summary>
    public string GetOrKeep(string key, Func<string> make)
    {
        if (GetString(key).Length == 0)
        {
            var value = make();

            // Finish earlier writes first. Otherwise, one of them could include this value and overwrite one that
            // another process has already saved.
            Flush();
            SetString(key, value);
            Write(key);
        }

        return GetString(key);
    }

    /// <summary>
    /// Starts writing the changes. If the disk is full or the file is locked, this is logged and the next call tries
    /// again.
    /// </summary>
    public void Save()
    {
        lock (_gate)
        {
            if (_file != null && !_isWriteDue && (_isCleared || _changes.Count > 0))
            {
                _isWriteDue = true;
                Saved = Saved.ContinueWith(_ => BeginWrite(), CancellationToken.None, TaskContinuationOptions.LongRunning, TaskScheduler.Default);
            }
        }
    }

    /// <summary>Waits for <see cref="Saved"/>. Call it before the process ends or another one reads the file.</summary>
    public void Flush() => Saved.Wait();

    private void BeginWrite()
    {
        lock (_gate)
        {
            _isWriteDue = false;
        }

        Write();
    }

    /// <param name="firstCounts">Key whose value isn't overwritten if the file already has one.</param>
    private void Write(string? firstCounts = null)
    {
        if (_file == null)
        {
            return;
        }

        var (changes, isCleared) = (new Dictionary<string, string?>(), false);
        try
        {
            var path = Path.GetFullPath(_file);
            DamagedFile.MakeRoom(path);
            using var others = KeepOthersOut(path + ".lock");
            var kept = Read(path);
            lock (_gate)
            {
                (changes, _changes) = (_changes, changes);
                (isCleared, _isCleared) = (_isCleared, false);
                if (firstCounts != null && kept?.GetValueOrDefault(firstCounts) is { Length: > 0 } first)
                {
                    _values[firstCounts] = first;
                    changes.Remove(firstCounts);
                }

                if (changes.Count == 0 && !isCleared)
                {
                    return;
                }

                // If the file is missing, damaged or to be cleared, write all values that are in memory.
                kept = kept == null || isCleared ? new(_values) : kept;
            }

            foreach (var (key, value) in changes)
            {
                if (value == null)
                {
                    kept.Remove(key);
                }
                else
                {
                    kept[key] = value;
                }
            }

            using (var stream = File.Create(path + ".new"))
            {
                WriteJson(stream, kept);
                stream.Flush(flushToDisk: true);
            }

            PatientFile.Move(path + ".new", path);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Error($"#app# Can't save the settings to {_file}: {error.Message}");
            lock (_gate)
            {
                if (!_isCleared)
                {
                    _isCleared = isCleared;
                    foreach (var (key, value) in changes)
                    {
                        _changes.TryAdd(key, value);
                    }
                }
            }
        }
    }

    /// <summary>Locks the file until the result is disposed or this process ends.</summary>
    private static FileStream KeepOthersOut(string file)
    {
        for (var look = 1; ; look++)
        {
            try
            {
                return new FileStream(file, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
            }
            catch (IOException) when (look < MaxAttempts)
            {
                // Another process is writing, so this thread has to wait.
#pragma warning disable RS0030
                Thread.Sleep(PauseBetweenLooks);
#pragma warning restore RS0030
            }
        }
    }

    private static Dictionary<string, string> Load(string? file)
    {
        try
        {
            return Read(file) ?? [];
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Error($"#app# Can't read the settings in {file}, starting with none: {error.Message}");
            return [];
        }
    }

    /// <summary>Returns null if the file doesn't exist or is damaged.</summary>
    private static Dictionary<string, string>? Read(string? file)
    {
        if (!File.Exists(file))
        {
            return null;
        }

        try
        {
            return ReadJson(File.ReadAllBytes(file));
        }
        catch (Exception error) when (error is JsonException or InvalidOperationException)
        {
            DamagedFile.PutAside(file, error.Message);
            return null;
        }
    }

    /// <exception cref="InvalidOperationException">The JSON isn't an object with texts.</exception>
    private static Dictionary<string, string> ReadJson(byte[] json)
    {
        // The general serializer needs many methods that the runtime would first have to compile while the game starts.
        using var document = JsonDocument.Parse(json);
        var values = new Dictionary<string, string>();
        foreach (var entry in document.RootElement.EnumerateObject())
        {
            if (entry.Value.GetString() is { } value)
            {
                values[entry.Name] = value;
            }
        }

        return values;
    }

    private static void WriteJson(Stream stream, Dictionary<string, string> values)
    {
        using var json = new Utf8JsonWriter(stream);
        json.WriteStartObject();
        foreach (var (key, value) in values)
        {
            json.WriteString(key, value);
        }

        json.WriteEndObject();
    }
}
