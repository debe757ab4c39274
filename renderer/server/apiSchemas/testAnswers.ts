import { expect, it } from 'vitest';
import type { z } from 'zod';
import { fitsSchema } from './fitsSchema';

/** What a schema makes of an answer: nothing of it changes, it is refused, or the parsed value is the one given. */
export const same = Symbol('same');
export const refused = Symbol('refused');

type AnswerCase = [title: string, schema: z.ZodType, answer: unknown, outcome: unknown];

export function testAnswers(cases: AnswerCase[]): void {
  it.each(cases)('%s', (_title, schema, answer, outcome) => {
    const before = structuredClone(answer);
    const result = schema.safeParse(answer);
    expect(result.success ? result.data : refused).toEqual(outcome === same ? before : outcome);
    // The quick check may only let pass what the schema leaves as it is.
    if (fitsSchema(schema, answer)) expect(result.data).toEqual(before);
    expect(answer).toEqual(before);
  });
}
