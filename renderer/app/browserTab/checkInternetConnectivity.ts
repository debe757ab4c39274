import { log } from '../../foundation/log/log';
import { store } from '../../foundation/store/store';
import { sleep } from '../../foundation/utils/timing';
import { retryConnectivityNow } from '../retryConnectivityNow';

const MOST_TRIES = 49;
const STEP_MS = 2000;

let run = 0;

/** Checks for about 40 minutes whether the connection is back. The pauses between the checks get longer. */
export async function checkInternetConnectivity(): Promise<void> {
  run += 1;
  const own = run;
  for (let tries = 1; tries <= MOST_TRIES && own === run; tries += 1) {
    const { isOnline } = store.getState().navigation;
    log.info('checkInternetConnectivity', isOnline);
    if (isOnline) {
      log.info('checkInternetConnectivity User Online Break');
      return;
    }
    retryConnectivityNow();
    await sleep(STEP_MS * tries);
  }
}
