/**
 * Probes the process with signal 0, which delivers nothing but throws if no such process exists.
 */
export function isRunning(processId: number): boolean {
  try {
    process.kill(processId, 0);
    return true;
  } catch {
    return false;
  }
}
