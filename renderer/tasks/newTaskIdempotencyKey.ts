/** Returns a key that stays the same for all attempts to create a task, so that the server creates it only once. */
export function newTaskIdempotencyKey(): string {
  try {
    return crypto.randomUUID();
  } catch {
    return `task-${Date.now()}-${Math.round(Math.random() * 1e9)}`;
  }
}
