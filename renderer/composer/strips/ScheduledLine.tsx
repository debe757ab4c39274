/** Tells of the chat's scheduled messages. */
export function ScheduledLine() {
  return null;
}
