const TICK_MS = 1000;
const ASLEEP_MS = 60_000;

const script = `
  let last = 0;
  postMessage('start sleep-wakeup webworker');
  setInterval(() => {
    const now = Date.now();
    if (last && now - last > ${ASLEEP_MS}) postMessage('refreshall');
    last = now;
  }, ${TICK_MS});
`;

/** Tells the browser build that the machine has slept. The desktop build hears it from the host. */
export function createSleepWakeWorker(): Worker {
  const address = URL.createObjectURL(new Blob([script], { type: 'text/javascript' }));
  const worker = new Worker(address);
  URL.revokeObjectURL(address);
  worker.postMessage('start');
  return worker;
}
