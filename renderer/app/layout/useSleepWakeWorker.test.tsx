// @vitest-environment jsdom
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { useSleepWakeWorker } from './useSleepWakeWorker';

// In the desktop build the hook returns before it starts a worker, so the test has to run as a
// browser build.
vi.mock('../../foundation/identity/buildKind', () => ({ isDesktopBuild: false }));

/**
 * The hook keeps its worker to itself, so the constructor records the instance here.
 */
const workers: PlainWorker[] = [];
class PlainWorker extends EventTarget {
  terminate = vi.fn();
  constructor() {
    super();
    workers.push(this);
  }
  postMessage() {}
}
const say = (data: string) => workers[0]?.dispatchEvent(new MessageEvent('message', { data }));

function Page({ onWake }: { onWake: () => void }) {
  useSleepWakeWorker(onWake);
  return null;
}

it('in a browser tab, calls `onWake` after the computer has slept', async () => {
  vi.stubGlobal('Worker', PlainWorker);
  // jsdom lacks these two functions. They are added to the real `URL` class, which keeps working
  // otherwise.
  vi.stubGlobal('URL', Object.assign(URL, { createObjectURL: () => 'blob:it', revokeObjectURL() {} }));
  const onWake = vi.fn();
  const draw = pageForTest();
  await draw(<Page onWake={onWake} />);
  // A message other than `refreshall` must not count as waking up.
  say('start sleep-wakeup webworker');
  expect(onWake).not.toHaveBeenCalled();
  say('refreshall');
  expect(onWake).toHaveBeenCalledOnce();
  await draw(null);
  expect(workers[0]?.terminate).toHaveBeenCalledOnce();
});
