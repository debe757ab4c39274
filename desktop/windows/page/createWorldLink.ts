/**
 * A function or promise in a copied value. It can't be copied, so `path` tells its position in the value, and `id`
 * identifies the original.
 */
type Link = [path: PropertyKey[], kind: 'function' | 'ownFunction' | 'promise', id: number];
interface Parcel {
  value?: unknown;
  links?: Link[];
  isError?: boolean;
}

interface WorldLink {
  /**
   * Calls a function from the `entries` of the other side, which is the page or the bridge script. Values are copied,
   * but copied functions and promises stay connected to the originals.
   */
  call(entry: string, args: unknown[]): unknown;
  /** Functions that the other side, the page or the bridge script, can call by name. */
  entries: Record<string, (...args: never[]) => unknown>;
}

/**
 * Connects the page's scripts with the bridge script, which is isolated from them. They exchange copies of values
 * through events on a DOM node that no other script can find. This function is passed to the page as a string, so it
 * can't use imports or closures.
 */
export function createWorldLink(node: EventTarget, ownSide: string, otherSide: string): WorldLink {
  type AnyFunction = (...args: unknown[]) => unknown;
  const ownFunctions = new Map<number, AnyFunction>();
  const ownIds = new WeakMap<AnyFunction, number>();
  const otherFunctions = new Map<number, WeakRef<AnyFunction>>();
  const otherIds = new WeakMap<AnyFunction, number>();
  const pending = new Map<number, { resolve: (value: unknown) => void; reject: (error: unknown) => void }>();
  const entries: WorldLink['entries'] = {};
  /**
   * Objects of these types are left out when a value is copied between the page and the bridge script, because most of
   * them refer to the whole document.
   */
  const dropped = /^(Window|Text|Comment|Weak\w+|\w*Document|\w*Element|\w*Event)$/;
  const copiedWhole = /^(Date|RegExp|ArrayBuffer|DataView|\w*Array|Error|Blob|File|FileList|ImageData|ImageBitmap)$/;
  let lastId = 0;
  let response: Parcel = {};

  const tell = (type: string, detail: unknown): void => {
    node.dispatchEvent(new CustomEvent(otherSide + type, { detail }));
  };
  const listen = (type: string, listener: (detail: never) => void): void => {
    node.addEventListener(ownSide + type, (event) => {
      const { detail } = event as CustomEvent;
      // Null means that the browser couldn't copy the sent value. The sender then gets an error.
      if (detail === null) tell('answer', { value: new TypeError('An object could not be cloned.'), isError: true });
      else listener(detail as never);
    });
  };
  const forgotten = new FinalizationRegistry<number>((id) => {
    if (otherFunctions.get(id)?.deref()) return;
    otherFunctions.delete(id);
    tell('release', id);
  });

  function idOf(value: AnyFunction): number {
    let id = ownIds.get(value);
    if (id === undefined) {
      id = ++lastId;
      ownIds.set(value, id);
    }
    ownFunctions.set(id, value);
    return id;
  }

  function promiseId(promise: Promise<unknown>): number {
    const id = ++lastId;
    promise.then(
      (value) => tell('settle', [id, wrap(value)]),
      (error) => tell('settle', [id, { ...wrap(error), isError: true }]),
    );
    return id;
  }

  /**
   * Copies only an object's own properties. Omits prototypes and symbols, and replaces accessors with their current
   * values.
   */
  function copy(value: unknown, path: PropertyKey[], links: Link[], seen: Map<object, unknown>): unknown {
    if (typeof value === 'function') {
      const otherId = otherIds.get(value as AnyFunction);
      if (otherId === undefined) links.push([path.slice(), 'function', idOf(value as AnyFunction)]);
      else links.push([path.slice(), 'ownFunction', otherId]);
      return undefined;
    }
    if (typeof value === 'symbol') return undefined;
    if (value === null || typeof value !== 'object') return value;
    if (seen.has(value)) return seen.get(value);
    const kind = Object.prototype.toString.call(value).slice(8, -1);
    if (kind === 'Promise') {
      links.push([path.slice(), 'promise', promiseId(value as Promise<unknown>)]);
      return undefined;
    }
    if (dropped.test(kind)) return undefined;
    if (kind !== 'Array' && copiedWhole.test(kind)) return value;
    if (path.length > 1000) throw new Error('Nested objects deeper than 1000 are not supported.');
    if (kind === 'Map' || kind === 'Set') {
      const items = Array.from(value as Iterable<unknown>, (item) => copy(item, [], [], seen));
      return kind === 'Map' ? new Map(items as [unknown, unknown][]) : new Set(items);
    }
    const result: Record<PropertyKey, unknown> = Array.isArray(value) ? ([] as never) : {};
    seen.set(value, result);
    for (const key of Object.keys(value)) {
      path.push(key);
      result[key] = copy((value as Record<string, unknown>)[key], path, links, seen);
      path.pop();
    }
    return result;
  }

  function wrap(value: unknown): Parcel {
    const links: Link[] = [];
    const copied = copy(value, [], links, new Map());
    return links.length > 0 ? { value: copied, links } : { value: copied };
  }

  function otherFunction(id: number): AnyFunction {
    const known = otherFunctions.get(id)?.deref();
    if (known) return known;
    const stand = (...args: unknown[]) => send('run', [id, wrap(args)]);
    otherFunctions.set(id, new WeakRef(stand));
    otherIds.set(stand, id);
    forgotten.register(stand, id);
    return stand;
  }

  function linked(kind: Link[1], id: number): unknown {
    if (kind === 'function') return otherFunction(id);
    if (kind === 'ownFunction') return ownFunctions.get(id);
    return new Promise((resolve, reject) => pending.set(id, { resolve, reject }));
  }

  function unwrap(parcel: Parcel): unknown {
    let result = parcel.value;
    for (const [path, kind, id] of parcel.links ?? []) {
      const last = path.at(-1);
      if (last === undefined) {
        result = linked(kind, id);
        continue;
      }
      // Rejects a `path` through inherited properties. With such a path, a page could change the prototypes of the
      // bridge script's objects.
      const owner = path.slice(0, -1).reduce((at: unknown, key) => {
        if (!Object.hasOwn(at as object, key)) throw new TypeError('An object could not be cloned.');
        return (at as Record<PropertyKey, unknown>)[key];
      }, result);
      Object.defineProperty(owner, last, {
        value: linked(kind, id),
        configurable: true,
        enumerable: true,
        writable: true,
      });
    }
    return result;
  }

  /**
   * Sends a value from the page to the bridge script, or back, and returns the response. `tell` uses synchronous
   * events, so it returns only after the response has arrived.
   */
  function send(type: string, detail: unknown): unknown {
    response = {};
    tell(type, detail);
    const received = response;
    const value = unwrap(received);
    if (received.isError) throw value;
    return value;
  }

  function respond(work: () => unknown): void {
    let result: Parcel;
    try {
      result = wrap(work());
    } catch (error) {
      result = { ...wrap(error), isError: true };
    }
    tell('answer', result);
  }

  listen('answer', (parcel: Parcel) => {
    response = parcel;
  });
  listen('run', ([id, args]: [number, Parcel]) =>
    respond(() => ownFunctions.get(id)?.(...(unwrap(args) as unknown[]))),
  );
  listen('call', ([entry, args]: [string, Parcel]) =>
    respond(() => (Object.hasOwn(entries, entry) ? entries[entry]?.(...(unwrap(args) as never[])) : undefined)),
  );
  listen('settle', ([id, parcel]: [number, Parcel]) => {
    const waiting = pending.get(id);
    pending.delete(id);
    if (parcel.isError) waiting?.reject(unwrap(parcel));
    else waiting?.resolve(unwrap(parcel));
  });
  listen('release', (id: number) => {
    ownFunctions.delete(id);
  });

  return { call: (entry, args) => send('call', [entry, wrap(args)]), entries };
}
