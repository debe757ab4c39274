/** Milliseconds that the processor spends on it. What it does for other programs meanwhile doesn't count. */
export function processorTime(work: () => unknown): number {
  const before = process.cpuUsage();
  work();
  const { user, system } = process.cpuUsage(before);
  return (user + system) / 1000;
}
