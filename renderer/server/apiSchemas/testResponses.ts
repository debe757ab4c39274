import { expect, it } from 'vitest';
import type { z } from 'zod';
import { fitsSchema } from './fitsSchema';

/**
 * The expected outcome of a test case: `same` when the schema accepts the response unchanged, `refused` when it rejects
 * the response. Any other value is the expected result.
 */
export const same = Symbol('same');
export const refused = Symbol('refused');

type ResponseCase = [title: string, schema: z.ZodType, response: unknown, outcome: unknown];

export function testResponses(cases: ResponseCase[]): void {
  it.each(cases)(
    'the schema accepts, converts or rejects this response as expected: %s',
    (_title, schema, response, outcome) => {
      const before = structuredClone(response);
      const result = schema.safeParse(response);
      expect(result.success ? result.data : refused).toEqual(outcome === same ? before : outcome);
      // `fitsSchema` must not accept a response that the schema would change.
      if (fitsSchema(schema, response)) expect(result.data).toEqual(before);
      expect(response).toEqual(before);
    },
  );
}
