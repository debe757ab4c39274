type Fields = Record<string, unknown>;

export const asRecord = (value: unknown): Fields =>
  typeof value === 'object' && value !== null ? (value as Fields) : {};

export function firstText(...values: unknown[]): string | undefined {
  return values.find((value): value is string => typeof value === 'string' && value.trim() !== '');
}

const textOrMessage = (value: unknown) => firstText(value, asRecord(value).message);

/** Returns the server's error message. Each version of the server puts it in a different field. */
export function serverErrorText(body: Fields): string | undefined {
  const older = asRecord(body.ms_errors);
  return firstText(
    body.message,
    textOrMessage(body.error),
    body.error_description,
    ...(Array.isArray(body.errors) ? body.errors.map(textOrMessage) : []),
    older.message,
    asRecord(older.error).message,
  );
}
