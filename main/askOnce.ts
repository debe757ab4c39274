const asking = new Set<string>();

/** Asks the user a question. Returns null while the same question is still open, for example after a double click. */
export async function askOnce<Answer>(question: unknown, ask: () => Promise<Answer>): Promise<Answer | null> {
  const key = JSON.stringify(question);
  if (asking.has(key)) return null;
  asking.add(key);
  try {
    return await ask();
  } finally {
    asking.delete(key);
  }
}
