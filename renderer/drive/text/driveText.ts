import { translator } from '../../foundation/text/translator';

/** A text of the drive. Actions, roles and places are named by their ids. */
export const driveText = (id: string): string => translator.__(`drive_${id}`);
