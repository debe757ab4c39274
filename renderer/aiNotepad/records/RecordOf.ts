import type { z } from 'zod';

type NamedFields<Value> = Value extends readonly (infer Item)[]
  ? NamedFields<Item>[]
  : Value extends object
    ? { [Name in keyof Value as string extends Name ? never : Name]: NamedFields<Value[Name]> }
    : Value;

/**
 * What a schema's answers hold, by the fields it names. The server may send more and records keep that, but code that
 * asks for a field which no schema knows has misspelt it.
 */
export type RecordOf<Schema extends z.ZodType> = NamedFields<z.infer<Schema>>;
