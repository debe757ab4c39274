/**
 * Returns a new idempotency key. It is sent with all attempts to create the same task, so that the server creates the
 * task only once.
 */
export function newTaskIdempotencyKey(): string {
  try {
    return crypto.randomUUID();
  } catch {
    return `task-${Date.now()}-${Math.round(Math.random() * 1e9)}`;
  }
}
