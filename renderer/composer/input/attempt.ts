import { log } from '../../foundation/log/log';

/** A step of the input that fails leaves what is written as it is, and harms nobody else on the page. */
export function attempt<Result>(step: string, work: () => Result): Result | undefined {
  try {
    return work();
  } catch (failure) {
    log.error(`[RichTextInput ${step}] `, (failure as Error)?.message);
    return undefined;
  }
}
