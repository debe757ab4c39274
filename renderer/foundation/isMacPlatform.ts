import { platform } from './platform/platform';

/** On macOS, shortcuts use Cmd instead of Ctrl. */
export const isMacPlatform: boolean = platform.env.isMac;
