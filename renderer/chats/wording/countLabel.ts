import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';

/** Returns a translated text with a number. `oneKey` is used for 1, and `manyKey` for all other numbers. */
export const countLabel = (count: number, oneKey: string, manyKey: string): string =>
  count === 1 ? translator.__(oneKey) : fillTemplate(manyKey, { count });
