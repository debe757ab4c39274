import { log } from '../../foundation/log/log';

/**
 * Runs `work`, for example the handling of a key press. An error is only logged, so that the text and the rest of the
 * page keep working.
 */
export function attempt<Result>(step: string, work: () => Result): Result | undefined {
  try {
    return work();
  } catch (failure) {
    log.error(`[RichTextInput ${step}] `, (failure as Error)?.message);
    return undefined;
  }
}
