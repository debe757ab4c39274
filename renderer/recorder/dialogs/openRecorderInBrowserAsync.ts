/*
 * Passes an address to `openSignedIn` together with a fixed tag.
 */
import { openSignedIn } from '../openSignedIn';

export const openRecorderInBrowserAsync = (address: string) => openSignedIn('[recorder/openInBrowser]', address);
