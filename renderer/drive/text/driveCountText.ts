import { translateFormat } from '../../foundation/text/translateFormat';

/** Returns a translated text with a count. The text for one item has its own key, which ends in `_one`. */
export const driveCountText = (id: string, count: number): string =>
  translateFormat(`drive_${id}${count === 1 ? '_one' : ''}`, { count });
