/*
 * Reads the shared focus flag anew at each call, without caching.
 */
import { KV } from './KV';

export const isWindowFocused = (): boolean => KV.isOnFocus;
