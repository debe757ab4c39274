/** Marks one task from the opening of its dialog to the end: however often it is sent, the server makes it once. */
export function newTaskIdempotencyKey(): string {
  try {
    return crypto.randomUUID();
  } catch {
    return `task-${Date.now()}-${Math.round(Math.random() * 1e9)}`;
  }
}
