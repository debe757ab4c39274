const TICK_MS = 1000;
const ASLEEP_MS = 60_000;

const sleepWakeWorker = `
  let last = 0;
  postMessage('start sleep-wakeup webworker');
  setInterval(() => {
    const now = Date.now();
    if (last && now - last > ${ASLEEP_MS}) postMessage('refreshall');
    last = now;
  }, ${TICK_MS});
`;

/**
 * Creates a worker that notices when the computer was asleep. Only for the browser build, because the host reports this
 * to the desktop build.
 */
export function createSleepWakeWorker(): Worker {
  const address = URL.createObjectURL(new Blob([sleepWakeWorker], { type: 'text/javascript' }));
  const worker = new Worker(address);
  URL.revokeObjectURL(address);
  worker.postMessage('start');
  return worker;
}
