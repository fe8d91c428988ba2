using Kesh.Client.Foundation.Debugging;
using Kesh.Core.Events;
using Kesh.Runtime;
using Kesh.Simulation.Units;
using R3;

namespace Kesh.Client.DevTools;

/// <summary>Remembers the damage of the latest fights, so that developers can find out why a unit died.</summary>
public sealed class DamageLog : IDisposable
{
    /// <summary>Maximum number of entries; enough for a few fights.</summary>
    private const int LongestLog = 2000;

    /// <summary>The entries as texts. References to the units themselves would keep whole battles in memory.</summary>
    private readonly Queue<string> _entries = new(LongestLog);
    private readonly CompositeDisposable _subscriptions = [];
    private readonly Tweaks _tweaks;

    public DamageLog(Tweaks tweaks)
    {
        _tweaks = tweaks;
        Streams.AddRange(
            _subscriptions,
            Streams.Subscribe<BattleUnitDamageInfo>(SyncEvent.BattleUnitDamage, OnDamage),
            Streams.Subscribe(UiEvent.ShowDamageLog, Show));
    }

    public void Dispose() => _subscriptions.Dispose();

    private void OnDamage(BattleUnitDamageInfo info)
    {
        if (_entries.Count == LongestLog)
        {
            _entries.Dequeue();
        }

        var entry = info.ToString();
        _entries.Enqueue(entry);
        if (_tweaks.EnableBattleHpLog)
        {
            Log.Info(entry);
        }
    }

    private void Show()
    {
        if (_entries.Count == 0)
        {
            Log.Info("Nobody has been hit yet");
        }

        foreach (var entry in _entries)
        {
            Log.Info(entry);
        }
    }
}
