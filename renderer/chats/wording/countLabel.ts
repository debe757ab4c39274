import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';

/** Returns a text with a number. The singular has a text of its own. */
export const countLabel = (count: number, oneKey: string, manyKey: string): string =>
  count === 1 ? translator.__(oneKey) : fillTemplate(manyKey, { count });
