import { platform } from './platform/platform';

/** Shortcuts use Cmd there, and Ctrl elsewhere. */
export const isMacPlatform: boolean = platform.env.isMac;
