const asking = new Set<string>();

/**
 * Puts a question to the person, and gives null while the same one stands open: asking for it again, as a double click does,
 * is no second wish.
 */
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
