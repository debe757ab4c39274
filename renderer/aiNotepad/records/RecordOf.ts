import type { z } from 'zod';

type NamedFields<Value> = Value extends readonly (infer Item)[]
  ? NamedFields<Item>[]
  : Value extends object
    ? { [Name in keyof Value as string extends Name ? never : Name]: NamedFields<Value[Name]> }
    : Value;

/**
 * Type of a response, with only the fields that its schema names. Reading any other field doesn't compile, which finds
 * misspelt names.
 */
export type RecordOf<Schema extends z.ZodType> = NamedFields<z.infer<Schema>>;
