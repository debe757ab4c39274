import { platform } from './platform/platform';

/** True on macOS, where shortcuts use Cmd instead of Ctrl. */
export const isMacPlatform: boolean = platform.env.isMac;
