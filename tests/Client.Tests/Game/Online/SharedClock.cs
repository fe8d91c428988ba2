using System.IO.MemoryMappedFiles;

namespace Kesh.Client.Tests.Game.Online;

/// <summary>
/// One time of day for the server and for games in processes of their own. See <see cref="Conductor"/> for how it goes on.
/// </summary>
public sealed class SharedClock : TimeProvider, IDisposable
{
    private const int MaxGames = 32;

    /// <summary>Of a game that time needn't wait for.</summary>
    private const long Away = long.MaxValue;

    private static readonly long Begin = new DateTime(2026, 6, 1, 12, 0, 0, DateTimeKind.Utc).Ticks;

    private readonly MemoryMappedFile _file;
    private readonly MemoryMappedViewAccessor _view;

    /// <param name="path">All who open it have the same time.</param>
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

    /// <summary>How far the game has come. Time goes on without one that has left.</summary>
    public TimeSpan? PlaceOf(int game) => _view.ReadInt64(At(game)) is var place and not Away ? TimeSpan.FromTicks(place) : null;

    /// <summary>The game has lived through all until now, and waits for what comes next.</summary>
    /// <returns>The seconds that have passed.</returns>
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

    /// <summary>The game stands still. When it goes on, all of that time has passed at once.</summary>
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
