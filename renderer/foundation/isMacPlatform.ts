import { detectPlatform } from '../../common/accelerators';

/** True on macOS, where shortcuts use Cmd instead of Ctrl. Also in a browser tab. */
export const isMacPlatform: boolean = detectPlatform() === 'darwin';
