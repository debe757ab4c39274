import { sleep } from '../../foundation/utils/timing';
import { toDriveApiError } from '../service/driveRequest';
import { driveBackoffMs } from './receiptRules';

const MOST_ATTEMPTS = 5;

/**
 * Asks for a change again whose answer was lost. It has to bear an id, under which the server makes it once, however often it
 * is asked.
 */
export async function askUntilAnswered<Answer>(ask: () => Promise<Answer>, isWanted: () => boolean): Promise<Answer> {
  for (let attempt = 0; ; attempt += 1) {
    try {
      return await ask();
    } catch (failure) {
      if (!toDriveApiError(failure).mayBeDone || attempt + 1 >= MOST_ATTEMPTS) throw failure;
      await sleep(driveBackoffMs(attempt));
      if (!isWanted()) throw failure;
    }
  }
}
