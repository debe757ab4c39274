import type { z } from 'zod';

type NamedFields<Value> = Value extends readonly (infer Item)[]
  ? NamedFields<Item>[]
  : Value extends object
    ? { [Name in keyof Value as string extends Name ? never : Name]: NamedFields<Value[Name]> }
    : Value;

/**
 * Type of a response, with only the fields that its schema names. The server may send more fields, and they are kept.
 * But code that reads an unknown field has misspelt it, and doesn't compile.
 */
export type RecordOf<Schema extends z.ZodType> = NamedFields<z.infer<Schema>>;
