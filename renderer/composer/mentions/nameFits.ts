import { foldName } from '../../../common/foldName';

const squeeze = (text: string) => foldName(text).replace(/\s/g, '');

/** True when the name contains the typed text, regardless of spaces and accents. */
export const nameFits = (name: string, typed: string): boolean => squeeze(name).includes(squeeze(typed));
