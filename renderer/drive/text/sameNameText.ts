import { driveText } from './driveText';

/**
 * Text IDs for uploads whose file name was already taken, keyed by `sameName`. Contains only exceptions: normally, the
 * ID is `same_<sameName>`.
 */
const sameNames: Record<string, string> = { version: 'same_new_version' };

export const sameNameText = (sameName: string) => driveText(sameNames[sameName] ?? `same_${sameName}`);
