/** Where the two services that GIFs are picked from keep them: `VITE_KLIPY_DOMAIN` and `VITE_TENOR_DOMAIN` of the build. */
const klipyDomain: string = import.meta.env.VITE_KLIPY_DOMAIN || 'klipy.com';
const tenorDomain: string = import.meta.env.VITE_TENOR_DOMAIN || 'media.tenor.com';

const hostOf = (domain: string) => domain.replace(/\./g, String.raw`\.`);

const klipyGif = String.raw`https:\/\/(?:static\d*\.)?${hostOf(klipyDomain)}\/[^\s<?#]*\.gif(?:\?[^\s<]*)?`;
const tenorGif = String.raw`https:\/\/(?:[\w-]+\.)*${hostOf(tenorDomain)}\/[^\s<?#]*\.gif(?:\?[^\s<]*)?`;

/** A whole address of the service that new GIFs come from. */
export const KLIPY_GIF_PATTERN = new RegExp(`^${klipyGif}$`, 'i');

/** Any GIF in a text. */
export const GIF_PATTERN = new RegExp(`(?:${klipyGif}|${tenorGif})(?=$|[\\s<])`, 'i');
