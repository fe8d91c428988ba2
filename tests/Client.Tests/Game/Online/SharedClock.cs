using System.IO.MemoryMappedFiles;

namespace Kesh.Client.Tests.Game.Online;

/// <summary>
/// Simulated clock that the server and the games in other processes share. A <see cref="Conductor"/> advances it.
/// </summary>
public sealed class SharedClock : TimeProvider, IDisposable
{
    private const int MaxGames = 32;

    /// <summary>Value that is stored for a game that has left the clock. Time doesn't wait for such a game.</summary>
    private const long Away = long.MaxValue;

    private static readonly long Begin = new DateTime(2026, 6, 1, 12, 0, 0, DateTimeKind.Utc).Ticks;

    private readonly MemoryMappedFile _file;
    private readonly MemoryMappedViewAccessor _view;

    /// <param name="path">File that holds the time. All processes that open it share one clock.</param>
    public SharedClock(string path)
    {
        var isFirst = !File.Exists(path);
        _file = MemoryMappedFile.CreateFromFile(path, FileMode.OpenOrCreate, null, (MaxGames + 1) * sizeof(long));
        _view = _file.CreateViewAccessor();
        for (var game = 0; isFirst && game < MaxGames; game++)
        {
            Leave(game);
        }
    }

    public override long TimestampFrequency => TimeSpan.TicksPerSecond;

    public override DateTimeOffset GetUtcNow() => new(Begin + GetTimestamp(), TimeSpan.Zero);

    public override long GetTimestamp() => _view.ReadInt64(0);

    public void Advance(TimeSpan time) => _view.Write(0, GetTimestamp() + time.Ticks);

    /// <summary>Returns the time that a game has reached, or null if it has left the clock.</summary>
    public TimeSpan? PlaceOf(int game) => _view.ReadInt64(At(game)) is var place and not Away ? TimeSpan.FromTicks(place) : null;

    /// <summary>Waits until the clock has advanced, and moves the game to the new time.</summary>
    /// <returns>Time that has passed for the game, in seconds.</returns>
    public double Follow(int game)
    {
        var place = PlaceOf(game)?.Ticks ?? GetTimestamp();
        _view.Write(At(game), place);
        long now;
        while ((now = GetTimestamp()) == place)
        {
            Thread.Sleep(1);
        }

        _view.Write(At(game), now);
        return TimeSpan.FromTicks(now - place).TotalSeconds;
    }

    /// <summary>
    /// Makes a game stand still for the given time, while the other games continue. Afterwards, all of this time passes
    /// for the game at once.
    /// </summary>
    public void Miss(int game, TimeSpan time)
    {
        var place = GetTimestamp();
        Leave(game);
        while (GetTimestamp() < place + time.Ticks)
        {
            Thread.Sleep(1);
        }

        _view.Write(At(game), place);
    }

    public void Leave(int game) => _view.Write(At(game), Away);

    public void Dispose()
    {
        _view.Dispose();
        _file.Dispose();
    }

    private static int At(int game) => (game + 1) * sizeof(long);
}
