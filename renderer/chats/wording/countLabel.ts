import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';

/** Returns a text with a number, with separate keys for the singular and the plural. */
export const countLabel = (count: number, oneKey: string, manyKey: string): string =>
  count === 1 ? translator.__(oneKey) : fillTemplate(manyKey, { count });
