import { log } from '../../foundation/log/log';

/**
 * Runs `work`, for example the handling of a key press. If this throws, the error is only logged and the result is
 * undefined, so that the text and the rest of the page keep working.
 */
export function attempt<Result>(step: string, work: () => Result): Result | undefined {
  try {
    return work();
  } catch (failure) {
    log.error(`[RichTextInput ${step}] `, (failure as Error)?.message);
    return undefined;
  }
}
