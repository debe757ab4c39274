import { expect, it } from 'vitest';
import { z } from 'zod';
import { chatPayload, messagePayload } from '../chatAdapters/testRecords';
import { fitsSchema } from './fitsSchema';
import { messagePageSchema } from './messages';
import { roomPageSchema } from './rooms';

it('accepts the usual responses without running the schema', () => {
  const room = { ...chatPayload(), last_message_preview: { id: 1, body: null }, unknown_member: {} };
  expect(fitsSchema(roomPageSchema, { rooms: [room, chatPayload()], meta: { total_pages: 2 } })).toBe(true);
  const message = messagePayload({ metadata: { kind: 'x' }, attachments: [{ id: 1, media_type: 'gif' }] });
  expect(fitsSchema(messagePageSchema, { messages: [message], has_more: false })).toBe(true);
});

const shape = { id: z.union([z.number(), z.string()]), size: z.int().optional() };
const loose = z.looseObject(shape);

it.each<[title: string, schema: z.ZodType, value: unknown]>([
  ['no object', loose, [{ id: 1 }]],
  ['a missing member', loose, { size: 1 }],
  ['a number that is none', loose, { id: Number.NaN }],
  ['a part of a whole number', loose, { id: 1, size: 1.5 }],
  ['null where nothing may be missing', loose, { id: 1, size: null }],
  ['a member that would be dropped', z.object(shape), { id: 1, other: 1 }],
  ['a prototype', loose, JSON.parse('{"id":1,"__proto__":{"admin":true}}')],
  ['one bad element', z.array(loose), [{ id: 1 }, {}]],
  ['a bad value in a record', z.record(z.string(), z.number()), { a: 1, b: '2' }],
  ['another choice', z.enum(['a', 'b']), 'c'],
  ['a rule of its own', z.string().min(2), 'abc'],
  ['a value that the schema changes', z.looseObject({ name: z.string().trim() }), { name: 'a ' }],
  ['a value that the schema fills in', z.looseObject({ name: z.string().default('a') }), {}],
  ['the same behind another wrapper', z.looseObject({ name: z.string().default('a').optional() }), {}],
  ['anything, where it must be there', z.looseObject({ meta: z.unknown() }), {}],
  ['a whole number with a rule of its own', z.int().positive(), -1],
  ['a choice that an earlier one changes', z.union([z.object({ id: z.number() }), loose]), { id: 1, other: 1 }],
  ['a text that an earlier choice changes', z.union([z.string().trim(), z.string()]), 'a '],
  ['what only one choice may take', z.xor([z.number(), z.int()]), 1],
])('needs the full schema for %s', (_title, schema, value) => {
  expect(fitsSchema(schema, value)).toBe(false);
});
