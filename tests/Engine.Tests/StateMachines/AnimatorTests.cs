/*
 * Drives an Animator through a small state machine and checks its states, the position that its
 * clips set, and the events that they raise. The constructor puts the animator and a Listener on
 * one node of a stage, and the tests set values, step the loop and compare State, X and the events
 * heard. In a step the clip's time moves on and its events are raised before the conditions for
 * leaving the state are checked. A newly entered state is shown at its beginning in that same
 * step.
 */
using Kesh.Engine.Clips;
using Kesh.Engine.StateMachines;
using Kesh.Engine.Tree;
using Kesh.Runtime;
using Kesh.Testing;

namespace Kesh.Engine.Tests.StateMachines;

public sealed class AnimatorTests : IDisposable
{
    /// <summary>
    /// A condition such as "isActive count&gt;2" needs both of its terms, and "end" holds when the
    /// clip is over. The transition under "always" applies in any state. Idle moves x from 0 to 1
    /// in one second, so X there equals the clip's time, while the other states use values from 5
    /// upwards and can't be mistaken for it.
    /// </summary>
    private const string Machine = """
        {
          "values": { "isActive": false, "count": 0, "LevelUp": "trigger" },
          "states": {
            "Idle": {
              "clip": { "length": 1, "loop": true, "tracks": { "": { "x": "0:0~linear 1:1" } }, "events": "0:begin 0.5:half" },
              "next": { "Active": "isActive count>2" }
            },
            "Active": { "clip": { "tracks": { "": { "x": "0:5" } } }, "next": { "Idle": "!isActive" } },
            "LevelUp": { "speed": 2, "clip": { "length": 1, "tracks": { "": { "x": "0:10~linear 1:20" } }, "events": "1:done" }, "next": { "Idle": "end" } }
          },
          "always": { "LevelUp": "LevelUp" }
        }
        """;

    private readonly FrameLoop _loop = new();
    private readonly Stage _stage;
    private readonly Listener _heard = new();
    private readonly Animator _animator = new(StateMachine.Parse(Machine));

    public AnimatorTests()
    {
        _stage = new Stage(_loop, 100, 100);
        var node = new Node("n", _stage.Root);
        // Being on the same node is all that connects the listener to the animator.
        node.Add(_heard);
        node.Add(_animator);
    }

    private float X => _animator.Node.LocalPosition.X;

    public void Dispose()
    {
        _stage.Dispose();
        _loop.Dispose();
    }

    [Fact]
    public void Values_and_triggers_lead_from_state_to_state()
    {
        _animator.SetBool("isActive", true);
        _loop.Step(0.25);
        // The count is still 0, so isActive alone doesn't lead away from Idle.
        Assert.Equal(("Idle", 0.25f), (_animator.State, X));
        _animator.SetInteger("count", 3);
        _loop.Step(0.25);
        Assert.Equal(("Active", 5f), (_animator.State, X));

        _animator.SetTrigger("LevelUp");
        _loop.Step(0.25);
        // The trigger is used up by the transition. X is 10 because LevelUp has only just been
        // entered.
        Assert.Equal(("LevelUp", 10f, false), (_animator.State, X, _animator.GetBool("LevelUp")));
        _animator.SetBool("isActive", false);
        _loop.Step(0.25);
        // At speed 2 a step of 0.25 covers half of the clip, halfway between 10 and 20.
        Assert.Equal(15f, X);
        _loop.Step(0.25);
        Assert.Equal("Idle", _animator.State);
        // The "half" was raised in the very step that left Idle.
        Assert.Equal(["begin", "half", "done", "begin"], _heard.Events);
    }

    [Fact]
    public void Any_state_can_be_played_from_any_time_and_is_shown_at_once()
    {
        _animator.Play("LevelUp", 0.5f);
        _animator.Evaluate(0);
        Assert.Equal(15f, X);
        _heard.Events.Clear();
        _animator.Play("LevelUp", 1f);
        _animator.Evaluate(0);
        // Starting at the very end still raises the event there, and then leads on to Idle.
        Assert.Equal(["done", "begin"], _heard.Events);

        // No trigger "Active" is declared, so the animator changes to the state with this name.
        _animator.SetTrigger("Active");
        Assert.Equal("Active", _animator.State);
        Assert.Equal((true, false, 1f), (_animator.HasClip("Idle"), _animator.HasClip("Fly"), _animator.GetClipLength("Idle")));
        using var log = new CapturedLog();
        _animator.Play("Fly");
        _animator.SetBool("isFlying", true);
        // One line is for the unknown state and one for the undeclared value.
        Assert.Equal(2, log.Lines.Count);
    }

    [Fact]
    public void A_looping_state_raises_its_events_in_every_round_and_allocates_nothing()
    {
        // Drops the "begin" that was raised when the animator started.
        _heard.Events.Clear();
        for (var i = 0; i < 10; i++)
        {
            _loop.Step(0.25);
        }

        Assert.Equal(["half", "begin", "half", "begin", "half"], _heard.Events);
        // Room for many events, so that the growth of the list isn't counted as an allocation of
        // the animator.
        _heard.Events.Capacity = 10_000;
        Assert.Equal(0, Allocations.OfSteady(() =>
        {
            for (var i = 0; i < 20; i++)
            {
                _loop.Step(0.25);
            }
        }));
    }

    private sealed class Listener : Component, IClipListener
    {
        public List<string> Events { get; } = [];

        public void OnClipEvent(string name, string parameter) => Events.Add(name);
    }
}
