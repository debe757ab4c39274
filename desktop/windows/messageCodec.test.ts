/*
 * Checks what remains of a value after the codec has encoded it and decoded it again. The cases
 * cover types that JSON would lose, repeated and circular references, errors, class instances and
 * views of larger buffers. The last test only encodes, because its values must be refused.
 */
import { expect, it } from 'vitest';
import { messageCodec } from './messageCodec';

const shared = { name: 'one object' };
const ring: Record<string, unknown> = { list: [] };
// The ring contains itself directly and through its list, so both a property and an array element
// lead back to it.
ring.self = ring;
(ring.list as unknown[]).push(ring);

const copies = (value: unknown) => messageCodec.decode(messageCodec.encode(value));

it.each([
  ['plain objects', { a: [1, 'ü\u2028"', true, null], b: { c: {} } }],
  ['undefined', undefined],
  ['objects and arrays that contain undefined', { a: undefined, b: [undefined, 1] }],
  ['numbers', [Number.NaN, Number.POSITIVE_INFINITY, -0, 0, 1e300, 10n ** 30n]],
  ['dates', [new Date(5), new Date(Number.NaN)]],
  ['maps and sets', new Map<unknown, unknown>([[{ k: 1 }, new Set([undefined, new Date(1)])]])],
  ['regular expressions', /a"b/gi],
  [
    'binary data',
    [new Uint8Array([0, 255]), new Float32Array([1.5]), new Uint8Array([1, 2]).buffer, new Uint8Array(0)],
  ],
  ['objects with the key $, which the codec itself uses', [{ $: 'Date', v: 1 }, { $: { $: undefined } }]],
  ['an object that is contained twice', [shared, { shared }, new Date(1), shared]],
  ['an object that contains itself', ring],
])('a value that is encoded and decoded stays the same: %s', (_name, value) => {
  // `toEqual` would ignore keys whose value is undefined, and differences of type.
  expect(copies(value)).toStrictEqual(value);
});

it('decoding restores repeated references to one object, and treats __proto__ as an ordinary key', () => {
  const [first, , second] = copies([shared, new Uint8Array(1), shared]) as object[];
  expect(first).toBe(second);
  // `JSON.parse` creates `__proto__` as an own key, which an object literal wouldn't do. If
  // decoding set the prototype instead, `polluted` would be true here.
  const copy = copies(JSON.parse('{"__proto__": {"polluted": true}, "x": 1}')) as { polluted?: boolean };
  expect([copy.polluted, Object.keys(copy)]).toEqual([undefined, ['__proto__', 'x']]);
});

it('a copied error keeps its type and stack, and a copied class instance becomes a plain object', () => {
  const error = new RangeError('too far', { cause: new Error('why') });
  const copy = copies(error) as Error;
  expect(copy).toBeInstanceOf(RangeError);
  expect([copy.message, copy.stack, (copy.cause as Error).message]).toEqual(['too far', error.stack, 'why']);
  class Person {
    name = 'A';
    greet() {}
  }
  expect(copies(new Person())).toStrictEqual({ name: 'A' });
});

it('the copy of a typed array contains only the part of the buffer that the array uses', () => {
  // The view covers 2 of 4 bytes, so the buffer of its copy must have 2 bytes.
  const view = new Uint8Array([1, 2, 3, 4]).subarray(1, 3);
  // The bytes of "bc" are 98 and 99. The copy is a plain `Uint8Array`, not a `Buffer`.
  const copy = copies(Buffer.from('abc').subarray(1)) as Uint8Array;
  expect([(copies(view) as Uint8Array).buffer.byteLength, copy.buffer.byteLength, copy]).toEqual([
    2,
    2,
    new Uint8Array([98, 99]),
  ]);
});

it.each([[() => {}], [Symbol('s')], [{ deep: [() => {}] }], [Promise.resolve()], [new WeakMap()]])(
  'encoding a value that can’t be copied throws an error',
  (value) => {
    expect(() => messageCodec.encode(value)).toThrow('An object could not be cloned.');
  },
);
