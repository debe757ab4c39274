/**
 * Chooses between two text forms, and the first character of the text tells the decoder which one
 * it got. A value that JSON keeps exactly is sent as bare JSON and needs no further work after
 * parsing. Otherwise, `pack` rewrites the value as a tree of JSON with `$` tags, and `unpack`
 * rebuilds it in place. Both walks number objects in the order they first meet them, so a change
 * to the order in one must be made in the other. Long byte arrays travel beside the text through
 * `apart` and `arrived`, which are set anew for each tagged encoding and each decoding.
 */
export interface MessageCodec {
  /** Returns a value as text. Adds long byte arrays to `parts`, which the caller must send together with the text. */
  encode(value: unknown, parts?: Uint8Array[]): string;
  /**
   * `parts` must have the same order as when `encode` filled it, because the text refers to its
   * arrays by index.
   */
  decode(text: string, parts?: readonly Uint8Array[]): unknown;
}

interface BytesAsText {
  toText(bytes: Uint8Array): string;
  fromText(text: string): Uint8Array<ArrayBuffer>;
}

/**
 * Converts values to text and back, much like the structured clone algorithm, but throws an error for a `Blob` or
 * `File`. This function is also passed to pages as a string, so it can't use imports or closures.
 */
export function createMessageCodec(bytesAsText: BytesAsText): MessageCodec {
  type Packed = { $: string; v?: unknown };
  // In bytes, not elements: a `Float64Array` of 10,000 numbers has 80,000 bytes and goes into
  // `parts`.
  const LONG_PART = 50_000;
  let apart: Uint8Array[] | undefined;
  let arrived: readonly Uint8Array[] = [];
  const PLAIN = 'p';
  const TAGGED = 't';
  const typedArrays: Record<string, new (buffer: ArrayBuffer) => ArrayBufferView> = {
    Int8Array,
    Uint8Array,
    Uint8ClampedArray,
    Int16Array,
    Uint16Array,
    Int32Array,
    Uint32Array,
    Float32Array,
    Float64Array,
    BigInt64Array,
    BigUint64Array,
    DataView,
  };
  // An error whose name isn't listed here is restored as a plain `Error`.
  const errors: Record<string, new (message: string) => Error> = {
    Error,
    EvalError,
    RangeError,
    ReferenceError,
    SyntaxError,
    TypeError,
    URIError,
  };
  // Tested against the result of `kindOf`. Without this check, a promise or a `WeakMap` would be
  // sent as an empty object, since it has no keys to copy.
  const uncloneable = /^(Promise|Weak\w+|Generator|Blob|File|FileList|Window|Document|HTMLDocument|Text|\w*Element)$/;

  const kindOf = (value: object): string => Object.prototype.toString.call(value).slice(8, -1);
  const refuse = (): never => {
    throw new TypeError('An object could not be cloned.');
  };

  /** Returns a short byte array as text. Adds a long one to the message's `parts` and returns its index there. */
  function packBytes(bytes: Uint8Array): string | number {
    // Without `parts`, as in `sendSync`, even long arrays become text.
    if (!apart || bytes.length < LONG_PART) return bytesAsText.toText(bytes);
    return apart.push(bytes) - 1;
  }

  function unpackBytes(content: unknown): Uint8Array<ArrayBuffer> {
    if (typeof content !== 'number') return bytesAsText.fromText(content as string);
    return (arrived[content] as Uint8Array<ArrayBuffer> | undefined) ?? refuse();
  }

  // Tells whether JSON alone can carry the value. Gaps, `undefined`, `NaN`, infinities and -0 fail
  // the test, because JSON would drop or change them.
  function isPlain(value: unknown, seen: Set<object>): boolean {
    if (value === null) return true;
    if (typeof value === 'number') return Number.isFinite(value) && !Object.is(value, -0);
    if (typeof value !== 'object') return typeof value === 'string' || typeof value === 'boolean';
    // Fails for any repeated object, not only for cycles. JSON would write `[a, a]` as two
    // separate copies.
    if (seen.has(value)) return false;
    seen.add(value);
    if (Array.isArray(value)) {
      // An array can have gaps, which `every` would skip. So this loop uses the index.
      for (let index = 0; index < value.length; index++) if (!isPlain(value[index], seen)) return false;
      return true;
    }
    // `JSON.stringify` would call a `toJSON` method and send its result instead of the object.
    if (kindOf(value) !== 'Object' || '$' in value || 'toJSON' in value) return false;
    for (const key of Object.keys(value)) {
      if (!isPlain((value as Record<string, unknown>)[key], seen)) return false;
    }
    return true;
  }

  function pack(value: unknown, seen: Map<object, number>): unknown {
    if (value === null || typeof value === 'string' || typeof value === 'boolean') return value;
    if (value === undefined) return { $: 'undefined' };
    if (typeof value === 'number') {
      if (Number.isFinite(value) && !Object.is(value, -0)) return value;
      return { $: 'number', v: Object.is(value, -0) ? '-0' : String(value) };
    }
    if (typeof value === 'bigint') return { $: 'bigint', v: String(value) };
    if (typeof value !== 'object') return refuse();

    const known = seen.get(value);
    if (known !== undefined) return { $: 'seen', v: known };
    // The size is read before the object is added, so numbers start at 0. In `[a, a]`, the array
    // is 0 and `a` is 1, so the second `a` becomes `{ $: 'seen', v: 1 }`. The number is set before
    // the members are packed, which lets cycles end.
    seen.set(value, seen.size);
    // `Array.from` also visits gaps, so they arrive as `undefined`.
    if (Array.isArray(value)) return Array.from(value, (item) => pack(item, seen));
    const kind = kindOf(value);
    if (uncloneable.test(kind)) return refuse();
    // `instanceof` misses errors from another frame, and the kind misses a `DOMException`, so both
    // are checked.
    if (value instanceof Error || kind === 'Error') {
      const { name, message, stack, cause } = value as Error;
      return { $: 'Error', v: [name, String(message), stack, cause === undefined ? null : pack(cause, seen)] };
    }
    if (ArrayBuffer.isView(value)) {
      // Covers only the view's own section of its buffer. The bytes aren't copied, so an array in
      // `parts` still shares memory with the original.
      const bytes = new Uint8Array(value.buffer, value.byteOffset, value.byteLength);
      return { $: kind in typedArrays ? kind : 'Uint8Array', v: packBytes(bytes) };
    }
    switch (kind) {
      case 'Date':
        // An invalid date is sent as null, which `unpack` turns back into `NaN`.
        return { $: kind, v: Number.isNaN(Number(value)) ? null : Number(value) };
      case 'RegExp':
        return { $: kind, v: [(value as RegExp).source, (value as RegExp).flags] };
      case 'ArrayBuffer':
        return { $: kind, v: packBytes(new Uint8Array(value as ArrayBuffer)) };
      case 'Map':
        // Packs each key before its value. `unpack` restores them in the same order, or the
        // numbers in `seen` would no longer match.
        return { $: kind, v: Array.from(value as Map<unknown, unknown>, ([k, v]) => [pack(k, seen), pack(v, seen)]) };
      case 'Set':
        return { $: kind, v: Array.from(value as Set<unknown>, (item) => pack(item, seen)) };
    }
    const entries = Object.keys(value).map((key) => [key, pack((value as Record<string, unknown>)[key], seen)]);
    const copy = Object.fromEntries(entries);
    // An object with its own `$` member would look like a tag, so it is wrapped: `{ $: 5 }`
    // becomes `{ $: 'Object', v: { $: 5 } }`.
    return '$' in copy ? { $: 'Object', v: copy } : copy;
  }

  /**
   * Restores a value. `seen` contains the objects that were already restored, so that a repeated reference leads to the
   * same object.
   */
  function unpack(packed: unknown, seen: object[]): unknown {
    if (packed === null || typeof packed !== 'object') return packed;
    if (Array.isArray(packed)) {
      seen.push(packed);
      for (let index = 0; index < packed.length; index++) packed[index] = unpack(packed[index], seen);
      return packed;
    }
    if (!Object.hasOwn(packed, '$')) return unpackMembers(packed, seen);
    const { $: kind, v: content } = packed as Packed;
    // Must be called once for each restored object, and before its contents are unpacked, to match
    // the numbering in `pack`.
    const remember = <Value extends object>(value: Value): Value => {
      seen.push(value);
      return value;
    };
    switch (kind) {
      case 'undefined':
        return undefined;
      case 'number':
        return Number(content);
      case 'bigint':
        return BigInt(content as string);
      case 'seen':
        return seen[content as number];
      case 'Object':
        return unpackMembers(content as object, seen);
      case 'Date':
        return remember(new Date((content as number | null) ?? Number.NaN));
      case 'RegExp':
        return remember(new RegExp(...(content as [string, string])));
      case 'ArrayBuffer':
        return remember(unpackBytes(content).buffer);
      case 'Map': {
        const map = remember(new Map());
        for (const [key, value] of content as [unknown, unknown][]) map.set(unpack(key, seen), unpack(value, seen));
        return map;
      }
      case 'Set': {
        const set = remember(new Set());
        for (const item of content as unknown[]) set.add(unpack(item, seen));
        return set;
      }
      case 'Error': {
        const [name, message, stack, cause] = content as [string, string, string | undefined, unknown];
        // `name` comes from the message, so `hasOwn` keeps a name such as `constructor` from
        // finding an inherited member.
        const error = remember(new ((Object.hasOwn(errors, name) && errors[name]) || Error)(message));
        // Replaces the stack created here with the sender's.
        Object.defineProperty(error, 'stack', { value: stack, configurable: true, writable: true });
        if (cause !== null) error.cause = unpack(cause, seen);
        return error;
      }
      default: {
        const bytes = unpackBytes(content);
        const View = Object.hasOwn(typedArrays, kind) && typedArrays[kind];
        // The new view spans the entire buffer, so `bytes` must fill its buffer exactly.
        return remember(View && kind !== 'Uint8Array' ? new View(bytes.buffer) : bytes);
      }
    }
  }

  // Changes the parsed object itself, so references to it from inside its own members stay valid.
  function unpackMembers(members: object, seen: object[]): object {
    seen.push(members);
    for (const key of Object.keys(members)) {
      const before = (members as Record<string, unknown>)[key];
      const value = unpack(before, seen);
      // Defines the property instead of assigning it, because an assignment to `__proto__` would change the prototype.
      if (value !== before)
        Object.defineProperty(members, key, { value, ...{ configurable: true, enumerable: true, writable: true } });
    }
    return members;
  }

  return {
    encode(value, parts) {
      if (isPlain(value, new Set())) return PLAIN + JSON.stringify(value);
      // Must be set before `pack` runs, because `packBytes` reads it.
      apart = parts;
      return TAGGED + JSON.stringify(pack(value, new Map()));
    },
    decode(text, parts = []) {
      const content = JSON.parse(text.slice(1));
      arrived = parts;
      return text[0] === PLAIN ? content : unpack(content, []);
    },
  };
}
