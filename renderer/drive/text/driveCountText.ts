import { translateFormat } from '../../foundation/text/translateFormat';

/** A text of the drive that counts something; one of it has a text of its own. */
export const driveCountText = (id: string, count: number): string =>
  translateFormat(`drive_${id}${count === 1 ? '_one' : ''}`, { count });
