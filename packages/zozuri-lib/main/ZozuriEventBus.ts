import type { AgentHealth, DetectionUpdate } from '../../../common/zozuri/zozuriRecords';

/** Events that the meeting assistant sends to the app that contains it, with their arguments. */
export interface ZozuriEvents {
  update: [DetectionUpdate];
  health: [AgentHealth];
  'capture:start': [{ startedAt: number }];
  'capture:stop': [];
  'capture:paused': [];
  'capture:resumed': [];
  'capture:end-suggested': [{ reason: 'call-ended'; app: string | null; detail: unknown }];
  'call-end-finalize': [{ finalized: true } | { finalized: false; reason: 'empty'; durationSec: number }];
  'capture:hint': [{ kind: 'echo' }];
  'capture:focus-requested': [];
  /** The user has dismissed or ignored the toast that offers to record a call. */
  'toast:dismissed': [];
  'capture:level': [{ source: 'mic' | 'system'; level: number }];
  log: [{ level: 'log' | 'warn' | 'error' | 'debug'; message: string }];
  'gate-debug': [{ confidence: number; gateShown: boolean; mediaSessionActive: boolean }];
  'session:open': [];
  'session:close': [];
}

type EventName = keyof ZozuriEvents;
type Listener<Name extends EventName> = (...values: ZozuriEvents[Name]) => void;

/** Passes events to their listeners. If one listener throws an error, the others still get the event. */
export class ZozuriEventBus {
  readonly #listeners = new Map<EventName, Listener<never>[]>();

  on<Name extends EventName>(event: Name, listener: Listener<Name>): this {
    this.#listeners.set(event, [...this.#of(event), listener]);
    return this;
  }

  once<Name extends EventName>(event: Name, listener: Listener<Name>): this {
    const heard: Listener<Name> = (...values) => {
      this.off(event, heard);
      listener(...values);
    };
    return this.on(event, heard);
  }

  /** Removes a listener. If it was added several times, removes only the first entry. */
  off<Name extends EventName>(event: Name, listener: Listener<Name>): this {
    const listeners = this.#of(event);
    const place = listeners.indexOf(listener);
    if (place >= 0) this.#listeners.set(event, listeners.toSpliced(place, 1));
    return this;
  }

  /** Calls all listeners of an event. Returns false when there are none. */
  emit<Name extends EventName>(event: Name, ...values: ZozuriEvents[Name]): boolean {
    const listeners = this.#of(event);
    for (const listener of listeners) {
      try {
        listener(...values);
      } catch (error) {
        console.error(`[zozuri-lib] event handler error (${event}):`, error);
      }
    }
    return listeners.length > 0;
  }

  removeAllListeners(event?: EventName): this {
    if (event) this.#listeners.delete(event);
    else this.#listeners.clear();
    return this;
  }

  listenerCount(event: EventName): number {
    return this.#of(event).length;
  }

  #of<Name extends EventName>(event: Name): Listener<Name>[] {
    return (this.#listeners.get(event) ?? []) as Listener<Name>[];
  }
}
