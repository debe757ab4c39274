import { expect, it } from 'vitest';
import { z } from 'zod';
import { chatPayload, messagePayload } from '../chatAdapters/testRecords';
import { fitsSchema } from './fitsSchema';
import { messagePageSchema } from './messages';
import { roomPageSchema } from './rooms';

it('the quick check accepts usual responses, so that the slower schema need not run', () => {
  const room = { ...chatPayload(), last_message_preview: { id: 1, body: null }, unknown_member: {} };
  expect(fitsSchema(roomPageSchema, { rooms: [room, chatPayload()], meta: { total_pages: 2 } })).toBe(true);
  const message = messagePayload({ metadata: { kind: 'x' }, attachments: [{ id: 1, media_type: 'gif' }] });
  expect(fitsSchema(messagePageSchema, { messages: [message], has_more: false })).toBe(true);
});

const shape = { id: z.union([z.number(), z.string()]), size: z.int().optional() };
const loose = z.looseObject(shape);

it.each<[title: string, schema: z.ZodType, value: unknown]>([
  ['a list instead of an object', loose, [{ id: 1 }]],
  ['an object with a missing field', loose, { size: 1 }],
  ['NaN instead of a number', loose, { id: Number.NaN }],
  ['a fraction instead of a whole number', loose, { id: 1, size: 1.5 }],
  ['null in a field that may only be missing', loose, { id: 1, size: null }],
  ['a field that the schema would drop', z.object(shape), { id: 1, other: 1 }],
  ['a field named __proto__', loose, JSON.parse('{"id":1,"__proto__":{"admin":true}}')],
  ['a list with an invalid element', z.array(loose), [{ id: 1 }, {}]],
  ['a record with an invalid value', z.record(z.string(), z.number()), { a: 1, b: '2' }],
  ['a value that an enum does not contain', z.enum(['a', 'b']), 'c'],
  ['a string with an additional rule', z.string().min(2), 'abc'],
  ['a value that the schema changes', z.looseObject({ name: z.string().trim() }), { name: 'a ' }],
  ['a missing value that the schema fills in', z.looseObject({ name: z.string().default('a') }), {}],
  [
    'a missing optional value that the schema fills in',
    z.looseObject({ name: z.string().default('a').optional() }),
    {},
  ],
  ['a missing field that may have any value', z.looseObject({ meta: z.unknown() }), {}],
  ['a whole number with an additional rule', z.int().positive(), -1],
  [
    'an object that an earlier option of a union changes',
    z.union([z.object({ id: z.number() }), loose]),
    { id: 1, other: 1 },
  ],
  ['a string that an earlier option of a union changes', z.union([z.string().trim(), z.string()]), 'a '],
  ['a value that only one of several options may accept', z.xor([z.number(), z.int()]), 1],
])('the quick check leaves this value to the schema: %s', (_title, schema, value) => {
  expect(fitsSchema(schema, value)).toBe(false);
});
